#pragma once

#include <optional>
#include <span>

#include "hosts/script/language.h"

namespace kestrimor::script {

using namespace quor;

/// Calls with arguments by position, which come first, and others by the names of their parameters. Of the overloads
/// that have these names it chooses as a call by position does. The undefined value stands for a parameter's default,
/// if it has one. Nothing if no overload has the names.
std::optional<Any> call_by_names(I_Callable_Generic const& callable, std::span<Any const> positional,
                                 Pairs const& named);

/// What to say when there is none.
String refusal_of_names(I_Callable_Generic const& callable);

}  // namespace kestrimor::script
