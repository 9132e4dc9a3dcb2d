#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// A runtime object that holds one native value, guarded by the object's lock.
class object_value_boxed_base : public object_value {
public:
    static constexpr object_kind kKind = object_kind::boxed;

    /// The mangled name of the native type.
    virtual char const* raw_type_name() const noexcept = 0;

    /// As `compare_objects_value`. A box of another type is ordered by its address.
    virtual int compare(object_value_boxed_base const* other) const = 0;
    virtual uint64_t hash() const { return static_cast<uint64_t>(kKind); }

    virtual std::optional<double> to_double() const { return std::nullopt; }
    virtual std::optional<int64_t> to_int64() const { return std::nullopt; }
    virtual std::optional<std::string> to_string() const { return std::nullopt; }

    /// The address of the stored value.
    virtual void* to_pointer() noexcept = 0;

protected:
    object_value_boxed_base() noexcept : object_value(kKind) {}
};

}  // namespace quor::internal
