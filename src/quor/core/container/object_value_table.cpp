#include "quor/core/container/object_value_table.h"

#include <algorithm>
#include <iterator>

#include "quor/core/container/equality.h"
#include "quor/core/container/hash_of.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/text/object_value_string.h"

namespace quor::internal {
namespace {

using entry = value_table::entry;

/// A comparison that adds a colliding key each time it runs would keep a lookup going for ever.
constexpr int kMaxLookupRounds = 1000;

/// What compares equal is one key, unless `hash_of` tells it apart, as it does 1 and 1.0.
bool is_same_key(Any const& a, Any const& b) {
    return (a.kind() == b.kind() || hash_value(a) == hash_value(b)) && compare_objects_value(a, b) == 0;
}

/// The same if it can be told without foreign code.
std::optional<bool> safe_same_key(Any const& a, Any const& b) {
    if (a.is(object_kind::string) && b.is(object_kind::string)) [[likely]]
        return a.object<object_value_string>().equals(b.object<object_value_string>());
    constexpr kind_set kNumbers{object_kind::integer, object_kind::float_};
    if (kNumbers.contains(a.kind()) && kNumbers.contains(b.kind())) return is_same_key(a, b);
    if (a.kind() != b.kind()) return std::nullopt;
    return safe_equal(a, b);
}

}  // namespace

size_t object_value_table::length() const noexcept {
    spin_guard const guard(lock());
    return table_.size();
}

bool object_value_table::contains(Any const& key) const {
    hashed_key const wanted(key);
    container_change access(*this);
    return locate(access, wanted) != nullptr;
}

void object_value_table::reserve(size_t count) {
    spin_guard const guard(lock());
    table_.reserve(count);
}

[[gnu::flatten]] entry* object_value_table::locate_own(container_change& access, hashed_key const& key) const {
    bool undecided = false;
    entry* const found = table_.find(key.hash, [&](entry const& candidate) {
        std::optional<bool> const same = safe_same_key(candidate.key, *key.key);
        undecided = undecided || !same;
        return same.value_or(false);
    });
    return found || !undecided ? found : locate_with_foreign_code(access, key);
}

/// A rare case, kept out of `locate_own`, which inlines all else that it calls.
[[gnu::noinline]] entry* object_value_table::locate_with_foreign_code(container_change& access,
                                                                      hashed_key const& key) const {
    // Compared keys are remembered weakly: their addresses stay theirs, and nothing is released under the lock.
    std::vector<weak_hold> different;
    auto const is_known_to_differ = [&](Any const& candidate) {
        return std::ranges::binary_search(different, static_cast<void const*>(candidate.get()), {},
                                          &weak_hold::address);
    };

    for (int round = 0; round < kMaxLookupRounds; ++round) {
        value_vector candidates;
        table_.unshare();
        table_.find(key.hash, [&](entry const& candidate) {
            if (!is_known_to_differ(candidate.key)) candidates.push_back(candidate.key);
            return false;
        });
        if (candidates.empty()) return nullptr;
        uint64_t const version = version_;

        access.unlock();
        Any const* const match =
            std::ranges::find_if(candidates, [&](Any const& candidate) { return is_same_key(candidate, *key.key); });
        weak_hold const same(match != candidates.end() ? match->get() : nullptr);
        for (Any const* compared = candidates.begin(); compared != match; ++compared)
            different.emplace_back(compared->get());
        std::ranges::sort(different, {}, &weak_hold::address);
        candidates.clear();
        access.relock();

        if (!same.address() && version == version_) return nullptr;
        if (entry* const found = locate_object(same.address(), key.hash)) return found;
    }
    access.unlock();
    throw error_recursion();
}

Any const* object_value_table::locate_value(hashed_key const& key) const {
    auto const is_match = [&](entry const& candidate) {
        return safe_same_key(candidate.key, *key.key).value_or(false);
    };
    if (table_.shares_keys()) return table_.find_shared(key.hash, is_match);
    entry const* const found = table_.find(key.hash, is_match);
    return found ? &found->value : nullptr;
}

entry* object_value_table::locate_object(void const* key, uint64_t hash) const {
    table_.unshare();
    return table_.find(hash, [&](entry const& candidate) { return candidate.key.get() == key; });
}

entry object_value_table::remove_entry(Any const& key, MessageId message) {
    hashed_key const wanted(key);
    entry removed{};
    container_change change(*this);
    if (entry* const found = locate(change, wanted)) {
        removed = table_.remove(*found);
        change.announce(message, key);
    }
    return removed;
}

bool object_value_table::clear_entries(MessageId message) {
    value_table removed;
    container_change change(*this);
    if (table_.size() == 0) return true;
    if (is_frozen()) return false;
    std::swap(removed, table_);
    change.announce(message);
    return true;
}

void object_value_table::swap_entries(object_value_table& other) {
    swap_with(other, [&] {
        std::swap(table_, other.table_);
        version_ += kAllPlaces;
        other.version_ += kAllPlaces;
    });
}

value_table object_value_table::replace_unsafe(value_table entries) noexcept {
    spin_guard const guard(lock());
    std::swap(table_, entries);
    version_ += kAllPlaces;
    return entries;
}

bool object_value_table::has_special_keys() const noexcept {
    spin_guard const guard(lock());
    return table_.has_special_keys();
}

value_vector object_value_table::special_keys_since(uint64_t& version) const {
    value_vector keys;
    spin_guard const guard(lock());
    std::span<entry const> const places = table_.places();
    // New keys are at the end, and each has raised `version_` by one.
    for (entry const& place : places.last(std::min<uint64_t>(version_ - version, places.size())))
        if (place.key && value_table::is_special(place.key)) keys.push_back(place.key);
    version = version_;
    return keys;
}

value_table object_value_table::copy_items() const {
    spin_guard const guard(lock());
    return table_;
}

value_vector object_value_table::column(Any entry::* member, size_t limit) const {
    value_vector values;
    spin_guard const guard(lock());
    values.reserve(std::min(limit, table_.size()));
    for (entry const& place : table_.places()) {
        if (values.size() == limit) break;
        if (place.key) values.push_back(place.*member);
    }
    return values;
}

void object_value_table::announce_each(MessageId message, value_vector const& keys) const {
    if (!has_listeners()) return;
    watchers_notifier const watchers = watchers_notifier::of(*this);
    for (Any const& key : keys) watchers.notify_unsafe(message, key);
}

}  // namespace quor::internal
