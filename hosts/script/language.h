#pragma once

#include "hosts/script/class_definition.h"

namespace kestrimor::script {

/// Defines a class that derives from the language class `base`, which makes the first such class its implementation.
void define_language(char const* name, char const* base, std::span<Member const> methods,
                     Quor_InvokableCallback can_evaluate);

/// The arguments of an evaluation: the code, and what its scope holds, if it has one.
struct Request {
    explicit Request(Quor_Object* arguments);

    /// Hands the variables that the code left to the scope, which has asked for them.
    void store_locals(Pairs const& variables) const;
    bool wants_locals() const noexcept { return !Quor_None_Check(out_locals); }

    Ref code;
    bool has_scope = false;
    Pairs locals;
    /// The scope's `self` is among them.
    Pairs globals;
    Ref out_locals;
};

/// For a C entry point: whether `action` succeeds. Its failure is left in the last-error slot.
bool succeeds(auto const& action) {
    Ref const outcome(callback_result([&] {
        action();
        return Ref();
    }));
    // Reading an Error is what stores it.
    Quor_Boolean_Value(outcome);
    return !outcome;
}

}  // namespace kestrimor::script
