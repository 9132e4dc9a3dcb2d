#pragma once

#include "quor/languages/bridge/hosted_language.h"

namespace quor {

/// JavaScript. The host's class provides `evaluate` and `evaluateExpression`; the rest needs no interpreter.
class JavaScriptLanguage : public internal::hosted_language<JavaScriptLanguage> {
public:
    using hosted_language::hosted_language;

    /// Source text for the value; what has no literal is only described. A container inside itself gives an Error.
    static Result<String> toCode(Any const& value);

    /// The property "@jsNativeName" of the Type, else of its only class.
    static Option<String> builtInTypeName(Type const& type);

    /// Such as "Number?" or "[String]".
    static String nativeTypeName(Type const& type);

    static constexpr char const* kName = "JavaScript";
    static constexpr char const* kModule = "quor.javascript";
    static std::string_view const kKeywords;
    static internal::immortal<internal::default_implementation> implementation;
    static internal::native_class definition;
};

namespace internal {

/// Gives the built-in classes their "@jsNativeName".
void assign_javascript_names();

}  // namespace internal
}  // namespace quor
