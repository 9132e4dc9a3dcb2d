#pragma once

#include <bit>
#include <cstdint>
#include <limits>
#include <tuple>
#include <type_traits>

#include "quor/builtins/scalars/Integer.h"

namespace quor {

/// An Integer within the bounds of the native type. Only casts and Types check them; the object is a plain Integer.
template <std::integral Native>
class ranged_integer : public internal::handle<ranged_integer<Native>, Integer> {
public:
    using ranged_integer::handle::handle;
    ranged_integer(Native value) : ranged_integer::handle(internal::unchecked, value) {}

    static bool is_in_range(Any const& value) {
        auto const* integer = value.object_if<internal::object_value_integer_base>();
        return integer && !integer->exceeds_int64() && std::in_range<Native>(integer->to_int64());
    }

    static constexpr internal::cast_rule kCast = sizeof(Native) == sizeof(int64_t)
                                                     ? internal::cast_rule{.kinds = internal::object_kind::integer}
                                                     : internal::cast_rule{.test = is_in_range};
    static internal::native_class definition;
};

using Int8 = ranged_integer<int8_t>;
using Int16 = ranged_integer<int16_t>;
using Int32 = ranged_integer<int32_t>;
using Int64 = ranged_integer<int64_t>;
using UInt8 = ranged_integer<uint8_t>;
using UInt16 = ranged_integer<uint16_t>;
using UInt32 = ranged_integer<uint32_t>;
using UInt64 = ranged_integer<uint64_t>;

template <>
internal::native_class Int8::definition;
template <>
internal::native_class Int16::definition;
template <>
internal::native_class Int32::definition;
template <>
internal::native_class Int64::definition;
template <>
internal::native_class UInt8::definition;
template <>
internal::native_class UInt16::definition;
template <>
internal::native_class UInt32::definition;
template <>
internal::native_class UInt64::definition;

namespace internal {

template <class T>
using number_of = typename std::conditional_t<std::is_enum_v<T>, std::underlying_type<T>, std::type_identity<T>>::type;

/// The ranged class of the same width and sign as an integer or enumeration type.
template <class T>
using ranged_handle_for = std::tuple_element_t<std::countr_zero(sizeof(T)) + (std::is_signed_v<number_of<T>> ? 0 : 4),
                                               std::tuple<Int8, Int16, Int32, Int64, UInt8, UInt16, UInt32, UInt64>>;

}  // namespace internal
}  // namespace quor
