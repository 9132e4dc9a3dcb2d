#pragma once

#include "hosts/javascript/PlainValue.h"

// What the traps of a proxy do in the runtime. Call them without holding the interpreter.
//
// A map has its entries as JavaScript's own properties, and a sequence its items: whatever their names, they come
// before the object's members. What there is neither way, the object inherits from one of the prelude's prototypes.

namespace kestrimor::javascript {

// Those of a property get its name first.
PlainValue get(Any const& self, Arguments arguments);
PlainValue set(Any const& self, Arguments arguments);
PlainValue has(Any const& self, Arguments arguments);
PlainValue remove(Any const& self, Arguments arguments);
/// Whether the name is that of an entry or an item. No trap asks so, but the prelude does.
PlainValue has_own(Any const& self, Arguments arguments);
/// Gives the names, then whether they are those of data: a collection's keys or indexes, and not an object's members.
PlainValue own_keys(Any const& self, Arguments arguments);
PlainValue call(Any const& self, Arguments arguments);
/// For a symbol, under which no object of the runtime has anything of its own.
PlainValue inherit(Any const& self, Arguments arguments);
/// For `Symbol.toStringTag`, by which libraries tell what an object is.
PlainValue inherit_tag(Any const& self, Arguments arguments);

}  // namespace kestrimor::javascript
