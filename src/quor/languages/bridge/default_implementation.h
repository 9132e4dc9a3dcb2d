#pragma once

#include <array>
#include <cstddef>

#include "quor/builtins/lazy/EvaluationScope.h"
#include "quor/core/support/spin_lock.h"
#include "quor/core/type/kinds/Untyped.h"

namespace quor::internal {

/// What a language leaves to the host's interpreter.
enum class host_operation : size_t {
    evaluate,
    evaluateExpression,
    evaluateInSandbox,
    evaluateExpressionInSandbox,
    resolve,
};

/// The host's class that does a language's work, with its methods looked up once. Any thread may use it.
///
/// A member that the class only inherits from the language counts as absent: it would lead straight back here.
class default_implementation {
public:
    /// The language offers the operations up to `last`.
    constexpr default_implementation(native_class& language, host_operation last) noexcept
        : language_(language), last_(last) {}

    /// Calls the host's method with the text. An evaluation also gets the scope, or else the thread's current one, if
    /// there is one. No lock is held meanwhile.
    Result<Untyped> forward(host_operation operation, String const& text, Option<EvaluationScope> const& scope) const;

    /// What the class's property `canEvaluate` said when it was registered.
    bool can_evaluate() const noexcept;

    /// Empty until a class is registered.
    Any registered_class() const noexcept;

    /// Registers the class in place of any other.
    void assign(Class_Generic const& cls);

    /// Registers the class if it is the first, unless it has the name of the language's own class.
    void offer(Class_Generic const& cls);

private:
    static constexpr size_t kOperationCount = static_cast<size_t>(host_operation::resolve) + 1;

    struct registration {
        bool can_evaluate = false;
        Any cls;
        std::array<Any, kOperationCount> methods;
    };

    registration inspect(Class_Generic const& cls) const;
    Any read(Any const& member) const noexcept;

    native_class& language_;
    host_operation const last_;
    mutable spin_lock lock_;
    registration current_;
};

}  // namespace quor::internal
