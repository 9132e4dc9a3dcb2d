#pragma once

#include <vector>

#include "quor/builtins/protocols/I_HasAnnotations.h"
#include "quor/builtins/protocols/I_HasDoc.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/builtins/protocols/I_RuntimeOnly.h"

namespace quor {

/// A set of values: a class, a predicate, one value, or a union, intersection or difference of such.
class Type : public internal::handle<Type, I_Immutable, I_HasAnnotations, I_HasDoc, I_HasName, I_RuntimeOnly> {
public:
    using handle::handle;
    explicit Type(Class_Generic const& cls);
    explicit Type(I_Callable<Boolean> const& predicate);

    bool matches(Any const& value) const;
    bool conformsTo(Type const& other) const;
    String name() const;

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::Type};
    static internal::native_class definition;
};

namespace internal {

/// The Type of a native class whose values are those that `rule`, a static object, accepts.
Type make_class_type(Class_Generic const& cls, cast_rule const& rule);

Type type_union_of_unsafe(std::vector<Any> const& parts);
Type type_intersection_unsafe(std::vector<Any> const& parts);

}  // namespace internal

}  // namespace quor
