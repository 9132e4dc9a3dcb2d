#include "quor/builtins/collections/HashSet.h"

#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/container/object_value_hash_set.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using namespace internal;

/// The set's object; null for a handle that holds none.
object_value_hash_set* table(HashSet_Generic const& set) noexcept { return set.object_if<object_value_hash_set>(); }

}  // namespace

HashSet_Generic HashSet_Generic::clone() const {
    auto const* set = table(*this);
    return as_handle<HashSet_Generic>(set ? Any(set->copy()) : Any());
}

Result<HashSet_Generic> HashSet_Generic::deepClone() const {
    auto const* set = table(*this);
    return as_handle<Result<HashSet_Generic>>(set ? set->deepcopy() : Any());
}

bool HashSet_Generic::contains(I_Immutable const& value) const {
    auto const* set = table(*this);
    return set && set->contains(value);
}

bool HashSet_Generic::isEmpty() const noexcept { return length() == 0; }

int64_t HashSet_Generic::length() const noexcept {
    auto const* set = table(*this);
    return set ? static_cast<int64_t>(set->length()) : 0;
}

std::vector<I_Immutable> HashSet_Generic::copyItems() const {
    std::vector<I_Immutable> items;
    if (auto const* set = table(*this))
        for (Any& item : set->to_list()) items.emplace_back(unchecked, std::move(item));
    return items;
}

Result<None> HashSet_Generic::clear() const { return I_MutableSet_Generic::clear(); }

Result<Boolean> HashSet_Generic::remove(I_Immutable const& value) const {
    auto* set = table(*this);
    if (!set) return $remove.dispatch(*this, value);
    if (set->is_frozen()) return Error::frozen();
    return set->remove(value);
}

Result<Boolean> HashSet_Generic::insertChecked(I_Immutable const& value) const {
    auto* set = table(*this);
    if (!set) return $insert.dispatch(*this, value);
    if (set->is_frozen()) return Error::frozen();
    return set->insert(value);
}

Result<None> HashSet_Generic::swapChecked(HashSet_Generic const& other) const {
    auto* const ours = table(*this);
    auto* const theirs = table(other);
    if (!ours || !theirs) return helpers::error_method_not_found("swap", ours ? other : *this);
    if (ours->is_frozen() || theirs->is_frozen()) return Error::frozen();
    ours->swap(*theirs);
    return {};
}

bool HashSet_Generic::castInstance(HashSet_Generic const& set, Type const& element) {
    auto const* object = table(set);
    return object && object->elements_type() == element;
}

}  // namespace quor
