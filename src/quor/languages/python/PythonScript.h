#pragma once

#include "quor/languages/bridge/script.h"

namespace quor {

class PythonLanguage;

/// Python source text that is evaluated by calling it.
class PythonScript : public internal::script<PythonScript> {
public:
    using Language = PythonLanguage;
    using script::script;

    static internal::native_class definition;
};

}  // namespace quor
