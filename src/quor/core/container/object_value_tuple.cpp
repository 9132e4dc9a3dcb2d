#include "quor/core/container/object_value_tuple.h"

#include <iterator>
#include <memory>
#include <vector>

#include "quor/core/class/Class.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/support/immortal.h"
#include "quor/core/type/Type.h"
#include "quor/core/type/kinds/Untyped.h"

namespace quor::internal {
namespace {

constinit immortal<object_value_tuple> g_empty{lifetime::static_};

}  // namespace

constinit object_value* const g_value_tuple_empty = &g_empty.value;

object_value_tuple::pointer object_value_tuple::create(value_vector items, content_type element_type) {
    return make_object_with_tail<object_value_tuple, Any>(items.size(), items, std::move(element_type), false);
}

object_value_tuple::pointer object_value_tuple::create_ellipsis(value_vector items, content_type element_type) {
    return make_object_with_tail<object_value_tuple, Any>(items.size(), items, std::move(element_type), true);
}

object_value_tuple::object_value_tuple(std::span<Any> items, content_type&& element_type, bool is_ellipsis) noexcept
    : object_value_sequence(kKind),
      is_ellipsis_(is_ellipsis),
      count_(items.size()),
      element_type_(std::move(element_type)) {
    std::uninitialized_move(items.begin(), items.end(), tail_of<Any>(this));
}

object_value_tuple::~object_value_tuple() { std::destroy_n(tail_of<Any>(this), count_); }

Type object_value_tuple::elements_type() const {
    if (element_type_) return element_type_.get();
    if (count_ == 0) return Untyped::getType();
    if (spin_guard const guard(lock()); derived_type_) return as_handle<Type>(derived_type_);

    std::vector<Any> classes;
    for (Any const& item : copy_items_unsafe()) classes.push_back(class_of(item));
    Type const type = type_union_of_unsafe(classes);

    spin_guard const guard(lock());
    if (!derived_type_) derived_type_ = type;
    return as_handle<Type>(derived_type_);
}

Any object_value_tuple::deepcopy() const {
    value_vector items = copy_and_load_items();
    if (Any error = deep_clone_items(*this, items, "Unable to copy the child element: {}.")) return error;
    return create(std::move(items));
}

Any object_value_tuple::swap(object_value_tuple& other) {
    if (count_ != other.count_) return Error("Items counts mismatch.");
    swap_with(other, [&] { std::ranges::swap_ranges(items_unsafe(), other.items_unsafe()); });
    return {};
}

value_vector object_value_tuple::take_items_unsafe() {
    value_vector items;
    items.reserve(count_);
    spin_guard const guard(lock());
    std::ranges::move(items_unsafe(), std::back_inserter(items));
    return items;
}

}  // namespace quor::internal
