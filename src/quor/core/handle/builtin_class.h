#pragma once

#include <cstdint>

namespace quor::internal {

/// The bits of a class's built-in ancestry mask. A class has the bit of every such class that it is or derives from.
enum class builtin_class : int8_t {
    none = -1,
    BadArgument = 0,
    Boxed = 1,
    Date = 2,
    DateTime = 3,
    Decimal = 4,
    Duration = 5,
    Error = 6,
    Generator = 7,
    I_Callable = 8,
    I_Cloneable = 9,
    I_Connectable = 10,
    I_Flags = 11,
    I_HasCode = 12,
    I_HasName = 13,
    I_Immutable = 14,
    I_Iterable = 15,
    I_Iterator = 16,
    I_Map = 17,
    I_MutableMap = 18,
    I_MutableSequence = 19,
    I_MutableSet = 20,
    I_OpenEnum = 21,
    I_OpenStringEnum = 22,
    I_RuntimeOnly = 23,
    I_Sequence = 24,
    I_Set = 25,
    I_StringEnum = 26,
    I_Tuple = 29,
    Integer = 30,
    JsonArray = 31,
    JsonDocument = 32,
    JsonObject = 33,
    List = 34,
    Range = 36,
    String = 38,
    Time = 40,
    Type = 41,
    TypeValue = 42,
    TypeVariable = 43,
};

constexpr uint64_t mask_of(builtin_class bit) noexcept {
    return bit == builtin_class::none ? 0 : uint64_t{1} << static_cast<int>(bit);
}

}  // namespace quor::internal
