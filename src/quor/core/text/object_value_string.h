#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <string_view>

#include "quor/core/bytes/object_value_byte_array.h"
#include "quor/core/handle/Any.h"

namespace quor::internal {

class object_value_string_u16;
enum class trim_ends;

using string_ptr = instance_ptr<object_value_string>;

/// Holds an object that is made on first need, once, and then read without a lock.
template <class Object>
class cached_form {
public:
    constexpr cached_form() noexcept = default;
    ~cached_form() { Any::adopt(peek()); }

    /// Null until it has been made.
    Object* peek() const noexcept { return object_.load(std::memory_order_acquire); }

    template <class Make>
    Object& get(spin_lock& lock, Make const& make) const {
        if (!peek()) {
            spin_guard const guard(lock);
            if (!peek()) object_.store(static_cast<Object*>(make().detach()), std::memory_order_release);
        }
        return *peek();
    }

private:
    mutable std::atomic<Object*> object_{nullptr};
};

/// Immutable text, stored as UTF-16 or as UTF-8. Positions and lengths count UTF-16 code units.
///
/// The form in the other encoding is made on first need, which may throw `std::bad_alloc`, and kept: what the accessors
/// point at lives as long as the object. Invalid text is stored as it is, and equals only text stored alike: in UTF-8 a
/// lone surrogate is U+FFFD, and invalid UTF-8 has no UTF-16 form. Equal texts compare and hash alike in any storage.
class object_value_string : public object_value {
public:
    static constexpr object_kind kKind = object_kind::string;

    bool is_stored_as_u8() const noexcept { return storage_.load(std::memory_order_relaxed) != storage::utf16; }

    // Whether the form is at hand without converting.
    virtual bool has_u8_data() const noexcept = 0;
    virtual bool has_u16_data() const noexcept = 0;

    // Whether a zero follows the form.
    virtual bool has_u8_implicit_null_terminator() const noexcept { return true; }
    virtual bool has_u16_implicit_null_terminator() const noexcept { return true; }

    virtual bool is_empty() const noexcept = 0;

    /// True for ASCII text stored as UTF-8: each byte is a code unit, so most questions need no conversion.
    bool is_ascii() const noexcept;

    std::string_view u8() const;
    char const* u8_data() const { return u8().data(); }
    size_t u8_length() const { return u8().size(); }
    virtual char const* u8_data_null_terminated() const { return u8_data(); }

    /// The UTF-8 form, followed by a zero byte. It is the same object for as long as anybody holds it.
    virtual instance_ptr<object_value_byte_array> u8_as_bytearray() const = 0;

    /// This object, or its converted copy.
    virtual object_value_string_u16 const& u16_form() const = 0;
    std::u16string_view u16() const;
    char16_t const* u16_data() const { return u16().data(); }
    size_t u16_length() const { return is_ascii() ? u8_length() : u16().size(); }

    /// Writes the `u16_length` code units and returns their end.
    char16_t* copy_u16(char16_t* out) const;

    /// True unless the UTF-16 code units lie in this object's own block.
    virtual bool is_view() const noexcept { return true; }

    /// Orders by code point, then by length: -1, 0 or 1.
    int compare(object_value_string const& other) const;
    bool equals(object_value_string const& other) const {
        return is_stored_as_u8() && other.is_stored_as_u8() ? u8() == other.u8() : compare(other) == 0;
    }
    uint64_t hash() const;

    /// The seeded hash by which tables find the text. It is kept.
    uint64_t table_hash() const {
        uint64_t const hash = table_hash_.load(std::memory_order_relaxed);
        return hash != 0 ? hash : find_table_hash();
    }

    bool starts_with(std::string_view prefix) const;
    bool starts_with(std::u16string_view prefix) const;
    bool ends_with(std::string_view suffix) const;
    bool ends_with(std::u16string_view suffix) const;

