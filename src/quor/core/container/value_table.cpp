#include "quor/core/container/value_table.h"

#include <bit>

namespace quor::internal {

void value_table::add(Any const& key, Any const& value, uint64_t hash) {
    if (places_.size() == capacity()) rebuild(size_ + size_ / 2 + 1);
    if (places_.capacity() == 0) places_.reserve(kMaxUnindexed / 2);
    places_.push_back({key, value, hash});
    ++size_;
    if (!index_.empty()) enter_in_index(places_.size() - 1);
}

value_table::entry value_table::remove(entry& place) noexcept {
    --size_;
    return std::move(place);
}

void value_table::reserve(size_t count) {
    if (count > capacity()) {
        rebuild(count);
    } else {
        places_.reserve(count);
    }
}

void value_table::enter_in_index(size_t position) noexcept {
    size_t cell = first_cell(places_[position].hash);
    while (index_[cell]) cell = next_cell(cell);
    index_[cell] = static_cast<uint32_t>(position + 1);
}

void value_table::rebuild(size_t count) {
    if (count > INT32_MAX) throw std::bad_alloc();
    std::vector<uint32_t> index(count > kMaxUnindexed ? std::bit_ceil(kCellsPerPlace * count) : 0);
    places_.reserve(index.size() / kCellsPerPlace);

    index_.swap(index);
    std::erase_if(places_, [](entry const& place) { return !place.key; });
    for (size_t position = 0; !index_.empty() && position < places_.size(); ++position) enter_in_index(position);
}

}  // namespace quor::internal
