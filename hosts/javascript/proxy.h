#pragma once

#include <map>

#include "hosts/javascript/interpreter.h"

// A proxy is the JavaScript object that stands for a runtime object. The caller holds the interpreter's lock.

namespace kestrimor::javascript {

/// What the proxies need before the first one. Call it inside an `attempt`.
void create_proxy_handler(duk_context* context);

/// What JavaScript takes a runtime object for. The object has the members of its prototype, beside its own.
enum class Shape : uint8_t { object, function, array };

/// Pushes the proxy of the value, which is the same one as long as a script knows it.
void push_proxy(duk_context* context, Any const& value, Shape shape);

/// The value behind a proxy, in which it lives; null for anything else.
Any const* value_at(duk_context* context, duk_idx_t index);

/// To be called with the address of whatever the interpreter frees.
void forget_object(void* address) noexcept;

/// Values that no script knows any more. They are released by whoever gives the interpreter up, after unlocking it.
using DroppedValues = std::multimap<void*, Any>;

DroppedValues take_dropped_values() noexcept;

}  // namespace kestrimor::javascript