    /// This object if it has at most `length` units as it is stored; else a copy of that many, less a character cut in
    /// two. The cost does not depend on the rest.
    string_ptr beginning(size_t length) const;

    /// This object unless it is a view; else a UTF-16 copy.
    string_ptr independent_copy() const;

    // With nothing to cut, turn or replace, the result is this object. An empty one is the shared empty string.
    string_ptr sliced(size_t start, size_t length) const;
    virtual string_ptr trimmed(trim_ends ends) const = 0;
    virtual string_ptr reversed() const = 0;
    virtual string_ptr replaced(char16_t before, char16_t after) const;

protected:
    /// UTF-8 text counts as ASCII or not once somebody has asked.
    enum class storage : uint8_t { utf16, utf8, ascii, beyond_ascii };

    constexpr object_value_string(storage form, lifetime life) noexcept : object_value(kKind, life), storage_(form) {}

    string_ptr self() const noexcept { return {unchecked, Any::share(this)}; }

private:
    uint64_t find_table_hash() const;

    /// True for text that is no valid UTF-8, and so has no code units.
    bool is_bytes_only() const { return is_stored_as_u8() && !is_empty() && u16_length() == 0; }

    mutable std::atomic<storage> storage_;         // In the room that the base class leaves.
    mutable std::atomic<uint64_t> table_hash_{0};  // 0 until known.
};

/// UTF-16 code units followed by a zero unit: a copy behind the object, or a literal.
class object_value_string_u16 : public object_value_string {
public:
    using pointer = instance_ptr<object_value_string_u16>;

    /// Room for `length` units, which the caller fills through `own_units`.
    static pointer create(size_t length);
    static pointer create(size_t length, char16_t unit);
    static pointer create(char16_t const* units, size_t length);

    /// Over units that the caller keeps alive.
    static pointer create_literal(char16_t const* units, size_t length);

    constexpr explicit object_value_string_u16(std::u16string_view units, lifetime life = lifetime::counted) noexcept
        : object_value_string(storage::utf16, life), units_(units) {}

    /// Over the tail of its block.
    explicit object_value_string_u16(size_t length) noexcept
        : object_value_string(storage::utf16, lifetime::counted), units_(tail_of<char16_t>(this), length) {}

    std::u16string_view units() const noexcept { return units_; }
    char16_t* own_units() noexcept { return tail_of<char16_t>(this); }

    /// The units if a zero follows them; else a terminated copy, which the object keeps.
    char16_t const* terminated_units() const;

    /// What must live for the units to stay. Never a slice, so that slices form no chains.
    virtual object_value const& owner() const noexcept { return *this; }

    bool has_u8_data() const noexcept final { return utf8_.peek() != nullptr; }
    bool has_u16_data() const noexcept final { return true; }
    bool is_empty() const noexcept final { return units_.empty(); }
    bool is_view() const noexcept final { return units_.data() != tail_of<char16_t>(this); }
    instance_ptr<object_value_byte_array> u8_as_bytearray() const final;
    object_value_string_u16 const& u16_form() const final { return *this; }
    string_ptr trimmed(trim_ends ends) const final;
    string_ptr reversed() const final;

    /// The converted copy.
    object_value_byte_array const& u8_form() const;

private:
    std::u16string_view const units_;
    cached_form<object_value_byte_array> utf8_;
    cached_form<object_value_string_u16> terminated_copy_;  // Only of units that no zero follows.
};

/// UTF-8 bytes followed by a zero byte: a copy behind the object, or a literal.
class object_value_string_u8 : public object_value_string {
public:
    using pointer = instance_ptr<object_value_string_u8>;

    /// Room for `length` bytes, which the caller fills through `own_bytes`.
    static pointer create(size_t length);
    static pointer create(char const* bytes, size_t length);

    /// Over bytes that the caller keeps alive.
    static pointer create_literal(char const* bytes, size_t length);

