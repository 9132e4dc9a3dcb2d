#pragma once

#include <optional>
#include <span>

#include "quor/builtins/protocols/collections/I_Iterable.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/type/type_makers.h"

// What the classes and Types of the generic collections share.

namespace quor::internal {

/// The one class that a native generic has for these type arguments. Throws the Error of a failed instantiation.
Class_Generic instantiate(native_class& generic, type_vector arguments);

/// `Any` stands in for an argument that a derived generic has not passed on.
Type const& type_argument(std::span<Type const> arguments, size_t index);

/// What the instantiations of `I_Iterable` that a class is or derives from say of its elements.
struct inherited_elements {
    std::optional<Type> narrowest;
    /// The first element type that is neither wider nor narrower than `narrowest`.
    std::optional<Type> conflicting;
    /// One of them is a type variable, so nothing is settled.
    bool is_open = false;
};

inherited_elements inherited_elements_of(object_value_class const& cls);

/// The first type argument of each instantiation of `generic` that the class is or derives from, its own first.
std::vector<Type> inherited_type_arguments(object_value_class const& cls, native_class& generic);

/// The element type of a built-in collection or a box; nothing for any other value.
std::optional<Type> builtin_elements_type(Any const& value);

/// Whether the iterable's element type conforms to `element`. One that cannot tell its element type does not.
bool has_elements_of(I_Iterable_Generic const& iterable, Type const& element) noexcept;

/// The `instantiation_test` of a generic with one parameter, which is the element type of its instances.
template <class Protocol>
bool holds_elements_of(Any const& value, std::span<Type const> arguments) {
    Protocol const collection = Protocol::cast(value);
    return collection && has_elements_of(collection, type_argument(arguments, 0));
}

/// The `instantiation_test` of a generic whose handle has a `castInstance` for the type arguments at `Positions`.
template <class Handle, size_t... Positions>
bool casts_to_instance(Any const& value, std::span<Type const> arguments) {
    Handle const collection = Handle::cast(value);
    return collection && Handle::castInstance(collection, type_argument(arguments, Positions)...);
}

/// A new Type, standing for the instantiation `cls`, of the values that pass the test for these arguments.
Type make_collection_type(Class_Generic const& cls, instantiation_test test, std::vector<Type> arguments,
                          variance rule = variance::covariant);

/// The type arguments of a generic parent that has one parameter.
List<Type> single_type_argument(Type const& argument);

}  // namespace quor::internal
