#pragma once

#include <span>

#include "hosts/javascript/interpreter.h"

// A proxy is the JavaScript object that stands for a runtime object. The caller holds the interpreter's lock.

namespace kestrimor::javascript {

/// What JavaScript takes a runtime object for. It decides from which of the prelude's prototypes the object inherits.
enum class Shape : uint8_t { object, iterable, map, array, set, function, date, number, text, boolean };

constexpr bool is_array(Shape shape) noexcept { return shape == Shape::array || shape == Shape::set; }

/// What the proxies need before the first one. Call it inside an `attempt`.
void create_proxy_handler(duk_context* context);

/// Pushes the proxy of the value, which is the same one as long as a script knows it.
void push_proxy(duk_context* context, Any const& value, Shape shape);
size_t proxy_count() noexcept;

/// The value behind the proxy at that place of the stack, for as long as the proxy exists; null for anything else.
Any const* value_at(duk_context* context, duk_idx_t index);

/// To be called with the address of what the interpreter frees, if it had a value.
void forget_proxy(void* address) noexcept;

struct PlainValue;
using Arguments = std::span<Any const>;

/// What a script does with an object of the runtime. A failure is thrown.
using Operation = PlainValue (*)(Any const& self, Arguments arguments);

/// Ends a native function: gives the object behind its first argument, if that is a proxy, and the arguments from
/// `first` on to the operation, and throws or returns what that does.
duk_ret_t run(duk_context* context, Operation operation, duk_idx_t first);

/// To be called with what a runtime object has stored. An empty array refuses `push` from then on: the runtime has
/// a copy of it, which what the script is about to push would never reach.
void close_copied(duk_context* context, duk_idx_t index);

// Native functions for the prelude. Each gets a proxy first.

/// Gives the object with the properties that only scripts see, which is undefined unless there are any or the second
/// argument is true.
duk_ret_t hidden_properties(duk_context* context);

/// Keeps the second argument with the proxy, and gives what it kept there last.
duk_ret_t exchange_place(duk_context* context);

}  // namespace kestrimor::javascript
