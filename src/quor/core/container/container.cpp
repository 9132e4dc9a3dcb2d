#include "quor/core/container/container.h"

#include <algorithm>
#include <functional>

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/display.h"
#include "quor/core/object/dynamic_members.h"
#include "quor/core/object/object_value_external.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/support/recursion_guard.h"

namespace quor::internal {
namespace {

template <class Items, class Address>
void drop_repeated(Items& items, Address address) {
    std::ranges::sort(items, {}, address);
    auto const repeated = std::ranges::unique(items, {}, address);
    items.erase(repeated.begin(), repeated.end());
}

}  // namespace

void object_value_container::add_owner(object_value_instance& instance) noexcept try {
    weak_hold latest(&instance);
    spin_guard const guard(lock());
    if (owner_.address() == latest.address()) return;
    std::swap(owner_, latest);
    set_flag(kHasOwner, true);
    if (latest.is_expired()) return;

    // Tidied only when it is full, so that each owner costs little however many there are.
    auto& earlier = added().earlier_owners;
    if (earlier.size() == earlier.capacity()) {
        std::erase_if(earlier, std::mem_fn(&weak_hold::is_expired));
        drop_repeated(earlier, &weak_hold::address);
        earlier.reserve(2 * earlier.size() + 1);
    }
    earlier.push_back(std::move(latest));
} catch (std::bad_alloc const&) {
    // The instance that owned the items before no longer hears of their changes.
}

void object_value_container::append_owners_unsafe(value_vector& owners) const {
    if (Any owner = owner_.resolve()) owners.push_back(std::move(owner));
    if (!added_if_any()) return;
    for (weak_hold const& earlier : added_if_any()->earlier_owners)
        if (Any owner = earlier.resolve()) owners.push_back(std::move(owner));
    drop_repeated(owners, &Any::get);
}

Any container_change::refuse_index(int64_t index) {
    unlock();
    return error_index_out_of_range(index);
}

value_vector slice_of(argument_span items, int64_t start, int64_t end) {
    size_t const first = clamp_index(start, items.size());
    size_t const last = clamp_index(end, items.size());
    return first < last ? value_vector(items.subspan(first, last - first)) : value_vector();
}

Any loaded(Any item) {
    auto const* external = item.object_if<object_value_external>();
    return external ? external->load() : item;
}

Any deep_clone_items(object_value const& container, std::span<Any> items, char const* refusal) {
    recursion_guard const guard(recursive_operation::deep_copy, &container);
    if (guard.refused()) return error_recursion();

    // Only a map's refusal spells None out: as a format argument it vanishes.
    bool const is_map = container.type() == object_kind::hash_map;
    for (Any& item : items) {
        if (!item) continue;
        item = loaded(std::move(item));
        if (Error error = raw_error(item)) return error;
        I_Cloneable const cloneable = I_Cloneable::cast(item);
        if (!cloneable) return Error(String(refusal).arg(is_map ? short_display(item) : quoted(item)));
        item = cloneable.deepClone().evaluate();
        if (is_error_result(item)) return item;
    }
    return {};
}

}  // namespace quor::internal
