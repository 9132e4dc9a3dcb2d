#include "quor/core/container/key_hash.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/support/hash_mixing.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/support/seeded_hash.h"
#include "quor/core/type/kinds/TypeVariable.h"
#include "quor/core/type/type_part.h"

namespace quor {

using namespace internal;

namespace {

unsigned kind_flags(Type const& type) noexcept {
    return type.flags() & ~static_cast<unsigned>(type_flags_t::ExplicitName);
}

int compare_parts(Any const& a, Any const& b) {
    if (a.get() == b.get()) return 0;
    part_kind const kind = kind_of_part(a);
    if (kind != kind_of_part(b)) return kind < kind_of_part(b) ? -1 : 1;
    if (kind == part_kind::value) return compare_objects_value(value_of_part(a), value_of_part(b));
    if (kind == part_kind::variable)
        return compare_objects_value(as_handle<TypeVariable>(a).name(), as_handle<TypeVariable>(b).name());
    if (kind == part_kind::type) {
        recursion_guard const guard(recursive_operation::comparison, a.get(), b.get());
        if (!guard.refused()) return compare_type(as_handle<Type>(a), b);
    }
    return compare_identities(a, b);
}

/// What a part shares with every part that equals it.
uint64_t hash_of_part(Any const& part) noexcept {
    part_kind const kind = kind_of_part(part);
    bool const by_identity = kind == part_kind::class_ || kind == part_kind::predicate;
    return by_identity ? reinterpret_cast<uintptr_t>(part.get()) : static_cast<uint64_t>(kind);
}

}  // namespace

int internal::compare_type(Type const& type, Any const& other) {
    Type const that = Type::cast(other);
    if (!that) return compare_identities(type, unwrap(other));
    // Not by identity: equal Types made apart must take the same place among the parts of another.
    if (kind_flags(type) != kind_flags(that)) return kind_flags(type) < kind_flags(that) ? -1 : 1;
    if (type.isUnconstrained()) return 0;

    value_vector const left = type_parts_unsafe(type);
    value_vector const right = type_parts_unsafe(that);
    if (left.size() != right.size()) return left.size() < right.size() ? -1 : 1;
    for (size_t i = 0; i < left.size(); ++i)
        if (int const order = compare_parts(left[i], right[i])) return order;
    return 0;
}

size_t internal::hash_of_type(Type const& type) {
    uint64_t hash = 0;
    for (Any const& part : type_parts_unsafe(type)) hash = combine_hashes(hash, hash_of_part(part));
    return hash;
}

uint64_t internal::table_hash_of_type(Any const& type) {
    recursion_guard const guard(recursive_operation::hashing, type.get());
    uint64_t hash = seeded_hash(static_cast<uint64_t>(builtin_class::Type));
    if (guard.refused()) return hash;
    for (Any const& part : type_parts_unsafe(as_handle<Type>(type))) {
        switch (kind_of_part(part)) {
            case part_kind::type: hash = add_to_hash(hash, table_hash_of_type(part)); break;
            case part_kind::value: hash = add_to_hash(hash, key_hash(unwrap(value_of_part(part)))); break;
            default: hash = add_to_hash(hash, hash_of_part(part));
        }
    }
    return hash;
}

bool Type::operator==(Type const& other) const { return get() == other.get() || compare_type(*this, other) == 0; }

bool Type::operator<(Type const& other) const { return get() != other.get() && compare_type(*this, other) == -1; }

}  // namespace quor
