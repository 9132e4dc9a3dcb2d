#include "quor/builtins/collections/HashSet.h"

#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/container/object_value_hash_set.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using namespace internal;

object_value_hash_set& table(HashSet_Generic const& set) noexcept { return set.object<object_value_hash_set>(); }

}  // namespace

HashSet_Generic HashSet_Generic::clone() const { return as_handle<HashSet_Generic>(table(*this).copy()); }

Result<HashSet_Generic> HashSet_Generic::deepClone() const {
    return as_handle<Result<HashSet_Generic>>(table(*this).deepcopy());
}

bool HashSet_Generic::contains(I_Immutable const& value) const { return table(*this).contains(value); }

bool HashSet_Generic::isEmpty() const noexcept { return table(*this).is_empty(); }

int64_t HashSet_Generic::length() const noexcept { return static_cast<int64_t>(table(*this).length()); }

std::vector<I_Immutable> HashSet_Generic::copyItems() const {
    std::vector<I_Immutable> items;
    for (Any& item : table(*this).to_list()) items.emplace_back(unchecked, std::move(item));
    return items;
}

Result<None> HashSet_Generic::clear() const { return unless_frozen(table(*this).clear()); }

Result<Boolean> HashSet_Generic::remove(I_Immutable const& value) const {
    if (table(*this).is_frozen()) return Error::frozen();
    return table(*this).remove(value);
}

Result<Boolean> HashSet_Generic::insertChecked(I_Immutable const& value) const {
    if (table(*this).is_frozen()) return Error::frozen();
    return table(*this).insert(value);
}

Result<None> HashSet_Generic::swapChecked(HashSet_Generic const& other) const {
    if (table(*this).is_frozen() || table(other).is_frozen()) return Error::frozen();
    table(*this).swap(table(other));
    return {};
}

bool HashSet_Generic::castInstance(HashSet_Generic const& set, Type const& element) {
    return table(set).elements_type() == element;
}

}  // namespace quor
