// Unions, intersections and differences, in their canonical form.

#include <algorithm>
#include <unordered_set>

#include "quor/builtins/iteration/collect_vector.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/kinds/TypeVariable.h"
#include "quor/core/type/type_makers.h"
#include "quor/core/type/type_part.h"

namespace quor {

using namespace internal;

namespace {

using part_list = std::vector<Any>;

/// The part that the value is, stands for, or has among its prototypes; else an empty handle.
Any as_part(Any const& value) {
    Any part = unwrap(value);
    if (kind_of_part(part) != part_kind::other) return part;
    if (Any inherited = TypeValue::cast(part)) return inherited;
    return TypeVariable::cast(part);
}

bool is_equal(Any const& a, Any const& b) { return a.get() == b.get() || compare_objects_value(a, b) == 0; }

/// Unlike `std::sort`, this stays within bounds whatever a script's comparison answers.
template <class T, class Less>
void insert_sorted(std::vector<T>& items, Any const& part, Less less) {
    T item = as_handle<T>(part);
    items.insert(std::upper_bound(items.begin(), items.end(), item, less), std::move(item));
}

bool class_precedes(Class_Generic const& a, Class_Generic const& b) {
    bool const is_lazy = is_made_from(class_object(a), Computed_Generic::definition);
    if (is_lazy != is_made_from(class_object(b), Computed_Generic::definition)) return is_lazy;
    return class_object(a).name() < class_object(b).name();
}

/// Distinct parts, by kind and in order.
struct sorted_parts_t {
    explicit sorted_parts_t(part_list const& parts) {
        std::unordered_set<object_value const*> seen;
        for (Any const& part : parts)
            if (seen.insert(part.get()).second) add(part);
    }

    void add(Any const& part) {
        auto const holds = [&](auto const& group) {
            return std::ranges::any_of(group, [&](Any const& other) { return is_equal(other, part); });
        };
        switch (kind_of_part(part)) {
            case part_kind::class_: return insert_sorted(classes, part, class_precedes);
            case part_kind::predicate:
                return insert_sorted(predicates, part, [](auto& a, auto& b) { return compare_identities(a, b) < 0; });
            case part_kind::value:
                if (holds(values)) return;
                return insert_sorted(
                    values, part, [](auto& a, auto& b) { return compare_objects_value(a.value(), b.value()) == -1; });
            case part_kind::type:
                if (holds(types)) return;
                return insert_sorted(types, part, [](auto& a, auto& b) { return a < b; });
            case part_kind::variable:
                return insert_sorted(variables, part, [](auto& a, auto& b) { return a.name() < b.name(); });
            case part_kind::other: return;
        }
    }

    /// Removes each class that `is_redundant` beside some other.
    void drop_classes(bool (*is_redundant)(object_value_class const& cls, object_value_class const& other)) {
        std::erase_if(classes, [&, all = classes](Class_Generic const& cls) {
            return std::ranges::any_of(
                all, [&](auto& other) { return is_redundant(class_object(cls), class_object(other)); });
        });
    }

    part_list in_order() const {
        part_list parts;
        auto const append = [&](auto const&... groups) {
            (parts.insert(parts.end(), groups.begin(), groups.end()), ...);
        };
        append(classes, predicates, values, types, variables);
        return parts;
    }

    /// Whether some part gives `answer` for the value. Type variables give none.
    bool any_answers(bool answer, Any const& value) const {
        using std::ranges::any_of;
        return any_of(classes, [&](auto& cls) { return is_matching_class(value, cls) == answer; }) ||
               any_of(predicates, [&](auto& test) { return is_true_for(test, value) == answer; }) ||
               any_of(types, [&](auto& type) { return type.matches(value) == answer; }) ||
               any_of(values, [&](auto& only) { return (compare_objects_value(value, only.value()) == 0) == answer; });
    }

