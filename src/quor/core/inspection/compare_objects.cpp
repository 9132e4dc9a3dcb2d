#include "quor/core/inspection/compare_objects.h"

#include <compare>
#include <limits>

#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/members/member_search.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_hash_set.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/text/object_value_string.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using namespace internal;

int to_number(std::partial_ordering order) {
    if (order == std::partial_ordering::unordered) return kUnordered;
    return order < 0 ? -1 : order > 0;
}

int inverted(int order) { return -1 <= order && order <= 1 ? -order : kUnordered; }

/// What the `__compare__` method of `self` answers, if it has one and gives an `Ordering`.
std::optional<int> ask_instance(Any const& self, Any const& other) {
    I_Callable_Generic const* method = magic_method(self, Any::$__compare__);
    if (!method) return std::nullopt;
    auto const order = as_handle<Integer>(Ordering::cast(unless_out_of_memory((*method)(self, other))));
    return order.get() ? std::optional(static_cast<int>(order.value())) : std::nullopt;
}

/// Counts the pairs of instances without an order of their own, within this thread's outermost comparison. Methods that
/// compare further instances and then give no `Ordering` would take twice as long with every level, so after many such
/// pairs only the left one of each is asked.
class undecided_pairs {
public:
    undecided_pairs() noexcept {
        if (depth_++ == 0) count_ = 0;
    }
    undecided_pairs(undecided_pairs const&) = delete;
    ~undecided_pairs() { --depth_; }

    void add() noexcept { ++count_; }
    bool are_many() const noexcept { return count_ >= kMany; }

private:
    static constexpr size_t kMany = 256;
    static inline constinit thread_local size_t depth_ = 0, count_ = 0;
};

int compare_with_instance(Any const& a, Any const& b) {
    undecided_pairs undecided;
    if (auto const order = ask_instance(a, b)) return *order;
    if (!undecided.are_many())
        if (auto const order = ask_instance(b, a)) return inverted(*order);
    undecided.add();
    return compare_identities(a, b);
}

int compare_types(Type const& a, Type const& b) { return a.get() == b.get() ? 0 : compare_objects_value(a, b); }

int compare_items(object_value_sequence const& a, object_value_sequence const& b) {
    value_vector const left = a.copy_and_load_items();
    value_vector const right = b.copy_and_load_items();
    int order = to_number(left.size() <=> right.size());
    for (size_t i = 0; order == 0 && i < left.size(); ++i) order = compare_objects_value(left[i], right[i]);
    return order;
}

int compare_lists(object_value_list const& a, object_value_list const& b) {
    int const by_type = compare_types(a.elements_type(), b.elements_type());
    return by_type != 0 ? by_type : compare_items(a, b);
}

/// Maps of one size that are not equal have no order: the answer is nothing.
std::optional<int> compare_maps(object_value_hash_map const& a, object_value_hash_map const& b) {
    if (int const order = compare_types(a.keys_type(), b.keys_type())) return order;
    if (int const order = compare_types(a.values_type(), b.values_type())) return order;
    if (int const order = to_number(a.length() <=> b.length())) return order;
    for (auto const& [key, value] : a.copy_and_load_pairs())
        if (!b.contains(key) || compare_objects_value(value, b.get(key)) != 0) return std::nullopt;
    return 0;
}

std::optional<int> compare_sets(object_value_hash_set const& a, object_value_hash_set const& b) {
    if (int const order = compare_types(a.elements_type(), b.elements_type())) return order;
    if (int const order = to_number(a.length() <=> b.length())) return order;
    for (Any const& item : a.to_list())
        if (!b.contains(item)) return std::nullopt;
    return 0;
}

/// Values that hold other values, or whose class has a say. A pair that is being compared further up, or lies too
/// deep, is ordered by identity.
int compare_nested(Any const& a, Any const& b) {
    // Counted apart, so that an instance and the container that it keeps its items in are one level, not two.
    bool const has_instance = a.is(object_kind::instance) || b.is(object_kind::instance);
    recursion_guard const guard(has_instance ? recursive_operation::comparison_hook : recursive_operation::comparison,
                                a.get(), b.get());
    if (guard.refused()) return compare_identities(a, b);
    if (has_instance) return compare_with_instance(a, b);

    std::optional<int> order;
    if (a.is(object_kind::callable)) {
        if (a.object<object_value_callable>().is_same(b.object<object_value_callable>())) order = 0;
    } else if (a.is(object_kind::list)) {
        order = compare_lists(a.object<object_value_list>(), b.object<object_value_list>());
    } else if (a.is(object_kind::tuple)) {
        order = compare_items(a.object<object_value_tuple>(), b.object<object_value_tuple>());
    } else if (a.is(object_kind::hash_map)) {
        order = compare_maps(a.object<object_value_hash_map>(), b.object<object_value_hash_map>());
    } else {
        order = compare_sets(a.object<object_value_hash_set>(), b.object<object_value_hash_set>());
    }
    return order.value_or(compare_identities(a, b));
}

