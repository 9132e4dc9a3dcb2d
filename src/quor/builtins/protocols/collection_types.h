#pragma once

#include <span>

#include "quor/builtins/protocols/I_Iterable.h"
#include "quor/core/type/type_makers.h"

// What the Types of the generic collections share.

namespace quor::internal {

/// Whether the iterable's element type conforms to `element`. One that cannot tell its element type does not.
bool has_elements_of(I_Iterable_Generic const& iterable, Type const& element) noexcept;

/// The `instantiation_test` of a generic with one parameter, which is the element type of its instances.
template <class Protocol>
bool holds_elements_of(Any const& value, std::span<Type const> arguments) {
    Protocol const collection = Protocol::cast(value);
    return collection && has_elements_of(collection, arguments[0]);
}

/// A new Type, standing for the instantiation `cls`, of the values that pass the test for these arguments.
Type make_collection_type(Class_Generic const& cls, instantiation_test test, std::vector<Type> arguments);

}  // namespace quor::internal
