#pragma once

#include "quor/languages/I_Language.h"

namespace quor {

/// The object of the language class of that name; else the first language whose own name contains the text, in any
/// letter case. That search covers the direct children of `I_Language`, the internal and deprecated ones last.
Option<I_Language> find_language(String const& name);

}  // namespace quor
