#pragma once

#include "QMX/publ/Util_classes/Strings/I_String.h"

namespace kestrimor::engine {

/// The factory of the engine's strings, which lives for ever.
///
/// The strings always have a buffer, clamp positions and counts to their text, and may be read by
/// several threads at once. Their default encoding is UTF-8.
qmx::I_StringFactory& StringFactory();

}  // namespace kestrimor::engine
