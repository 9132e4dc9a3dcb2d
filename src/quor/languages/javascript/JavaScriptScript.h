#pragma once

#include "quor/languages/bridge/script.h"

namespace quor {

class JavaScriptLanguage;

/// JavaScript source text that is evaluated by calling it.
class JavaScriptScript : public internal::script<JavaScriptScript> {
public:
    using Language = JavaScriptLanguage;
    using script::script;

    static internal::native_class definition;
};

}  // namespace quor
