#pragma once

#include <optional>

#include "hosts/javascript/proxy.h"

// JavaScript has no 2.0, so a whole number arrives as an Integer. A collection of Floats, which would refuse it, gets a
// Float instead.

namespace kestrimor::javascript {

/// The value as a new item of the collection, or as the value of a map's entry.
Any as_item_of(Any const& collection, Any const& value);

/// The arguments for a call that fills a collection: of its class, or of a method such as `append`. Nothing if they can
/// stay as they are.
std::optional<internal::value_vector> as_items_for(Any const& callable, Arguments arguments);

}  // namespace kestrimor::javascript
