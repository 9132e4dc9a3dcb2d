#pragma once

#include <span>

#include "quor/core/callable/closure.h"
#include "quor/core/class/Class.h"
#include "quor/core/text/String.h"
#include "quor/core/type/Type.h"

// Makers for the Types that native code defines. None of them asks for another class or Type, so they work while
// classes are being defined. A predicate is a `closure` from `Any const&` to `bool`.

namespace quor::internal {

struct type_description {
    I_Callable_Generic predicate;

    /// A class, or the predicate itself, whose name is then the Type's.
    std::vector<Any> parts = {};

    /// Given a Type or a class, TRUE settles that it conforms; any other answer leaves that to the usual rules.
    Option<I_Callable_Generic> conformed_by = {};

    type_flags_t flags = type_flags_t::none;

    /// It does not count as an explicit name; `rename` gives one.
    Option<String> name = {};
    Option<String> doc = {};
};

Type make_type(type_description const& description);

/// A Type whose only part is the predicate, which is given the name. The name so survives in a union.
Type make_predicate_type(I_Callable_Generic const& predicate, String name, Option<String> doc = {});

/// The Type of a native class that tests values in its own way; for `class_recipe::make_type`.
Type make_class_type(Class_Generic const& cls, I_Callable_Generic predicate,
                     Option<I_Callable_Generic> conformed_by = {});

/// The Type of a native class whose values are those that `rule`, a static object, accepts.
Type make_class_type(Class_Generic const& cls, cast_rule const& rule);

/// Whether a value belongs to the instantiation with these type arguments. One that throws has refused the value.
using instantiation_test = bool (*)(Any const& value, std::span<Type const> arguments);

enum class variance : bool {
    invariant,  ///< Only the instantiation itself and its subclasses conform.
    covariant,  ///< So does an instantiation whose arguments conform: `Type::conformancePredicate`.
};

/// A new Type for an instantiation of a generic. For the generic itself, its own Type.
Type make_instantiation_type(Class_Generic const& cls, instantiation_test test, variance rule = variance::covariant);

/// The type factory of a generic class, which is all that its instantiations and typed handles need:
///
///     c.type_factory<&instantiation_type<&holds_elements_of>>();
template <instantiation_test Test, variance Rule = variance::covariant>
Type instantiation_type(Class_Generic const& cls) {
    return make_instantiation_type(cls, Test, Rule);
}

}  // namespace quor::internal
