#pragma once

#include <compare>

#include "quor/builtins/enums/Ordering.h"
#include "quor/core/class/builders/class_builder.h"

// What the classes of plain, immutable values share.

namespace quor::internal {

template <class Self>
Self return_self(Self const& self) noexcept {
    return self;
}

/// Derives the class from `I_Cloneable` and `I_Immutable`. A clone of such a value is the value.
template <class Self>
class_builder& define_immutable_value(class_builder& c) {
    c.extends<I_Cloneable, I_Immutable>();
    for (char const* name : {"clone", "deepClone"})
        c.method<&return_self<Self>>(name).template overrides<I_Cloneable>().doc("Returns self (immutable).");
    return c;
}

/// Makes a call of the class give `initial` without an argument, and what `convert` makes of one.
/// Fields of the class's type start with `initial`.
void install_constructors(Class_Generic const& cls, Any const& initial, I_Callable_Generic const& convert);

/// The one-argument constructor of a number: the value if it is a `Self`, else what it converts itself to.
Any construct_number(Any const& source, native_class& cls);

/// A new instance with these values in its slots.
Any make_value(native_class& cls, std::initializer_list<Any> fields);

/// The same as one static instance.
Any const& shared_value(once<Any>& cell, native_class& cls, std::initializer_list<Any> fields);

void set_default_value(Class_Generic const& cls, Any value);

Ordering to_ordering(std::strong_ordering order);

/// The order of values that have nothing in common: by the addresses of their objects.
Ordering identity_order(Any const& a, Any const& b);

/// A validator: fields of the class's type start with `Self()`.
template <class Self>
void start_fields_with_default(Class_Generic const& cls) {
    set_default_value(cls, Self());
}

}  // namespace quor::internal