/// For an integer against a float. A `double` would lose the last of its 64 bits.
long double to_exact(Any const& number) {
    static_assert(std::numeric_limits<long double>::digits >= 64);
    auto const* integer = number.object_if<object_value_integer_base>();
    if (!integer) return number.object<object_value_float>().value();
    return integer->exceeds_int64() ? static_cast<long double>(integer->to_uint64()) : integer->to_int64();
}

int compare_same_kind(Any const& a, Any const& b) {
    switch (a.kind()) {
        case object_kind::none: return 0;
        case object_kind::boolean: return a.isTrue() ? 1 : -1;
        case object_kind::float_:
            return to_number(a.object<object_value_float>().value() <=> b.object<object_value_float>().value());
        case object_kind::integer:
            return to_number(a.object<object_value_integer_base>().compare(b.object<object_value_integer_base>()));
        case object_kind::byte_array:
            return to_number(a.object<object_value_byte_array>().compare(b.object<object_value_byte_array>()) <=> 0);
        case object_kind::string: return a.object<object_value_string>().compare(b.object<object_value_string>());
        case object_kind::boxed:
            return a.object<object_value_boxed_base>().compare(&b.object<object_value_boxed_base>());
        case object_kind::callable:
        case object_kind::hash_map:
        case object_kind::hash_set:
        case object_kind::instance:
        case object_kind::list:
        case object_kind::tuple: return compare_nested(a, b);
        case object_kind::class_:
        case object_kind::computed:
        case object_kind::external:
        case object_kind::weak_ref:
        case object_kind::undefined: break;
    }
    return compare_identities(a, b);
}

void define_functions(module_builder& m) {
    m.function<&compare_objects>("compare_objects", "obj, other").doc("Compares two objects.");
}

module_registration const registration("quor", define_functions);

}  // namespace

int compare_objects_value(Any const& a, Any const& b) {
    constexpr kind_set kMayDifferFromItself{object_kind::float_, object_kind::instance, object_kind::boxed};
    constexpr kind_set kNumbers{object_kind::integer, object_kind::float_};

    if (a.get() == b.get() && !kMayDifferFromItself.contains(a.kind())) return 0;
    if (is_wrapped(a) || is_wrapped(b)) {
        Any const left = unwrap(a);
        return compare_objects_value(left, unwrap(b));
    }
    if (a.kind() == b.kind()) return compare_same_kind(a, b);
    if (a.is(object_kind::instance) || b.is(object_kind::instance)) return compare_nested(a, b);
    if (kNumbers.contains(a.kind()) && kNumbers.contains(b.kind())) return to_number(to_exact(a) <=> to_exact(b));
    return to_number(a.kind() <=> b.kind());
}

Ordering compare_objects(Any const& a, Any const& b) { return Ordering(Ordering::Value(compare_objects_value(a, b))); }

int compare_identities(Any const& a, Any const& b) noexcept {
    auto const address = [](Any const& value) { return value ? value.get() : g_value_none; };
    return to_number(std::compare_three_way()(address(a), address(b)));
}

int64_t compare_fields(Any const& a, Any const& b) {
    auto const* left = a.object_if<object_value_instance>();
    auto const* right = b.object_if<object_value_instance>();
    if (!left || !right || &left->class_value() != &right->class_value()) return object_id(a) - object_id(b);

    int order = 0;
    for (uint32_t slot = 0; order == 0 && slot < left->slot_count(); ++slot)
        order = compare_objects_value(left->stored_field(slot), right->stored_field(slot));
    return order;
}

int internal::compare_fields_in_turn(Any const& a, Any const& b, std::initializer_list<fixed_field_key const*> fields) {
    for (fixed_field_key const* field : fields)
        if (int const order = compare_objects_value(field->raw(a), field->raw(b))) return order;
    return 0;
}

}  // namespace quor
