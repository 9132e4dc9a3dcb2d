#pragma once

#include <optional>

#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/core/text/String.h"

// JavaScript calls each entry of a map by a text. Texts and integers are found by theirs. The other keys, which the
// maps call special, are dates, fractions, enumeration values and the like.

namespace kestrimor::javascript {

using namespace quor;

/// The text that the key becomes as the name of a property.
String name_of_key(Any const& key);

/// The last special key with this name, or nothing.
std::optional<Any> special_key(I_Map_Generic const& map, String const& name);

}  // namespace kestrimor::javascript
