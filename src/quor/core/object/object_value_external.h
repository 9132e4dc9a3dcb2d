#pragma once

#include <cstdint>

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// Stands in a slot of a container or an instance for a value that its owner loads on demand.
class object_value_external final : public object_value {
public:
    static constexpr object_kind kKind = object_kind::external;

    /// The item does not keep `owner` alive. With `weak`, the loaded value is handed out as a weak reference.
    object_value_external(Any const& owner, int64_t key, bool weak) noexcept
        : object_value(kKind), weak_(weak), owner_(owner.get()), key_(key) {}

    /// What the owner's `loadObject` gives for the key: the value, or an Error.
    Any load() const;

    /// What the owner's `loadedObject` gives: the value if it is at hand, without loading it.
    Any loaded() const;

    bool same_item_as(object_value_external const& other) const noexcept {
        return owner_.address() == other.owner_.address() && weak_ == other.weak_ && key_ == other.key_;
    }

private:
    Any ask_owner(method_key const& method) const;

    bool const weak_;
    weak_hold const owner_;
    int64_t const key_;
};

/// Gives `item` itself unless it is external. An external item is loaded, with no lock held; on success the value
/// takes its place in `holder`, if `find_slot()` (called under the holder's lock; it may give null) still holds it.
/// A failed load gives the loader's Error and leaves the slot alone.
template <class FindSlot>
Any load_if_external(Any item, object_value const& holder, FindSlot const& find_slot) {
    auto const* external = item.object_if<object_value_external>();
    if (!external) return item;
    Any value = external->load();
    if (!is_error_result(value)) {
        spin_guard const guard(holder.lock());
        if (Any* slot = find_slot(); slot && slot->get() == external) *slot = value;
    }
    return value;
}

}  // namespace quor::internal
