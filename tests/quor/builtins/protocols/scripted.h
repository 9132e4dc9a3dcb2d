#pragma once

#include <memory>
#include <vector>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/iteration/Generator.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/object_value_list.h"
#include "tests/support/types.h"

// Classes that implement a protocol with only its abstract members, as a script's would.

namespace quor::test {

/// Defines a class with the members that `declare` gives it, and returns a new instance.
template <class Declare>
Any instance_of(char const* name, Declare const& declare) {
    internal::class_builder c{String(name)};
    declare(c);
    return c.unwrap()().unwrap();
}

inline I_Iterable_Generic iterable(Any const& value) { return I_Iterable_Generic::cast(value); }

inline I_Sequence_Generic sequence(Any const& value) { return I_Sequence_Generic::cast(value); }

/// The items of a list or a tuple, as "1,'a'"; for any other value, what it is.
inline std::string items(Any const& value) {
    auto const* sequence = internal::object_value_sequence::of(value);
    if (!sequence) return error_of(value);
    std::string text;
    for (Any const& item : sequence->copy_items_unsafe()) text += (text.empty() ? "" : ",") + shown(item);
    return text;
}

inline Any typed_list(Type const& element, std::initializer_list<Any> values) {
    return internal::object_value_list::create(values, element);
}

inline Any lazy(Any const& value) {
    return Computed<Any>(closure([value] { return value; }));
}

/// Gives the results in turn, then `StopIteration`.
inline Generator_Generic generator_of(std::vector<Any> results) {
    auto const taken = std::make_shared<size_t>(0);
    return Generator_Generic::make(
        closure([results, taken]() -> Any { return *taken < results.size() ? results[(*taken)++] : StopIteration(); }));
}

/// An `I_Iterable<T>` that has only `iter`.
template <class T = Any>
Any scripted_iterable(std::vector<Any> results) {
    return instance_of("Walk", [&](internal::class_builder& c) {
        c.extends<I_Iterable<T>>();
        c.method("iter", closure([results](Any const&) -> I_Iterator_Generic { return generator_of(results); }))
            .template overrides<I_Iterable_Generic>();
    });
}

/// The message of the Error that `body` throws.
template <class Body>
std::string thrown_by(Body const& body) {
    return error_of(internal::catching([&]() -> Any { return body(), Any(); }));
}

}  // namespace quor::test
