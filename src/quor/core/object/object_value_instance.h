#pragma once

#include <cstdint>
#include <span>

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// An instance of a class: the class and one slot for each field, in one allocation.
///
/// Scripts can allocate an instance without initialising it and can write untyped fields, so a reader must expect
/// any slot to be empty or of the wrong kind. A slot number beyond the instance's count reads as empty.
class object_value_instance final : public object_value {
public:
    static constexpr object_kind kKind = object_kind::instance;

    /// A new instance with every slot empty. No initial value is applied and no code of the class runs.
    static instance_ptr<object_value_instance> create(object_value_class& cls);
    static instance_ptr<object_value_instance> create(Class_Generic const& cls);

    /// For `make_object_with_tail` only.
    object_value_instance(object_value_class& cls, uint32_t slot_count) noexcept;
    ~object_value_instance() override;

    /// The class that the instance was created with.
    object_value_class& class_value() const noexcept { return class_; }

    /// The class that the `__class__` getter gives, if there is one and it gives a class; else `class_value()`.
    instance_ptr<object_value_class> effective_class_value() const;

    uint32_t slot_count() const noexcept { return slot_count_; }

    /// The slot's value. An external item is loaded first; a failed load gives its Error.
    Any field_value_unsafe(uint32_t slot) const;

    /// The slot's content as it is stored.
    Any stored_field(uint32_t slot) const noexcept;

    // Whatever stores the container that is to hold the instance's items makes the instance its owner.

    /// Stores `value` with no check and no notification. Returns the previous content, to be released unlocked.
    Any exchange_field(uint32_t slot, Any value) noexcept;

    /// Swaps `value` with the slot's content if that is still `expected`. Returns whether it was.
    bool exchange_field_if(uint32_t slot, Any const& expected, Any& value) noexcept;

    /// Stores `value` with no lock, in an instance that nobody else can see yet.
    void initilize_field_unsafe(uint32_t slot, Any value) noexcept;

    /// Whether the container holds the instance's items.
    bool keeps_items_in(object_value const& container) const noexcept;

    /// The caller holds the lock, or the only reference.
    std::span<Any> slots_unsafe() const noexcept { return {tail_of<Any>(this), slot_count_}; }

private:
    void on_release_last_strong() noexcept override;
    void own_if_items(uint32_t slot, Any const& value) noexcept;

    uint32_t const slot_count_;
    object_value_class& class_;  // Holds a reference.
};

}  // namespace quor::internal
