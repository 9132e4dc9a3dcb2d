#pragma once

#include "hosts/javascript/PlainValue.h"

// What an object of the runtime becomes where JavaScript needs a plain value. Call these without holding the
// interpreter.

namespace kestrimor::javascript {

/// Gets "number", "string" or "default", as `Symbol.toPrimitive` does.
PlainValue to_primitive(Any const& self, Arguments arguments);

/// What `JSON.stringify` writes in place of the object.
PlainValue to_data(Any const& self, Arguments arguments);

}  // namespace kestrimor::javascript
