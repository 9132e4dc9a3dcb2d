/*
 * Provides the shared objects for false, true, none, undefined, zero and small integers, and the
 * factories that choose between them and a new object. The shared ones are static and are not
 * counted, so a factory can return them without adding a reference. In the other cases detach
 * hands the caller the reference to a new object.
 */
#include "quor/core/object/object_value_scalars.h"

#include <utility>

#include "quor/core/support/immortal.h"

namespace quor::internal {
namespace {

/// An object that is told from the others of its kind by its address alone.
class object_value_singleton final : public object_value {
public:
    constexpr explicit object_value_singleton(object_kind kind) noexcept : object_value(kind, lifetime::static_) {}
};

struct small_integer_table {
    static constexpr int64_t kCount = kMaxSmallInteger - kMinSmallInteger + 1;

    // Expands to one object per index I, holding kMinSmallInteger + I, so the whole table is built
    // at compile time.
    template <int64_t... I>
    constexpr explicit small_integer_table(std::integer_sequence<int64_t, I...>) noexcept
        : objects{object_value_integer_base(kMinSmallInteger + I, integer_flavor::signed_, lifetime::static_)...} {}

    object_value_integer_base objects[kCount];
};

constinit immortal<object_value_singleton> g_false{object_kind::boolean};
constinit immortal<object_value_singleton> g_true{object_kind::boolean};
constinit immortal<object_value_singleton> g_none{object_kind::none};
constinit immortal<object_value_singleton> g_undefined{object_kind::undefined};
constinit immortal<object_value_float> g_float_zero{0.0, lifetime::static_};
constinit immortal<small_integer_table> g_small_integers{
    std::make_integer_sequence<int64_t, small_integer_table::kCount>()};

}  // namespace

constinit object_value* const g_value_boolean_false = &g_false.value;
constinit object_value* const g_value_boolean_true = &g_true.value;
constinit object_value* const g_value_none = &g_none.value;
constinit object_value* const g_value_undefined = &g_undefined.value;
constinit object_value* const g_value_float_zero = &g_float_zero.value;

// The range is not checked, so callers test it first. The index is the distance from the minimum:
// -128 is at 0, 0 at 128 and 255 at 383.
object_value* small_integer(int64_t value) noexcept { return &g_small_integers->objects[value - kMinSmallInteger]; }

object_value* new_integer(int64_t value) {
    if (kMinSmallInteger <= value && value <= kMaxSmallInteger) return small_integer(value);
    return make_object<object_value_integer_base>(value).detach();
}

object_value* new_unsigned_integer(uint64_t value) {
    if (value <= kMaxSmallInteger) return small_integer(static_cast<int64_t>(value));
    // The cast keeps the bits, and the flavor tells how to read them: 2^64 - 1 is stored as -1
    // with unsigned_.
    return make_object<object_value_integer_base>(static_cast<int64_t>(value), integer_flavor::unsigned_).detach();
}

object_value* new_float(double value) {
    return value == 0 ? g_value_float_zero : make_object<object_value_float>(value).detach();
}

}  // namespace quor::internal
