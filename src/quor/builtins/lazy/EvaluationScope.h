#pragma once

#include <initializer_list>
#include <utility>

#include "quor/builtins/collections/mutable/I_MutableMap.h"
#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/core/class/Class.h"

namespace quor {

/// What a language needs besides the code to evaluate it. The maps are shared with whoever gave them, and copies of
/// the handle share the scope.
class EvaluationScope : public internal::handle<EvaluationScope, I_Cloneable, I_RuntimeOnly> {
public:
    using Variables = I_Map<String, Any>;
    using OutVariables = I_MutableMap<String, Any>;
    using handle::handle;

    EvaluationScope();
    EvaluationScope(String const& name, Any const& value);
    /// A name that is given twice keeps its first value.
    EvaluationScope(std::initializer_list<std::pair<String const, Any>> locals);
    explicit EvaluationScope(Variables const& locals);
    EvaluationScope(Variables const& locals, Variables const& globals);
    EvaluationScope(Variables const& locals, Variables const& globals, OutVariables const& outLocals);

    Option<Variables> locals() const;
    void setLocals(Variables const& locals) const;
    void resetLocals() const;

    Option<Variables> globals() const;
    void setGlobals(Variables const& globals) const;
    void resetGlobals() const;

    /// The class of the root global object, for completion.
    Option<Class_Generic> globalObjectClass() const;
    void setGlobalObjectClass(Option<Class_Generic> const& cls) const;
    void resetGlobalObjectClass() const;

    /// Receives the local variables after an evaluation.
    Option<OutVariables> outLocals() const;
    void setOutLocals(OutVariables const& outLocals) const;

    /// What the code sees as `self`.
    Any self() const;
    void setSelf(Any self) const;

    /// A scope with copies of the maps. The values in them are shared.
    EvaluationScope clone() const;

    /// The calling thread's default for evaluations that are given no scope. It is released when the thread ends.
    static Option<EvaluationScope> currentScope();
    static void setCurrentScope(EvaluationScope const& scope);
    static void resetCurrentScope();

    static constexpr internal::cast_rule kCast{};
    static internal::native_class definition;
};

}  // namespace quor
