#pragma once

#include "QMX/publ/Values/I_Value.h"

namespace fuzz {

/// Uses a value that came from outside as its receiver would: copies, compares, prints and converts it.
/// Malformed contents may throw `qmx::xException`.
void examine(qmx::I_Value const& value);

}  // namespace fuzz
