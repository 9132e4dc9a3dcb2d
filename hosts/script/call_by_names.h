#pragma once

#include <optional>
#include <span>

#include "hosts/script/language.h"

namespace kestrimor::script {

using namespace quor;

/// Calls with arguments by position, which come first, and others by the names of their parameters. Of several
/// overloads it calls the first that takes them. Nothing if there is none with parameters of these names.
std::optional<Any> call_by_names(I_Callable_Generic const& callable, std::span<Any const> positional,
                                 Pairs const& named);

/// Calls with arguments by position, in which the undefined value stands for a parameter's default, if it has one.
Any call_with_gaps(I_Callable_Generic const& callable, std::span<Any const> arguments);

/// What to say when there is none.
String refusal_of_names(I_Callable_Generic const& callable);

}  // namespace kestrimor::script
