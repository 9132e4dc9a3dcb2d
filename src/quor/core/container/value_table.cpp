#include "quor/core/container/value_table.h"

#include <algorithm>
#include <bit>

namespace quor::internal {

value_table::value_table(std::shared_ptr<value_table> keys, std::vector<Any> values)
    : size_(keys->size_),
      has_special_keys_(keys->has_special_keys_),
      shared_(std::make_unique<shared_entries>(shared_entries{std::move(keys), std::move(values)})) {}

value_table::value_table(value_table const& other)
    : places_(other.places_),
      index_(other.index_),
      size_(other.size_),
      has_special_keys_(other.has_special_keys_),
      shared_(other.shared_ ? std::make_unique<shared_entries>(*other.shared_) : nullptr) {}

void value_table::copy_keys() {
    value_table own = *shared_->keys;
    for (Any* value = shared_->values.data(); entry & place : own.places_) place.value.swap(*value++);
    *this = std::move(own);
}

value_table::entry value_table::remove(entry& place) noexcept {
    --size_;
    return std::move(place);
}

void value_table::reserve(size_t count) {
    unshare();
    // More than asked for, so that a full table is not rebuilt each time that an entry is replaced.
    if (places_.size() - size_ + count > capacity()) rebuild(std::max(count, size() + size() / 2 + 1));
    places_.reserve(places_.size() - size_ + count);
}

void value_table::rebuild(size_t count) {
    if (count > INT32_MAX) throw std::bad_alloc();
    std::vector<uint32_t> index(count > kMaxUnindexed ? std::bit_ceil(kCellsPerPlace * count) : 0);
    places_.reserve(index.size() / kCellsPerPlace);

    index_.swap(index);
    auto const gaps = std::ranges::remove_if(places_, [](entry const& place) { return !place.key; });
    places_.erase(gaps.begin(), gaps.end());
    for (size_t position = 0; !index_.empty() && position < places_.size(); ++position) enter_in_index(position);
}

}  // namespace quor::internal
