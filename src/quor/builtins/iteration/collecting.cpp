// Reading an iterable into a new list: as it is, filtered, reversed or sorted.

#include <algorithm>
#include <iterator>
#include <vector>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/callable/closure.h"
#include "quor/core/class/Class.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_hash_set.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/error/Error.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/type/Type.h"

namespace quor {

using namespace internal;

namespace {

using list_result = Result<List_Generic>;

/// One of the two orders in which items are collected.
struct direction {
    meta_method<List_Generic> const& member;
    bool is_reversed;
};
constexpr direction kForward{I_Iterable_Generic::$collect, false};
constexpr direction kReversed{I_Iterable_Generic::$collectReversed, true};

List_Generic list_of(value_vector items, Type const& element) {
    return as_handle<List_Generic>(object_value_list::create(std::move(items), element));
}

template <class Char>
value_vector units_of(std::basic_string_view<Char> text) {
    value_vector units;
    units.reserve(text.size());
    for (std::make_unsigned_t<Char> const unit : text) units.emplace_back(int64_t{unit});
    return units;
}

/// Throws the Error that the box reports.
value_vector items_of(object_value_boxed_base const& box) {
    value_vector items;
    if (box.is_sequence()) {
        auto const count = static_cast<int64_t>(box.size().value_or(0));
        for (int64_t i = 0; i < count; ++i) items.push_back(box.at(i, nullptr).unwrap());
    } else {
        for (iterator_iterable item(Any::getType(), box.iter()); item != iterator_iterable(); ++item)
            items.push_back(*item);
    }
    return items;
}

list_result collect_instance(I_Iterable_Generic const& self, Type const& element, direction order) {
    list_result const collected = order.member(self).evaluate();
    if (collected.isError()) return collected;
    List_Generic const list = collected.unwrap();
    if (list.elementsType() == element) return list;

    value_vector items;
    item_cursor source = list.cursor(Any::getType());
    while (source.next()) {
        if (!element.matches(source.item())) {
            return Error("[I_Iterable<{}>::collect] Unable to convert from '{}' to '{}'."_string.arg(
                self.elementsType().name(), class_of(source.item()).name(), element.name()));
        }
        items.push_back(source.item());
    }
    if (source.failure()) return as_handle<list_result>(source.failure());
    return list_of(std::move(items), element);
}

list_result collect_in(direction order, I_Iterable_Generic const& self, Type const& element) noexcept {
    auto const in_order = [&](value_vector items) {
        if (order.is_reversed) std::ranges::reverse(items);
        return list_of(std::move(items), element);
    };
    return catching([&]() -> list_result {
        switch (self.kind()) {
            case object_kind::byte_array: return in_order(units_of(borrowed<ByteArray>(self.get())->view()));
            case object_kind::string: return in_order(units_of(borrowed<String>(self.get())->view()));
            case object_kind::list:
            case object_kind::tuple: return in_order(self.object<object_value_sequence>().copy_items_unsafe());
            case object_kind::hash_map: return list_of(self.object<object_value_hash_map>().toList(), element);
            case object_kind::hash_set: return list_of(self.object<object_value_hash_set>().to_list(), element);
            case object_kind::boxed: return in_order(items_of(self.object<object_value_boxed_base>()));
            case object_kind::instance: return collect_instance(self, element, order);
            default:
                return Error(
                    "[I_Iterable_Generic::{}] Invalid object: {}."_string.arg(order.member.name(), quoted(self)));
        }
    });
}

/// A merge sort, which keeps every item and stays inside the vector whatever `precedes` answers.
template <class Items, class Precedes>
void merge_sort(Items& items, Precedes const& precedes) {
    size_t const count = items.size();
    Items merged;
    merged.resize(count);
    for (size_t run = 1; run < count; run *= 2) {
        auto const at = [&](size_t index) { return std::make_move_iterator(items.begin() + std::min(index, count)); };
        for (size_t first = 0; first < count; first += 2 * run)
            std::merge(at(first), at(first + run), at(first + run), at(first + 2 * run), &merged[first], precedes);
        items.swap(merged);
    }
}

template <class Sort>
list_result collect_sorted(I_Iterable_Generic const& self, Type const& element, Sort const& sort) noexcept {
    return catching([&]() -> list_result {
        list_result const collected = self.collectImpl(element);
        if (collected.isError()) return collected;
        auto const list = raw_list_value(collected);
        if (!list) return Error("[I_Iterable::collectSorted] Unable to collect items."_string);

        value_vector items = list->copy_and_load_items();
        sort(items);
        return list_of(std::move(items), element);
    });
}

/// The sign of a comparator's answer. An instance, such as a Decimal, counts as the number that it converts to.
bool is_negative(Any const& answer) {
    if (auto const* integer = answer.object_if<object_value_integer_base>()) return integer->to_double() < 0;
    if (auto const* real = answer.object_if<object_value_float>()) return real->value() < 0;
    if (answer.is(object_kind::instance))
        if (auto const number = unless_out_of_memory(convert_to<Float>(answer)); !number.isError())
            return number.unwrap().value() < 0;
    // Many comparators in JavaScript end without an answer where the items are equal.
    if (is_undefined(answer)) return false;
    throw BadArgument(
        "[I_Iterable::collectSorted] The comparator gave no number: {}."_string.arg(short_display(answer)));
}

/// Reads the property of each item once.
void sort_by_property(value_vector& items, meta_property_untyped property) {
    struct keyed_item {
        Any item, key;
    };
    std::vector<keyed_item> keyed;
    keyed.reserve(items.size());
    for (Any const& item : items)
        keyed.push_back({item, as_handle<Result<Any>>(item.propertyValue(property)).unwrap()});
    merge_sort(keyed, [](keyed_item const& a, keyed_item const& b) { return compare_objects_value(a.key, b.key) < 0; });
    std::ranges::transform(keyed, items.begin(), [](keyed_item& entry) { return std::move(entry.item); });
}

}  // namespace

list_result I_Iterable_Generic::collect() const { return collectImpl(elementsType()); }

list_result I_Iterable_Generic::collectReversed() const { return collectReversedImpl(elementsType()); }

list_result I_Iterable_Generic::collectSorted() const { return collectSortedImpl(elementsType()); }

list_result I_Iterable_Generic::collectSorted(I_Callable<Integer> const& comparator) const {
    return collectSortedImpl(elementsType(), comparator);
}

list_result I_Iterable_Generic::collectSorted(meta_property_untyped property) const {
    return collectSortedImpl(elementsType(), property);
}

list_result I_Iterable_Generic::collectOnly(Type const& element) const {
    list_result const collected = collectImpl(element);
    if (collected.isError() || is(object_kind::instance)) return collected;

    value_vector matching;
    for (Any& item : collected.object<object_value_list>().take_and_load_items_unsafe())
        if (element.matches(item)) matching.push_back(std::move(item));
    return list_of(std::move(matching), element);
}

list_result I_Iterable_Generic::collectImpl(Type const& element) const { return collect_in(kForward, *this, element); }

list_result I_Iterable_Generic::collectReversedImpl(Type const& element) const {
    return collect_in(kReversed, *this, element);
}

list_result I_Iterable_Generic::collectSortedImpl(Type const& element) const {
    return collect_sorted(*this, element, [](value_vector& items) {
        merge_sort(items, [](Any const& a, Any const& b) { return compare_objects_value(a, b) < 0; });
    });
}

list_result I_Iterable_Generic::collectSortedImpl(Type const& element, I_Callable<Integer> const& comparator) const {
    return collect_sorted(*this, element, [&](value_vector& items) {
        merge_sort(items, [&](Any const& a, Any const& b) {
            return is_negative(comparator.call(borrowed_arguments(a, b)).unwrap());
        });
    });
}

list_result I_Iterable_Generic::collectSortedImpl(Type const& element, meta_property_untyped property) const {
    return collect_sorted(*this, element, [&](value_vector& items) { sort_by_property(items, property); });
}

}  // namespace quor
