#pragma once

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// A view of the place where an object keeps its annotations: a member or a field slot, guarded by `lock`, that holds
/// a `HashMap<String, Any>` from the first annotation on. Anything else in it counts as no annotations.
/// Nothing here notifies the owner's watchers.
class annotation_slot {
public:
    annotation_slot(spin_lock& lock, Any& map) noexcept : lock_(lock), map_(map) {}

    /// The annotation's value, the None object for one stored empty; an empty handle when it is absent.
    Any value(String const& name) const;
    bool contains(String const& name) const;

    /// A new map with all the annotations.
    HashMap<String, Any> copy() const;

    /// Each returns false when nothing was stored or removed: the map is frozen, or has no such name to remove.
    bool set(String const& name, Any value) const;
    bool remove(String const& name) const;

    /// Sets "@examples" from an `example_list`. A place that scripts can read must get the map instead.
    void set_examples(Any const& examples) const;

    /// Keeps `map` itself, or nothing.
    void replace(Any map) const noexcept;

    /// Takes a copy of the other's annotations, if it has any.
    void copy_from(annotation_slot const& other) const;

private:
    spin_lock& lock_;
    Any& map_;
};

}  // namespace quor::internal
