#include "quor/builtins/scalars/arithmetic.h"

#include <cmath>
#include <limits>

#include "quor/builtins/scalars/Boolean.h"
#include "quor/core/class/Class.h"
#include "quor/core/error/Error.h"
#include "quor/core/text/string_builder.h"

namespace quor::internal {
namespace {

using enum arithmetic_operator;

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

/// Integers are calculated in 64 signed bits. One that exceeds them counts as a float.
bool counts_as_float(Integer const& number) noexcept {
    auto const* integer = number.object_if<object_value_integer_base>();
    return integer && integer->exceeds_int64();
}

/// The value as an integer or float object, converted if need be; else an empty handle.
Any to_number(Any const& value) {
    if (value.is(object_kind::float_)) return value;
    if (value.is(object_kind::boolean)) return value.isTrue() ? 1 : 0;
    if (Integer const integer = Integer::cast(value))
        return counts_as_float(integer) ? Any(integer.toDouble()) : Any(integer);
    if (Float real = Float::cast(value)) return real;
    if (Float real = Float::cast(Float::getClass().coerce(value))) return real;
    return Integer::cast(Integer::getClass().coerce(value));
}

double to_double(Any const& number) {
    auto const* integer = number.object_if<object_value_integer_base>();
    return integer ? integer->to_double() : as_handle<Float>(number).value();
}

std::optional<int64_t> exactly_integer(double number) {
    return std::trunc(number) == number ? truncated(number) : std::nullopt;
}

double apply(arithmetic_operator operation, double a, double b) {
    switch (operation) {
        case add: return a + b;
        case subtract: return a - b;
        case multiply: return a * b;
        default: return b == 0 ? kNaN : a / b;
    }
}

Any apply(arithmetic_operator operation, int64_t a, int64_t b) {
    auto const left = static_cast<uint64_t>(a), right = static_cast<uint64_t>(b);
    switch (operation) {
        case add: return static_cast<int64_t>(left + right);
        case subtract: return static_cast<int64_t>(left - right);
        case multiply: return static_cast<int64_t>(left * right);
        default: {
            bool const is_exact = b != 0 && !(a == INT64_MIN && b == -1) && a % b == 0;
            return is_exact ? Any(a / b) : Any(apply(divide, static_cast<double>(a), static_cast<double>(b)));
        }
    }
}

/// A whole operand keeps the result an Integer where it can.
Any apply(arithmetic_operator operation, int64_t a, double b) {
    if (operation != divide) {
        if (auto const whole = exactly_integer(b)) return apply(operation, a, *whole);
    }
    double const result = apply(operation, static_cast<double>(a), b);
    auto const whole_result = operation == divide && std::trunc(b) == b ? exactly_integer(result) : std::nullopt;
    return whole_result ? Any(*whole_result) : Any(result);
}

Error unsupported(Any const& operand) { return Error("Unsupported argument: {}."_string.arg(quoted(operand))); }

}  // namespace

Any calculate(arithmetic_operator operation, Integer const& self, Any const& other) {
    Any const operand = unwrap(other);
    if (operand.is(object_kind::none)) return operation == add ? Any(self) : operation == divide ? Any(kNaN) : Any();
    if (operation == divide && operand.isTrue()) return self;

    if (Any const number = to_number(operand)) {
        if (counts_as_float(self)) return apply(operation, self.toDouble(), to_double(number));
        auto const* integer = number.object_if<object_value_integer_base>();
        return integer ? apply(operation, self.value(), integer->to_int64())
                       : apply(operation, self.value(), to_double(number));
    }
    if (String const text = String::cast(operand)) {
        if (operation == add) return string_builder(self.toString(), text).build();
        if (operation == multiply) return text.repeated(self.value());
    }
    return unsupported(other);
}

Any calculate(arithmetic_operator operation, Float const& self, Any const& other) {
    Any const operand = unwrap(other);
    if (operand.is(object_kind::none))
        return operation == multiply ? Any() : operation == divide ? Any(kNaN) : Any(self);
    if (operation == divide && operand.isTrue()) return self;

    if (Any const number = to_number(operand)) return apply(operation, self.value(), to_double(number));
    if (String const text = String::cast(operand); text && operation == add)
        return string_builder(self.toString(), text).build();
    return unsupported(other);
}

std::optional<int64_t> truncated(double number) noexcept {
    constexpr double kLimit = 0x1p63;
    return -kLimit <= number && number < kLimit ? std::optional(static_cast<int64_t>(number)) : std::nullopt;
}

}  // namespace quor::internal
