#pragma once

#include <utility>
#include <vector>

#include "quor/builtins/lazy/EvaluationScope.h"
#include "quor/core/class/builders/class_builder.h"

namespace kestrimor::script {

using namespace quor;

/// Names and values, or the entries of any other map.
using Pairs = std::vector<std::pair<Any, Any>>;

/// A new map. Its key type is String if all the keys are, so that it fits the parameters that take names.
Any new_map(Pairs const& pairs);

Pairs pairs_of(Any const& map);

/// An Error for what a script threw. The installed error handler also sees the stack: the places that led there.
Error new_error(String const& message, String const& stack);

/// What the scope of an evaluation gives the code and takes from it. None gives and takes nothing.
class Variables {
public:
    explicit Variables(Option<EvaluationScope> const& scope);

    /// Hands over the variables that the code left.
    void store_locals(Pairs const& variables) const;
    bool wants_locals() const noexcept { return static_cast<bool>(out_locals_); }

    Pairs locals;
    /// The scope's `self` is among them.
    Pairs globals;

private:
    Any out_locals_;
};

/// Declares that `Function`, which gets the code and a scope or None, evaluates `Language` in place of the method.
template <class Language, auto Function>
void define_evaluation(internal::class_builder& host, char const* method) {
    host.method<Function>(method).independent().defaults(None()).template overrides<Language>();
}

}  // namespace kestrimor::script