    constexpr explicit object_value_string_u8(std::string_view bytes, lifetime life = lifetime::counted) noexcept
        : object_value_string(storage::utf8, life), bytes_(bytes) {}

    /// Over the tail of its block.
    explicit object_value_string_u8(size_t length) noexcept
        : object_value_string(storage::utf8, lifetime::counted), bytes_(tail_of<char>(this), length) {}

    std::string_view bytes() const noexcept { return bytes_; }
    char* own_bytes() noexcept { return tail_of<char>(this); }

    /// What must live for the bytes to stay. Never a slice, so that slices form no chains.
    virtual object_value const& owner() const noexcept { return *this; }

    bool has_u8_data() const noexcept final { return true; }
    bool has_u16_data() const noexcept final { return utf16_.peek() != nullptr; }
    bool is_empty() const noexcept final { return bytes_.empty(); }
    char const* u8_data_null_terminated() const final;
    instance_ptr<object_value_byte_array> u8_as_bytearray() const final;
    object_value_string_u16 const& u16_form() const final;
    string_ptr trimmed(trim_ends ends) const final;
    string_ptr reversed() const final;
    string_ptr replaced(char16_t before, char16_t after) const final;

private:
    object_value_byte_array const& terminated_copy() const;

    std::string_view const bytes_;
    cached_form<object_value_string_u16> utf16_;

    // Under the lock. Of bytes that no zero follows, their terminated copy. Of others, the slice that shares them: a
    // weak reference, because that slice owns the text.
    mutable Any byte_array_;
};

/// Units that the caller keeps alive, with no promise of what follows them.
class object_value_string_u16_view final : public object_value_string_u16 {
public:
    explicit object_value_string_u16_view(std::u16string_view units) noexcept : object_value_string_u16(units) {}

    bool has_u16_implicit_null_terminator() const noexcept override { return false; }
};

/// Bytes that the caller keeps alive, with no promise of what follows them.
class object_value_string_u8_view final : public object_value_string_u8 {
public:
    explicit object_value_string_u8_view(std::string_view bytes) noexcept : object_value_string_u8(bytes) {}

    bool has_u8_implicit_null_terminator() const noexcept override { return false; }
};

/// A stretch of another string's units.
class object_value_string_u16_slice final : public object_value_string_u16 {
public:
    object_value_string_u16_slice(object_value_string_u16 const& whole, size_t start, size_t length);

    bool has_u16_implicit_null_terminator() const noexcept override { return terminated_; }
    object_value const& owner() const noexcept override { return *owner_.get(); }

private:
    bool const terminated_;
    Any const owner_;
};

/// A stretch of another string's bytes.
class object_value_string_u8_slice final : public object_value_string_u8 {
public:
    object_value_string_u8_slice(object_value_string_u8 const& whole, size_t start, size_t length);

    bool has_u8_implicit_null_terminator() const noexcept override { return terminated_; }
    object_value const& owner() const noexcept override { return *owner_.get(); }

private:
    bool const terminated_;
    Any const owner_;
};

/// A literal that is never counted or freed; define one as `constinit immortal<...>`.
class object_value_string_u16_static final : public object_value_string_u16 {
public:
    constexpr explicit object_value_string_u16_static(std::u16string_view units) noexcept
        : object_value_string_u16(units, lifetime::static_) {}
};

/// The same in UTF-8.
class object_value_string_u8_static final : public object_value_string_u8 {
public:
    constexpr explicit object_value_string_u8_static(std::string_view bytes) noexcept
        : object_value_string_u8(bytes, lifetime::static_) {}
};

/// The shared static empty string.
extern object_value_string* const g_value_string_empty;

inline std::string_view object_value_string::u8() const {
    return is_stored_as_u8() ? static_cast<object_value_string_u8 const&>(*this).bytes()
                             : static_cast<object_value_string_u16 const&>(*this).u8_form().bytes();
}

inline std::u16string_view object_value_string::u16() const { return u16_form().units(); }

}  // namespace quor::internal
