#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "quor/core/handle/fwd.h"
#include "quor/core/handle/well_known_members.h"

namespace quor::internal {

/// The one static string object for a member name. The table of names only grows.
object_value_string* intern_name(std::string_view utf8);
object_value_string* intern_name(String const& name);

/// An interned member name: one pointer, compared and hashed by identity, valid for the life of the process.
template <member_kind Kind>
class member_name {
public:
    member_name(char const* name) : id_(intern_name(std::string_view(name))) {}
    member_name(std::nullptr_t) = delete;
    member_name(char const* name, size_t length) : id_(intern_name(std::string_view(name, length))) {}
    member_name(String const& name) : id_(intern_name(name)) {}
    explicit member_name(object_value_string* interned) noexcept : id_(interned) {}

    String name() const noexcept;
    char const* dataUtf8() const noexcept;  ///< Followed by a zero byte.
    size_t lengthUtf8() const noexcept;
    std::string_view view() const noexcept { return {dataUtf8(), lengthUtf8()}; }

    /// Makes a name that is only being looked up one for good. Whoever stores a name calls it.
    void keep() const;

    size_t hash() const noexcept { return reinterpret_cast<uintptr_t>(id_) * 0x9E3779B97F4A7C15 >> 32; }
    friend bool operator==(member_name a, member_name b) noexcept { return a.id_ == b.id_; }

private:
    object_value_string* id_;
};

/// A member name for a lookup. It is forgotten together with this, unless some member has that name or is given it
/// meanwhile. The `member_name` that it converts to must not outlive it.
template <member_kind Kind>
class sought_name {
public:
    explicit sought_name(String const& name);
    explicit sought_name(char const* name);  ///< Null is the empty name.
    sought_name(sought_name const&) = delete;
    ~sought_name();

    operator member_name<Kind>() const noexcept { return member_name<Kind>(id_); }

private:
    object_value_string* const id_;
};

using sought_method = sought_name<member_kind::method>;
using sought_property = sought_name<member_kind::property>;

/// A member name written in the code. It is constant-initialised, and interns itself on first use.
template <member_kind Kind>
class member_key {
public:
    operator member_name<Kind>() const {
        object_value_string* id = id_.load(std::memory_order_acquire);
        if (!id) [[unlikely]] {
            id = intern_name(text_);
            id_.store(id, std::memory_order_release);
        }
        return member_name<Kind>(id);
    }

    String name() const;

    /// The member's place among the well-known members, or `kNoSlot`.
    constexpr int slot() const noexcept { return slot_; }

protected:
    constexpr member_key(std::string_view text, int slot) noexcept : text_(text), slot_(slot) {}

private:
    std::string_view const text_;
    int const slot_;
    mutable std::atomic<object_value_string*> id_{nullptr};
};

/// A member that every class caches in a slot. A key whose name is in no list of `well_known_members.h` does not
/// compile here, nor does one that is not `constexpr`.
template <member_kind Kind>
class well_known {
public:
    consteval well_known(member_key<Kind> const& key) : slot_(key.slot()) {
        if (slot_ == kNoSlot) throw "Add the member's name to well_known_members.h.";
    }

    int slot() const noexcept { return slot_; }

private:
    int slot_;
};

using well_known_method = well_known<member_kind::method>;
using well_known_property = well_known<member_kind::property>;

class method_key : public member_key<member_kind::method> {
public:
    constexpr explicit method_key(std::string_view name) noexcept : member_key(name, slot_of(kMethodSlots, name)) {}

    /// What the class of `self` caches for this method, which lives as long as `self`. Null unless `self` is an
    /// instance without dynamic methods whose class implements it.
    I_Callable_Generic const* slot_for(Any const& self) const noexcept;

    /// Finds the method with `method_of` and calls it on `self`. One that is missing, or whose declared result does
    /// not conform to `result` (null accepts any), gives the Error "{}: Method not found: {}".
    Result<Any> call_by_name(Any const& self, std::span<Any const> arguments, native_class* result) const;

    /// Calls the method in the class's slot, if `slot_for` gives one; else by name.
    Result<Any> call_by_slot(Any const& self, std::span<Any const> arguments, native_class* result) const;
};

class property_key : public member_key<member_kind::property> {
public:
    constexpr explicit property_key(std::string_view name) noexcept : member_key(name, slot_of(kPropertySlots, name)) {}

    /// The getter that the class of `self` caches for this well-known property, which lives as long as `self`. Null
    /// unless `self` is an instance without dynamic properties whose class implements it.
    I_Callable_Generic const* slot_for(Any const& self) const noexcept;

    /// Calls the getter in the class's slot, if `slot_for` gives one; else reads the property by name.
    Any read_by_slot(Any const& self) const;
};

class field_key : public member_key<member_kind::field> {
public:
    constexpr explicit field_key(std::string_view name) noexcept : member_key(name, kNoSlot) {}
};

/// A field with a fixed slot. These accessors take the instance's lock and nothing more: no check, no
/// notification, no prototype. On a value that is no instance they read nothing and write nothing.
class fixed_field_key : public field_key {
public:
    constexpr fixed_field_key(std::string_view name, uint32_t index) noexcept : field_key(name), index_(index) {}

    uint32_t index() const noexcept { return index_; }

    /// The slot's value, whatever its kind.
    Any raw(Any const& self) const;

    /// Returns the previous content.
    Any store(Any const& self, Any value) const noexcept;

private:
    uint32_t const index_;
};

}  // namespace quor::internal

namespace quor {

// A class declares the keys that native code uses as static members, named with `$` before a method or a field and
// `$$` before a property:
//
//     static inline constinit meta_method<Boolean> const $contains{"contains"};
//
// The member templates below are defined in "quor/core/handle/member_calls.h".

/// A method whose result is a T.
template <class T>
class meta_method : public internal::method_key {
public:
    using method_key::method_key;

    /// Calls the method on `self` by name.
    template <class... Args>
    Result<T> operator()(Any const& self, Args&&... arguments) const;

    /// The last two arms of a protocol's dispatch, after native kinds and boxes: the class's slot, then by name.
    template <class... Args>
    Result<T> dispatch(Any const& self, Args&&... arguments) const;
};

/// A property whose value is a T.
template <class T>
class meta_property : public internal::property_key {
public:
    using property_key::property_key;

    /// Reads the property of `self` by name.
    Result<T> operator()(Any const& self) const;

    /// Reads it through the class's slot, else by name.
    Result<T> dispatch(Any const& self) const;
};

/// A field that holds a T.
template <class T>
class meta_field : public internal::field_key {
public:
    using field_key::field_key;
};

/// A field that holds a T in slot N.
template <class T, uint32_t N>
class meta_field_fixed : public internal::fixed_field_key {
public:
    constexpr explicit meta_field_fixed(std::string_view name) noexcept : fixed_field_key(name, N) {}

    /// The slot's value; an empty handle when it is unset or no T.
    T load(Any const& self) const;
};

}  // namespace quor
