#pragma once

#include "quor/languages/bridge/hosted_language.h"

namespace quor {

/// Python. The host's class provides the two evaluations, their sandbox forms and `resolve`; what a sandbox restricts
/// is its business. The rest needs no interpreter.
class PythonLanguage : public internal::hosted_language<PythonLanguage> {
public:
    using hosted_language::hosted_language;

    // A host without these methods gives an Error: the plain evaluation never stands in.
    static Result<Untyped> evaluateInSandbox(String const& code, Option<EvaluationScope> const& scope = {});
    static Result<Untyped> evaluateExpressionInSandbox(String const& expr, Option<EvaluationScope> const& scope = {});

    /// The value that a dotted path names in the interpreter.
    static Result<Untyped> resolve(String const& path);

    /// The script property of this name stays that of `I_Language`.
    static bool canValidate() noexcept { return true; }

    /// Source text for the value; callables and instances are only described. A box, a class outside a public module
    /// and a container inside itself give an Error.
    static Result<String> toCode(Any const& value);

    /// The property "@pythonNativeName" of the Type, else of its only class.
    static Option<String> builtInTypeName(Type const& type);

    /// A type hint, such as "MutableMapping[str, Optional[int]]".
    static String nativeTypeName(Type const& type);

    static constexpr char const* kName = "Python";
    static constexpr char const* kModule = "quor.python";
    static std::string_view const kKeywords;
    static internal::immortal<internal::default_implementation> implementation;
    static internal::native_class definition;
};

namespace internal {

/// Gives the built-in classes and Types their "@pythonNativeName".
void assign_python_names();

}  // namespace internal
}  // namespace quor
