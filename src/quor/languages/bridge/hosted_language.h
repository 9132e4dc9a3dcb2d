#pragma once

#include "quor/core/support/immortal.h"
#include "quor/languages/bridge/default_implementation.h"
#include "quor/languages/bridge/native_language.h"

namespace quor::internal {

/// The base of a language whose interpreter the host brings.
///
/// The host defines a class derived from the language's class. It overrides the evaluating methods with independent
/// callables, which get the code alone or the code and a scope, and the property `canEvaluate`, whose getter is called
/// once and without arguments. The first such class becomes the default implementation. Without one, or without the
/// method, an evaluation gives an Error; otherwise it gives what the method gave.
template <class Self>
class hosted_language : public native_language<Self> {
public:
    using native_language<Self>::native_language;

    static Result<Untyped> evaluate(String const& code, Option<EvaluationScope> const& scope = {}) {
        return Self::implementation->forward(host_operation::evaluate, code, scope);
    }

    static Result<Untyped> evaluateExpression(String const& expr, Option<EvaluationScope> const& scope = {}) {
        return Self::implementation->forward(host_operation::evaluateExpression, expr, scope);
    }

    static bool canEvaluate() { return Self::implementation->can_evaluate(); }

    static Option<Class<Self>> defaultImplementation() {
        return as_handle<Option<Class<Self>>>(Self::implementation->registered_class());
    }

    /// Later changes to the class are not seen until it is set again.
    static void setDefaultImplementation(Class<Self> const& cls) { Self::implementation->assign(cls); }
};

}  // namespace quor::internal
