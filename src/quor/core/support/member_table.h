#pragma once

#include <bit>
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

    /// The value under `name`, or null. The pointer is valid until the table changes.
    Value const* find(Name name) const noexcept {
        if (entries_.empty()) return nullptr;
        uint32_t const position = index_[cell_of(name)];
        return position ? &entries_[position - 1].second : nullptr;
    }
    Value* find(Name name) noexcept { return const_cast<Value*>(std::as_const(*this).find(name)); }

    void reserve(size_t count) {
        if (2 * count <= index_.size()) return;
        entries_.reserve(count);
        index_.resize(std::bit_ceil(2 * count));
        rebuild_index();
    }

    /// Adds the entry unless the name is present. Returns whether it did.
    bool insert(Name name, Value value) {
        if (contains(name)) return false;
        if (2 * (size() + 1) > index_.size()) reserve(2 * (size() + 2));
        entries_.emplace_back(name, std::move(value));
        index_[cell_of(name)] = static_cast<uint32_t>(size());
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
        if (!contains(name)) return;
        entries_.erase(entries_.begin() + (index_[cell_of(name)] - 1));
        rebuild_index();
    }

private:
    /// The cell that holds `name`, or the free cell where it belongs.
    size_t cell_of(Name name) const noexcept {
        size_t const mask = index_.size() - 1;
        size_t cell = name.hash() & mask;
        while (index_[cell] && entries_[index_[cell] - 1].first != name) cell = (cell + 1) & mask;
        return cell;
    }

    void rebuild_index() noexcept {
        index_.assign(index_.size(), 0);
        for (uint32_t i = 0; i < size(); ++i) index_[cell_of(entries_[i].first)] = i + 1;
    }

    std::vector<entry> entries_;
    std::vector<uint32_t> index_;  // Open addressing: 0 for a free cell, else a position in `entries_` plus 1.
};

}  // namespace quor::internal
