#pragma once

#include <span>

#include "hosts/javascript/PlainValue.h"

// What a script does with an object of the runtime. Nobody calls these while holding the interpreter.
//
// A map has its entries as JavaScript's own properties, and a sequence its items: whatever their names, they come
// before the object's members. What there is neither way, the object inherits from one of the prelude's prototypes.

namespace kestrimor::javascript {

// The traps of a proxy. Those of a property get its name first.
PlainValue get(Any const& self, Arguments arguments);
PlainValue set(Any const& self, Arguments arguments);
PlainValue has(Any const& self, Arguments arguments);
PlainValue remove(Any const& self, Arguments arguments);
/// Gives the names, then whether they are those of data: a collection's keys or indexes, and not an object's members.
PlainValue own_keys(Any const& self, Arguments arguments);
PlainValue call(Any const& self, Arguments arguments);
/// For a symbol: no object of the runtime has one of its own.
PlainValue inherit(Any const& self, Arguments arguments);
/// For the symbol under which an object tells its class.
PlainValue inherit_tag(Any const& self, Arguments arguments);

/// What the prelude builds on, under the names that it uses.
struct NamedOperation {
    char const* name;
    Operation operation;
};
std::span<NamedOperation const> prelude_operations() noexcept;

}  // namespace kestrimor::javascript
