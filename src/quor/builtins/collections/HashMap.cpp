#include "quor/builtins/collections/HashMap.h"

#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using namespace internal;

object_value_hash_map& table(HashMap_Generic const& map) noexcept { return map.object<object_value_hash_map>(); }

Result<None> extend_unchecked(object_value_hash_map& map, I_Map_Generic const& other) {
    if (auto const* source = other.object_if<object_value_hash_map>())
        return unless_frozen(map.extend(source->copy_pairs_unsafe()));

    auto const gathered = object_value_hash_map::create();
    Result<None> const walk =
        gather_pairs(entries_of(other), *gathered, [](Any const&, Any const&) { return Result<None>(); });
    return walk.isError() ? walk : unless_frozen(map.extend(gathered->copy_pairs_unsafe()));
}

}  // namespace

Any internal::new_hash_map(type_getter keys, type_getter values) { return object_value_hash_map::create(keys, values); }

HashMap_Generic HashMap_Generic::clone() const { return as_handle<HashMap_Generic>(table(*this).copy()); }

Result<HashMap_Generic> HashMap_Generic::deepClone() const {
    return as_handle<Result<HashMap_Generic>>(table(*this).deepcopy());
}

I_Map_Generic HashMap_Generic::toHashMapChecked(Type const& keyType, Type const& valueType) const {
    return as_handle<I_Map_Generic>(table(*this).copy_as(keyType, valueType));
}

bool HashMap_Generic::contains(I_Immutable const& key) const { return table(*this).contains(key); }

bool HashMap_Generic::isEmpty() const noexcept { return table(*this).is_empty(); }

int64_t HashMap_Generic::length() const noexcept { return static_cast<int64_t>(table(*this).length()); }

I_Sequence<I_Immutable> HashMap_Generic::keys() const {
    return as_handle<I_Sequence<I_Immutable>>(I_Map_Generic::keys());
}

I_Sequence<Any> HashMap_Generic::values() const { return as_handle<I_Sequence<Any>>(I_Map_Generic::values()); }

std::vector<std::pair<I_Immutable, Any>> HashMap_Generic::copyPairs() const {
    std::vector<std::pair<I_Immutable, Any>> pairs;
    for (auto& [key, value] : table(*this).copy_and_load_pairs())
        pairs.emplace_back(as_handle<I_Immutable>(std::move(key)), std::move(value));
    return pairs;
}

Result<None> HashMap_Generic::clear() const { return unless_frozen(table(*this).clear()); }

Any HashMap_Generic::remove(I_Immutable const& key) const { return table(*this).remove(key); }

Result<None> HashMap_Generic::set(I_Immutable const& key, Any const& value) const {
    auto const& map = table(*this);
    if (!map.keys_type().matches(key)) return Error("An invalid key: {}."_string.arg(quoted(key)));
    if (!map.values_type().matches(value)) return Error("An invalid value: {}."_string.arg(quoted(value)));
    return setChecked(key, value);
}

Result<None> HashMap_Generic::setChecked(I_Immutable const& key, Any const& value) const {
    return catching([&] { return unless_frozen(table(*this).set(key, value)); });
}

Result<None> HashMap_Generic::extendChecked(I_Map<I_Immutable, Any> const& other) const {
    return catching([&] { return extend_unchecked(table(*this), other); });
}

Result<None> HashMap_Generic::swapChecked(HashMap_Generic const& other) const {
    return unless_frozen(!table(*this).is_frozen() && table(*this).swap(table(other)));
}

void HashMap_Generic::replaceUnsafe(std::initializer_list<std::pair<I_Immutable, Any>> pairs) const {
    table(*this).take_items_unsafe();
    for (auto const& [key, value] : pairs) setUnsafe(key, value);
}

bool HashMap_Generic::castInstance(HashMap_Generic const& map, Type const& keys, Type const& values) {
    return table(map).keys_type() == keys && table(map).values_type() == values;
}

}  // namespace quor
