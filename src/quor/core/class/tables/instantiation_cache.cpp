#include "quor/core/class/tables/instantiation_cache.h"

#include <algorithm>
#include <bit>

#include "quor/core/class/object_value_class.h"
#include "quor/core/support/hash_mixing.h"

namespace quor::internal {
namespace {

size_t hash_arguments(std::span<Type const> arguments) {
    uint64_t hash = 0;
    for (Type const& type : arguments) hash = combine_hashes(hash, hash_of_type(type));
    return hash >> 32;
}

/// This thread's latest find: looking up a member of a collection asks for the collection's class several times.
struct found_instantiation {
    instantiation_cache const* cache = nullptr;
    object_value_class* instantiation = nullptr;
};
constinit thread_local found_instantiation latest;

/// Whether the instantiation was made with these very objects, and not just with equal Types.
bool has_identical_parameters(object_value_class const& instantiation, std::span<Type const> arguments) {
    return std::ranges::equal(instantiation.type_arguments(), arguments, {}, &Type::get, &Type::get);
}

}  // namespace

bool has_same_parameters(object_value_class const& instantiation, std::span<Type const> arguments) {
    return std::ranges::equal(instantiation.type_arguments(), arguments,
                              [](Type const& a, Type const& b) { return a.get() == b.get() || a == b; });
}

object_value_class* instantiation_cache::find(std::span<Type const> arguments) const {
    table const* cells = current_.load(std::memory_order_acquire);
    if (!cells) return nullptr;
    if (latest.cache == this && has_identical_parameters(*latest.instantiation, arguments)) return latest.instantiation;
    size_t const hash = hash_arguments(arguments);
    for (size_t position = hash;; ++position) {
        cell const& candidate = (*cells)[position & (cells->size() - 1)];
        object_value_class* const cls = candidate.instantiation.load(std::memory_order_acquire);
        if (!cls) return nullptr;
        if (candidate.hash != hash || !has_same_parameters(*cls, arguments)) continue;
        latest = {this, cls};
        return cls;
    }
}

void instantiation_cache::insert(object_value_class& instantiation) {
    size_t const hash = hash_arguments(instantiation.type_arguments());
    if (tables_.empty() || 2 * (all_.size() + 1) > tables_.front().size()) grow();
    all_.push_back(&instantiation);
    place(tables_.front(), hash, &instantiation);
}

void instantiation_cache::grow() {
    table larger(std::bit_ceil(4 * (all_.size() + 2)));
    if (!tables_.empty()) {
        for (cell const& old : tables_.front())
            if (old.instantiation) place(larger, old.hash, old.instantiation);
    }
    current_.store(&tables_.emplace_front(std::move(larger)), std::memory_order_release);
}

void instantiation_cache::place(table& cells, size_t hash, object_value_class* instantiation) noexcept {
    size_t const mask = cells.size() - 1;
    size_t position = hash & mask;
    while (cells[position].instantiation) position = (position + 1) & mask;
    cells[position].hash = hash;
    cells[position].instantiation.store(instantiation, std::memory_order_release);
}

}  // namespace quor::internal
