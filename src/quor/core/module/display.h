#pragma once

#include "quor/core/handle/Any.h"

namespace quor {

/// The description of any value: strings are quoted and containers name their class.
String display(Any const& value);

}  // namespace quor
