#pragma once

#include <cassert>
#include <cstddef>
#include <span>

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// The most arguments that a call can carry.
inline constexpr size_t kMaxArguments = 12;

/// The arguments of a call. The callee borrows them.
using argument_span = std::span<Any const>;

/// Lines values up as the arguments of a call without counting references. The values outlive the list.
class borrowed_arguments {
public:
    /// Room for a receiver in front of a full call, so that the callee is the one to refuse it.
    static constexpr size_t kCapacity = kMaxArguments + 1;

    template <std::derived_from<Any>... Values>
    explicit borrowed_arguments(Values const&... values) noexcept {
        static_assert(sizeof...(values) <= kCapacity);
        (push_back(values), ...);
    }
    borrowed_arguments(borrowed_arguments const&) = delete;
    ~borrowed_arguments() {}

    void push_back(Any const& value) noexcept {
        assert(size_ < kCapacity);
        new (&items_[size_++]) Any(Any::adopt(value.get()));
    }
    void append(argument_span values) noexcept {
        for (Any const& value : values) push_back(value);
    }

    size_t size() const noexcept { return size_; }
    operator argument_span() const noexcept { return {items_, size_}; }

private:
    union {
        Any items_[kCapacity];
    };
    size_t size_ = 0;
};

}  // namespace quor::internal
