#pragma once

#include <concepts>
#include <cstdint>
#include <vector>

#include "quor/builtins/objects/instance_annotations.h"
#include "quor/builtins/protocols/I_HasDoc.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/builtins/protocols/I_RuntimeOnly.h"

namespace quor {

template <class R>
class CppCallable;

/// What may stand as one part of a Type.
using TypePart = Union<Class_Generic, I_Callable<Boolean>, Type, TypeValue, TypeVariable>;

namespace internal {

/// Class types, predicate types and Void have no flag.
enum class type_flags_t : uint8_t {
    none = 0,
    Any = 1,
    Difference = 2,
    ExplicitName = 4,
    Intersection = 8,
    TypeVariable = 16,
    Union = 32,
    Untyped = 64,
    TypeValue = 128,
};

}  // namespace internal

/// A set of values: a class, a predicate, one value, or a union, intersection or difference of such.
///
/// Types are shared. Their parts never change; a new name, text or annotation is seen by every holder.
/// An empty handle matches nothing.
class Type
    : public internal::annotated_handle<Type, I_Immutable, I_HasAnnotations, I_HasDoc, I_HasName, I_RuntimeOnly> {
public:
    using annotated_handle::annotated_handle;

    /// The one Type that stands for the class.
    Type(Class_Generic const& cls);
    explicit Type(I_Callable<Boolean> const& predicate);
    explicit Type(TypeValue const& value);

    /// It matches no value, and conforms to every Type.
    explicit Type(TypeVariable const& variable);

    /// Flattened, without duplicates and in canonical order; Void for no parts. They throw the iterable's Error.
    static Type unionOf(I_Iterable<TypePart> const& parts);
    static Type intersection(I_Iterable<TypePart> const& parts);

    /// Reads a text such as "HashMap<String, Integer?> | 'none'". Whatever follows the type is ignored.
    static Result<Type> parse(String const& text) noexcept;

    /// Accepts a class that is, or derives from, an instantiation of the same generic whose arguments conform.
    static I_Callable<Boolean> conformancePredicate(Class_Generic const& instantiation);

    template <class Part>
        requires std::constructible_from<TypePart, Part>
    static TypePart typePartEntry(Part part) {
        return TypePart(std::move(part));
    }

    bool matches(Any const& value) const;

    /// Whether every value of this Type is one of the other. An error class conforms to everything.
    bool conformsTo(Type const& other) const;
    bool conformsTo(Class_Generic const& cls) const;
    bool conformsTo(I_Callable<Boolean> const& predicate) const;
    bool conformsTo(TypeValue const& value) const;

    /// The values of this Type that are not of the other.
    Type difference(Type const& other) const;

    /// This union or intersection with a part taken out; itself when it has no such part.
    Type without(Type const& part) const;

    // The only part, if it is of that kind. A class counts as a callable.
    Option<Class_Generic> toClass() const;
    Option<I_Callable<Boolean>> toCallable() const;
    Option<TypeValue> toTypeValue() const;
    Option<TypeVariable> toTypeVariable() const;

    /// A new list.
    List<TypePart> parts() const;
    CppCallable<Boolean> predicate() const;

    uint8_t flags() const noexcept;
    bool isAny() const noexcept;
    bool isDifference() const noexcept { return has(internal::type_flags_t::Difference); }
    bool isIntersection() const noexcept { return has(internal::type_flags_t::Intersection); }
    bool isTypeValue() const noexcept { return has(internal::type_flags_t::TypeValue); }
    bool isTypeVariable() const noexcept { return has(internal::type_flags_t::TypeVariable); }
    bool isUnion() const noexcept { return has(internal::type_flags_t::Union); }
    bool isUntyped() const noexcept;
    bool hasExplicitName() const noexcept { return has(internal::type_flags_t::ExplicitName); }

    /// True for Any and Untyped.
    bool isUnconstrained() const noexcept { return isAny() || isUntyped(); }

    /// The given name, else the text of the parts.
    String name() const;
    void rename(String name) const;

    String doc() const;
    void setDoc(String doc) const;

    Union<Class_Generic, Module, None> declaringContext() const;
    void setDeclaringContext(Union<Class_Generic, Module, None> const& context) const;

    /// A value equal to the present one changes nothing.
    void setAnnotation(String const& name, Any const& value) const;

    // By flags and parts; names do not count. The order holds within one run only.
    bool operator==(Type const& other) const;
    bool operator<(Type const& other) const;

    static inline constinit meta_method<Boolean> const $conformsTo{"conformsTo"};
    static inline constinit meta_property<Any> const $$declaringContext{"declaringContext"};
    static inline constinit meta_field_fixed<Any, 0> const $_predicate{"_predicate"};
    static inline constinit meta_field_fixed<Any, 1> const $_parts{"_parts"};
    static inline constinit meta_field_fixed<Any, 2> const $_flags{"_flags"};
    static inline constinit meta_field_fixed<Any, 3> const $_name{"_name"};
    static inline constinit meta_field_fixed<Any, 4> const $_doc{"_doc"};
    static inline constinit meta_field_fixed<Any, 5> const $_decl{"_decl"};
    static inline constinit meta_field_fixed<Any, 6> const $_conformed_by{"_conformed_by"};
    static inline constinit meta_field_fixed<Any, 8> const $_annotations{"_annotations"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::Type};
    static internal::native_class definition;

private:
    bool has(internal::type_flags_t flag) const noexcept { return flags() & static_cast<uint8_t>(flag); }
};

/// The Type of a result's plain value: a union loses None, Undefined and its errors, and `Computed<T>` becomes T.
Type unwrapped_type(Type const& type);

/// The Type or class that a property of that dotted name holds, else the class of that name in any module.
Option<Type> find_type(String const& name);

namespace internal {

/// The shared Type that has no parts and matches nothing.
Type const& type_void();

// These take the kinds of `TypePart` and drop any other value.
Type type_single_unsafe(Any const& part);
Type type_union_of_unsafe(std::vector<Any> const& parts);
Type type_intersection_unsafe(std::vector<Any> const& parts);

/// The Type of one part alone.
Type type_single(TypePart const& part);

/// A snapshot of the parts. Include "quor/core/support/small_vector.h" to use it.
value_vector type_parts_unsafe(Type const& type);

/// As `compare_objects_value`. A value that is no Type is ordered by identity.
int compare_type(Type const& type, Any const& other);

/// Equal Types have equal hashes. It runs no foreign code.
size_t hash_of_type(Type const& type);

/// Whether the value is of the class: by the class's Type if a type factory makes that, else by `kind_of`.
bool is_matching_class(Any const& value, Class_Generic const& cls);

}  // namespace internal
}  // namespace quor
