#include "quor/core/container/key_hash.h"

#include <bit>
#include <cmath>
#include <optional>

#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/builtins/scalars/arithmetic.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/hash_of.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_hash_set.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/support/seeded_hash.h"
#include "quor/core/text/object_value_string.h"

namespace quor::internal {
namespace {

/// Values of different kinds that happen to have the same word are still told apart.
uint64_t hash_as(object_kind kind, uint64_t word) noexcept {
    return add_to_hash(seeded_hash(word), static_cast<uint64_t>(kind));
}

uint64_t hash_integer(object_value_integer_base const& number) noexcept {
    return number.exceeds_int64() ? hash_as(object_kind::integer, number.to_uint64()) : seeded_hash(number.to_uint64());
}

/// A whole number has the hash of the equal integer. NaN equals nothing, so each has its own: a lookup would compare
/// all that shared one.
uint64_t hash_float(Any const& key) noexcept {
    double const number = key.object<object_value_float>().value();
    if (std::isnan(number)) return hash_as(object_kind::float_, reinterpret_cast<uintptr_t>(key.get()));
    std::optional<int64_t> const whole = truncated(number);
    if (whole && static_cast<double>(*whole) == number) return seeded_hash(static_cast<uint64_t>(*whole));
    if (0x1p63 <= number && number < 0x1p64) return hash_as(object_kind::integer, static_cast<uint64_t>(number));
    return hash_as(object_kind::float_, std::bit_cast<uint64_t>(number));
}

uint64_t hash_instance(Any const& instance) {
    object_value_class const& cls = instance.object<object_value_instance>().class_value();
    if (cls.property_slot(I_Immutable::$$__hash__)) return seeded_hash(hash_value(instance));

    object_value_class const* const comparing = cls.defining_class_of_method(Any::$__compare__);
    if (!comparing) return hash_as(object_kind::instance, reinterpret_cast<uintptr_t>(instance.get()));
    native_class const* const native = comparing->origin();
    return native && native->table_hash() ? native->table_hash()(instance) : seeded_hash(hash_value(instance));
}

/// The order of a set's items and of a map's entries does not count. Their sum is mixed once more, or sets of sets
/// would have one hash however the items are spread over them.
uint64_t hash_nested(Any const& value) {
    recursion_guard const guard(recursive_operation::hashing, value.get());
    uint64_t hash = hash_as(value.kind(), 0);
    if (guard.refused()) return hash;
    if (auto const* set = value.object_if<object_value_hash_set>()) {
        for (Any const& item : set->to_list()) hash += key_hash(item);
    } else if (auto const* map = value.object_if<object_value_hash_map>()) {
        for (auto const& [key, item] : map->copy_and_load_pairs())
            hash += add_to_hash(key_hash(key), key_hash(unwrap(item)));
    } else {
        for (Any const& item : value.object<object_value_tuple>().copy_and_load_items())
            hash = add_to_hash(hash, key_hash(unwrap(item)));
    }
    return seeded_hash(hash);
}

/// Apart, so that the common case needs no stack frame.
[[gnu::noinline]] uint64_t hash_other(Any const& key) {
    switch (key.kind()) {
        case object_kind::byte_array:
            return hash_as(object_kind::byte_array, seeded_hash(key.object<object_value_byte_array>().bytes()));
        case object_kind::float_: return hash_float(key);
        case object_kind::instance: return hash_instance(key);
        case object_kind::hash_map:
        case object_kind::hash_set:
        case object_kind::tuple: return hash_nested(key);
        case object_kind::integer: return hash_integer(key.object<object_value_integer_base>());
        default: return hash_as(key.kind(), hash_value(key));
    }
}

}  // namespace

uint64_t key_hash(Any const& key) {
    if (key.is(object_kind::string)) [[likely]]
        return key.object<object_value_string>().table_hash();
    return hash_other(key);
}

uint64_t hash_fields(Any const& self, std::initializer_list<fixed_field_key const*> fields) {
    uint64_t hash = hash_as(object_kind::instance,
                            reinterpret_cast<uintptr_t>(&self.object<object_value_instance>().class_value()));
    for (fixed_field_key const* field : fields) hash = add_to_hash(hash, key_hash(field->raw(self)));
    return hash;
}

}  // namespace quor::internal
