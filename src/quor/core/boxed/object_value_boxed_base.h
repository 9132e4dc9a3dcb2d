#pragma once

#include <optional>
#include <string>

#include "quor/core/handle/Union.h"

namespace quor::internal {

/// A runtime object that holds one native value, guarded by the object's lock.
///
/// The answers given here are those of a value that is no number, no text and no container.
class object_value_boxed_base : public object_value {
public:
    static constexpr object_kind kKind = object_kind::boxed;

    // ---- The native type

    /// The mangled name, valid for the life of the process. Compare it as text.
    virtual char const* raw_type_name() const noexcept = 0;
    virtual Class_Generic class_of_instance() const = 0;
    virtual uint64_t size_of_value() const noexcept = 0;
    virtual bool is_const() const noexcept { return false; }
    virtual bool is_copyable() const noexcept { return true; }

    // ---- The value. `other` may be null.

    /// These two refuse a frozen box, and a box of another type.
    virtual Result<None> assign(object_value_boxed_base const* other) = 0;
    virtual Result<None> swap(object_value_boxed_base* other) = 0;
    /// A new box with a copy of the value; empty when the type cannot be copied.
    virtual Any clone() const = 0;

    /// As `compare_objects_value`. A box of another type is ordered by its address.
    virtual int compare(object_value_boxed_base const* other) const = 0;
    virtual bool is_same(object_value_boxed_base const* other) const = 0;
    virtual uint64_t hash() const { return static_cast<uint64_t>(kKind); }
    virtual std::optional<std::string> display() const { return std::nullopt; }

    virtual bool is_convertible_to_bool() const noexcept { return false; }
    virtual bool is_convertible_to_double() const noexcept { return false; }
    virtual bool is_convertible_to_int64() const noexcept { return false; }
    virtual bool is_convertible_to_string() const noexcept { return false; }
    virtual std::optional<bool> to_bool() const { return std::nullopt; }
    virtual std::optional<double> to_double() const { return std::nullopt; }
    virtual std::optional<int64_t> to_int64() const { return std::nullopt; }
    virtual std::optional<std::string> to_string() const { return std::nullopt; }
    /// The address of the stored value. Nothing is locked or checked.
    virtual void* to_pointer() noexcept = 0;

    // ---- Containers

    virtual bool is_iterable() const noexcept { return false; }
    virtual bool is_sequence() const noexcept { return false; }
    virtual bool is_set() const noexcept { return false; }
    virtual bool is_map() const noexcept { return false; }
    virtual bool is_mutable_container() const noexcept { return false; }

    virtual Option<Type> elements_type() const;
    virtual std::optional<uint64_t> size() const { return std::nullopt; }
    /// Whether a set has the element, or a map the key.
    virtual bool contains(Any const&) const { return false; }
    /// Over the elements, or a map's entries.
    virtual I_Iterator_Generic iter() const;
    /// `fallback`, unless it is null, is the answer for an index outside the elements.
    virtual Result<Any> at(int64_t index, Any const* fallback) const;
    virtual Any get(Any const& key, Any const& fallback) const;
    // New lists.
    virtual I_Sequence_Generic keys() const;
    virtual I_Sequence_Generic values() const;

    // Each gives the Error "Not supported." unless it is overridden.
    virtual Result<None> clear();
    virtual Result<None> sequence_append(Any const& item);
    virtual Result<None> sequence_insert(int64_t index, Any const& item);
    virtual Result<None> sequence_set(int64_t index, Any const& item);
    virtual Result<Any> sequence_pop(int64_t index);
    virtual Result<None> sequence_remove_at(int64_t index, int64_t count);
    virtual Result<Boolean> sequence_remove_one(Any const& item);
    virtual Result<None> map_set(Any const& key, Any const& value);
    virtual Result<Any> map_remove(Any const& key);
    virtual Result<Boolean> set_insert(Any const& item);
    virtual Result<Boolean> set_remove(Any const& item);

    /// A `Generator` of that element type, which calls `next` for each element until it gives `StopIteration`.
    static I_Iterator_Generic make_generator(Type const& element, I_Callable<Any> const& next);
    /// A list that takes over the items without testing them.
    static I_Sequence_Generic make_list(Type const& element, value_vector&& items);

protected:
    object_value_boxed_base() noexcept : object_value(kKind) {}

    int compare_addresses(object_value_boxed_base const* other) const noexcept;
};

Error error_types_mismatch();
Error error_not_copyable();

/// The shared iterator that yields nothing.
I_Iterator_Generic empty_iterator();

}  // namespace quor::internal
