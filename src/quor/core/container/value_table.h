#pragma once

#include <bit>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "quor/core/handle/Any.h"
#include "quor/core/object/object_value_scalars.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

/// The storage of a map or a set: entries in the order of insertion, found by their hash. It neither hashes nor
/// compares keys, since either may run a script; `object_value_table` does both, outside its lock. It relies on hashes
/// whose top bits depend on the whole key.
class value_table {
public:
    struct entry {
        Any key;  ///< Empty in the place of a removed entry.
        Any value;
        uint64_t hash;
    };

    value_table() noexcept = default;

    /// Shares `keys` with other tables until `unshare`: a kept row of ten columns then takes 517 bytes and not 1,317.
    /// `keys` has no removed entries and never changes again. `values` has one value for each of its entries.
    value_table(std::shared_ptr<value_table> keys, std::vector<Any> values);

    value_table(value_table const& other);
    value_table(value_table&&) noexcept = default;
    value_table& operator=(value_table&&) noexcept = default;

    size_t size() const noexcept { return size_; }

    /// Whether the key is neither a text nor a number from the range of `int64_t`.
    static bool is_special(Any const& key) noexcept {
        if (key.is(object_kind::string)) return false;
        auto const* const integer = key.object_if<object_value_integer_base>();
        return !integer || integer->is_enum() || integer->is_pointer() || integer->exceeds_int64();
    }

    /// Whether a special key has ever been added.
    bool has_special_keys() const noexcept { return has_special_keys_; }

    bool shares_keys() const noexcept { return shared_ != nullptr; }

    /// Gives the table its own entries if it shares its keys. A lack of memory leaves it as it is.
    void unshare() {
        if (shared_) copy_keys();
    }

    /// The entries, and the places of removed ones.
    std::span<entry> places() {
        unshare();
        return places_;
    }

    /// Calls `visit(key, value)` for each entry until that returns false.
    template <class Visit>
    void visit_each(Visit const& visit) const {
        Any const* value = shared_ ? shared_->values.data() : nullptr;
        for (entry const& place : shared_ ? shared_->keys->places_ : places_)
            if (place.key && !visit(place.key, value ? *value++ : place.value)) return;
    }

    /// The first of the table's own entries with that hash for which `accept(entry)` is true, or null.
    template <class Accept>
    entry* find(uint64_t hash, Accept const& accept) {
        auto const is_match = [&](entry& candidate) {
            return candidate.hash == hash && candidate.key && accept(candidate);
        };
        if (index_.empty()) {
            for (entry& candidate : places_)
                if (is_match(candidate)) return &candidate;
            return nullptr;
        }
        for (size_t cell = first_cell(hash); index_[cell]; cell = next_cell(cell))
            if (entry& candidate = places_[index_[cell] - 1]; is_match(candidate)) return &candidate;
        return nullptr;
    }

    /// As `find`, for a table that shares its keys. Returns the entry's value or null, and the keys stay shared.
    template <class Accept>
    Any const* find_shared(uint64_t hash, Accept const& accept) const {
        entry const* const found = shared_->keys->find(hash, accept);
        return found ? &shared_->values[found - shared_->keys->places_.data()] : nullptr;
    }

    /// Adds an entry whose key is not empty and not in the table. Pointers to entries become invalid.
    void add(Any&& key, Any&& value, uint64_t hash) {
        if (places_.size() == capacity()) rebuild(size() + size() / 2 + 1);
        has_special_keys_ = has_special_keys_ || is_special(key);
        places_.emplace_back(std::move(key), std::move(value), hash);
        ++size_;
        if (!index_.empty()) enter_in_index(places_.size() - 1);
    }

    /// Moves the entry out of the table.
    entry remove(entry& place) noexcept;

    void reserve(size_t count);

private:
    /// A table with no more places than this is searched from end to end, and has no index.
    static constexpr size_t kMaxUnindexed = 8;

    /// So many that most lookups end at their first cell, which a processor can predict.
    static constexpr size_t kCellsPerPlace = 4;

    size_t first_cell(uint64_t hash) const noexcept { return hash >> std::countl_zero(index_.size() - 1); }
    size_t next_cell(size_t cell) const noexcept { return (cell + 1) & (index_.size() - 1); }
    size_t capacity() const noexcept { return index_.empty() ? kMaxUnindexed : index_.size() / kCellsPerPlace; }
    void enter_in_index(size_t position) noexcept {
        size_t cell = first_cell(places_[position].hash);
        while (index_[cell]) cell = next_cell(cell);
        index_[cell] = static_cast<uint32_t>(position + 1);
    }

    struct shared_entries {
        std::shared_ptr<value_table> keys;
        std::vector<Any> values;
    };

    void copy_keys();

    /// Closes the gaps and makes room for `count` entries.
    void rebuild(size_t count);

    small_vector<entry, kMaxUnindexed / 2> places_;
    std::vector<uint32_t> index_;  // Open addressing: 0 for a free cell, else a position in `places_` plus 1.
    uint32_t size_ = 0;
    bool has_special_keys_ = false;
    std::unique_ptr<shared_entries> shared_;  // Used in place of `places_` and `index_`; null for most tables.
};

}  // namespace quor::internal
