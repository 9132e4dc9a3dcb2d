#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// Immutable bytes: behind the object in its own block, or somebody else's. No terminator is promised.
class object_value_byte_array : public object_value {
public:
    static constexpr object_kind kKind = object_kind::byte_array;

    /// A copy of `length` bytes. With a null pointer the caller fills them, through `own_bytes`.
    static instance_ptr<object_value_byte_array> create(unsigned char const* bytes, size_t length);

    /// Over bytes that the caller keeps alive.
    constexpr explicit object_value_byte_array(std::string_view bytes, lifetime life = lifetime::counted) noexcept
        : object_value(kKind, life), bytes_(bytes) {}

    /// Over the tail of its block.
    explicit object_value_byte_array(size_t length) noexcept
        : object_value(kKind), bytes_(tail_of<char>(this), length) {}

    std::string_view bytes() const noexcept { return bytes_; }
    unsigned char const* data() const noexcept { return reinterpret_cast<unsigned char const*>(bytes_.data()); }
    size_t length() const noexcept { return bytes_.size(); }

    /// For the creator to fill, before anybody else sees the object.
    char* own_bytes() noexcept { return tail_of<char>(this); }

    /// True unless the bytes lie in the object's own block.
    bool is_view() const noexcept { return bytes_.data() != tail_of<char>(this); }

    /// True when a zero byte, which the length does not count, follows the last one.
    virtual bool has_implicit_null_terminator() const noexcept { return false; }

    /// What must live for the bytes to stay. Never a slice, so that slices form no chains.
    virtual object_value const& owner() const noexcept { return *this; }

    /// Orders by unsigned bytes, then by length. Only the sign counts.
    int compare(object_value_byte_array const& other) const noexcept { return bytes_.compare(other.bytes_); }
    uint64_t hash() const noexcept;

private:
    std::string_view const bytes_;
};

/// Bytes followed by a zero byte.
class object_value_byte_array_with_null final : public object_value_byte_array {
public:
    static instance_ptr<object_value_byte_array> create(std::string_view bytes);

    /// Room for `length` bytes, which the caller fills.
    static instance_ptr<object_value_byte_array> create(size_t length);

    using object_value_byte_array::object_value_byte_array;

    bool has_implicit_null_terminator() const noexcept override { return true; }
};

/// A stretch of the bytes of another byte array or of a string.
class object_value_byte_array_slice final : public object_value_byte_array {
public:
    object_value_byte_array_slice(std::string_view bytes, object_value const& owner) noexcept
        : object_value_byte_array(bytes), owner_(Any::share(&owner)) {}

    object_value const& owner() const noexcept override { return *owner_.get(); }

private:
    Any const owner_;
};

class object_value_byte_array_static final : public object_value_byte_array {
public:
    constexpr explicit object_value_byte_array_static(std::string_view bytes) noexcept
        : object_value_byte_array(bytes, lifetime::static_) {}
};

/// The shared static empty byte array.
extern object_value_byte_array* const g_value_bytearray_empty;

}  // namespace quor::internal
