#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace quor::internal {

/// A map from interned member names to values that iterates in the order of insertion.
template <class Name, class Value>
class member_table {
public:
    using entry = std::pair<Name, Value>;

    auto begin() const noexcept { return entries_.begin(); }
    auto end() const noexcept { return entries_.end(); }
    size_t size() const noexcept { return entries_.size(); }
    bool empty() const noexcept { return entries_.empty(); }
    bool contains(Name name) const noexcept { return find(name) != nullptr; }

    /// The place of `name` in the order of insertion, counted from 1; 0 when it is absent.
    uint32_t position_of(Name name) const noexcept {
        if (!index_.empty()) return index_[cell_of(name)];
        auto position = static_cast<uint32_t>(size());
        while (position && entries_[position - 1].first != name) --position;
        return position;
    }
    Value const& at_position(uint32_t position) const noexcept { return entries_[position - 1].second; }

    /// The value under `name`, or null. The pointer is valid until the table changes.
    Value const* find(Name name) const noexcept {
        uint32_t const position = position_of(name);
        return position ? &at_position(position) : nullptr;
    }
    Value* find(Name name) noexcept { return const_cast<Value*>(std::as_const(*this).find(name)); }

    void reserve(size_t count) {
        entries_.reserve(count);
        make_index_for(count);
    }

    /// Gives back the room for further entries.
    void shrink_to_fit() { entries_.shrink_to_fit(); }

    /// Adds the entry unless the name is present. Returns whether it did.
    bool insert(Name name, Value value) {
        if (contains(name)) return false;
        name.keep();
        if (size() == entries_.capacity()) entries_.reserve(size() + size() / 2 + kMinGrowth);
        make_index_for(size() + 1);
        entries_.emplace_back(name, std::move(value));
        if (!index_.empty()) index_[cell_of(name)] = static_cast<uint32_t>(size());
        return true;
    }

    /// Adds the entry, or replaces the value of a present name, which keeps its place.
    void assign(Name name, Value value) {
        if (Value* present = find(name)) {
            *present = std::move(value);
        } else {
            insert(name, std::move(value));
        }
    }

    void erase(Name name) noexcept {
        uint32_t const position = position_of(name);
        if (!position) return;
        entries_.erase(entries_.begin() + (position - 1));
        if (!index_.empty()) rebuild_index();
    }

private:
    /// A table with no more entries than this is searched from end to end, and has no index.
    static constexpr size_t kMaxUnindexed = 8;
    static constexpr size_t kMinGrowth = 4;

    /// The cell that holds `name`, or the free cell where it belongs.
    size_t cell_of(Name name) const noexcept {
        size_t const mask = index_.size() - 1;
        size_t cell = name.hash() & mask;
        while (index_[cell] && entries_[index_[cell] - 1].first != name) cell = (cell + 1) & mask;
        return cell;
    }

    void make_index_for(size_t count) {
        if (count <= kMaxUnindexed || 2 * count <= index_.size()) return;
        index_.resize(std::bit_ceil(2 * count));
        rebuild_index();
    }

    void rebuild_index() noexcept {
        index_.assign(index_.size(), 0);
        for (uint32_t i = 0; i < size(); ++i) index_[cell_of(entries_[i].first)] = i + 1;
    }

    std::vector<entry> entries_;
    std::vector<uint32_t> index_;  // Open addressing: 0 for a free cell, else a position in `entries_` plus 1.
};

}  // namespace quor::internal