    std::vector<Class_Generic> classes;
    std::vector<I_Callable_Generic> predicates;
    std::vector<TypeValue> values;
    std::vector<Type> types;
    std::vector<TypeVariable> variables;
};

Type make_composite(sorted_parts_t sorted, type_flags_t flag) {
    part_list parts = sorted.in_order();
    if (parts.empty()) return type_void();
    if (parts.size() == 1) return type_single_unsafe(parts.front());

    auto test = [sorted = std::move(sorted), is_union = flag == type_flags_t::Union](Any const& value) {
        return is_union ? sorted.any_answers(true, value) : !sorted.any_answers(false, value);
    };
    return make_type({.predicate = closure(std::move(test)), .parts = std::move(parts), .flags = flag});
}

part_list parts_of(Type const& type) {
    value_vector const parts = type_parts_unsafe(type);
    return {parts.begin(), parts.end()};
}

void append_parts(part_list& parts, Type const& type) {
    for (Any& part : type_parts_unsafe(type)) parts.push_back(std::move(part));
}

/// Removes the first part that equals `unwanted`, and tells whether there was one.
bool remove_part(part_list& parts, Any const& unwanted) {
    auto const found = std::ranges::find_if(parts, [&](Any const& part) { return is_equal(part, unwanted); });
    if (found == parts.end()) return false;
    parts.erase(found);
    return true;
}

}  // namespace

Type internal::type_single_unsafe(Any const& value) {
    Any const part = as_part(value);
    switch (kind_of_part(part)) {
        case part_kind::class_: return Type(as_handle<Class_Generic>(part));
        case part_kind::predicate: return Type(as_handle<I_Callable<Boolean>>(part));
        case part_kind::value: return Type(as_handle<TypeValue>(part));
        case part_kind::type: return as_handle<Type>(part);
        case part_kind::variable: return Type(as_handle<TypeVariable>(part));
        case part_kind::other: break;
    }
    return type_void();
}

Type internal::type_single(TypePart const& part) {
    if (Type type = Type::cast(part)) return type;
    if (!as_part(part)) throw_bad_option_access(I_Callable<Boolean>::getType());
    return type_single_unsafe(part);
}

Type internal::type_union_of_unsafe(part_list const& parts) {
    if (parts.size() == 1) return type_single_unsafe(parts.front());

    part_list flat;
    for (Any const& value : parts) {
        Any const part = as_part(value);
        auto const type = as_handle<Type>(kind_of_part(part) == part_kind::type ? part : Any());
        if (type.isUnconstrained()) return type;
        if (type && !type.isIntersection() && !type.isDifference()) {
            append_parts(flat, type);
        } else {
            flat.push_back(part);
        }
    }

    sorted_parts_t sorted(flat);
    sorted.drop_classes([](auto& cls, auto& other) { return cls.is_ancestor(&other); });
    return make_composite(std::move(sorted), type_flags_t::Union);
}

Type internal::type_intersection_unsafe(part_list const& parts) {
    if (parts.size() == 1) return type_single_unsafe(parts.front());

    part_list flat;
    for (Any const& value : parts) {
        Any const part = as_part(value);
        auto const type = as_handle<Type>(kind_of_part(part) == part_kind::type ? part : Any());
        if (type.isIntersection() || (type.isUnion() && only_part(type))) {
            append_parts(flat, type);
        } else {
            flat.push_back(part);
        }
    }

    sorted_parts_t sorted(flat);
    if (std::cmp_less(std::ranges::count_if(sorted.types, &Type::isUnconstrained), sorted.in_order().size()))
        std::erase_if(sorted.types, [](Type const& type) { return type.isUnconstrained(); });
    sorted.drop_classes([](auto& cls, auto& other) { return other.is_ancestor(&cls); });
    if (!sorted.values.empty() && sorted.in_order().size() > 1) return type_void();
    return make_composite(std::move(sorted), type_flags_t::Intersection);
}

Type Type::unionOf(I_Iterable<TypePart> const& parts) {
    return type_union_of_unsafe(collect_vector<TypePart, Any>(parts));
}

Type Type::intersection(I_Iterable<TypePart> const& parts) {
    return type_intersection_unsafe(collect_vector<TypePart, Any>(parts));
}

Type Type::difference(Type const& other) const {
    if (isUnion()) {
        part_list rest = parts_of(*this);
        if (remove_part(rest, other)) return type_union_of_unsafe(rest);

        value_vector const unwanted = type_parts_unsafe(other);
        if ((unwanted.size() == 1 || other.isUnion()) &&
            std::ranges::all_of(unwanted, [&](Any const& part) { return remove_part(rest, part); }))
            return type_union_of_unsafe(rest);
    }
    auto const test = [kept = *this, other](Any const& value) { return kept.matches(value) && !other.matches(value); };
    return make_type({.predicate = closure(test), .parts = {*this, other}, .flags = type_flags_t::Difference});
}

Type Type::without(Type const& part) const {
    recursion_guard const guard(recursive_operation::reflection, get(), part.get());
    if (guard.refused()) throw error_recursion();

    part_list kept = parts_of(*this);
    value_vector const unwanted = type_parts_unsafe(part);
    if (isDifference()) {
        if (kept.size() != 2) return *this;
        return type_single_unsafe(kept[0]).without(part).difference(type_single_unsafe(kept[1]));
    }
    if (part.isDifference()) return unwanted.size() == 2 ? without(type_single_unsafe(unwanted[0])) : *this;

    bool const by_parts =
        unwanted.size() == 1 || (isUnion() && part.isUnion()) || (isIntersection() && part.isIntersection());
    size_t const removed = std::erase_if(kept, [&](Any const& own) {
        return is_equal(own, part) ||
               (by_parts && std::ranges::any_of(unwanted, [&](Any const& other) { return is_equal(own, other); }));
    });
    if (removed == 0) return *this;
    return isUnion() ? type_union_of_unsafe(kept) : type_intersection_unsafe(kept);
}

Type unwrapped_type(Type const& type) {
    if (!type.isUnion()) return type;

    part_list plain;
    for (Any const& part : type_parts_unsafe(type)) {
        auto const* cls = part.object_if<object_value_class>();
        if (cls && (is_absence_class(*cls) || cls->has(builtin_class::Error))) continue;
        Any const computed = cls ? Any(type_argument_of(*cls, Computed_Generic::definition)) : Any();
        plain.push_back(computed ? computed : part);
    }
    return type_union_of_unsafe(plain);
}

bool internal::is_absence_class(object_value_class const& cls) noexcept {
    return cls.origin() == &None::definition || cls.origin() == &Undefined::definition;
}

}  // namespace quor
