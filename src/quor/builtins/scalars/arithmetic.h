#pragma once

#include <cstdint>
#include <optional>

#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/Integer.h"

namespace quor::internal {

enum class arithmetic_operator { add, subtract, multiply, divide };

/// The other operand may be None, a number, a boolean, whatever converts to a number, or for some operators a text;
/// anything else gives the Error "Unsupported argument: {}.". Integer results wrap, and a division by zero is NaN.
Any calculate(arithmetic_operator operation, Integer const& self, Any const& other);
Any calculate(arithmetic_operator operation, Float const& self, Any const& other);

/// The number cut toward zero, if that fits.
std::optional<int64_t> truncated(double number) noexcept;

}  // namespace quor::internal
