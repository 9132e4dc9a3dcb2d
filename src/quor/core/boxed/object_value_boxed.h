#pragma once

#include <concepts>
#include <exception>
#include <memory>
#include <typeinfo>
#include <utility>

#include "quor/builtins/scalars/None.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/class/Class.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/compare_objects.h"

namespace quor {

template <class T>
class Boxed;

namespace internal {

/// How two boxed Ts relate: pointers are ordered, any other values are equal or unordered. Specialise it for a type
/// that needs other answers. Both functions run under the boxes' spin locks.
template <class T>
struct boxed_traits {
    static int compare(T const& a, T const& b) {
        if constexpr (std::is_pointer_v<T>) {
            return a == b ? 0 : reinterpret_cast<uintptr_t>(a) < reinterpret_cast<uintptr_t>(b) ? -1 : 1;
        } else if constexpr (requires { a == b; }) {
            return a == b ? 0 : kUnordered;
        } else {
            return &a == &b ? 0 : kUnordered;
        }
    }
    static bool is_same(T const& a, T const& b) { return !std::is_same_v<T, std::exception_ptr> && compare(a, b) == 0; }
};

/// The box of a T. One for a number, a text or a container derives from it and overrides what more it can answer.
/// A T is copied and moved under the spin lock, but a value that is replaced is destroyed outside it.
template <class T>
class object_value_boxed : public object_value_boxed_base {
public:
    using value_type = std::remove_const_t<T>;

    explicit object_value_boxed(value_type value) : value_(std::move(value)) {}

    value_type value() const {
        spin_guard const guard(lock());
        return value_;
    }
    /// The caller holds the lock, or is alone with the box.
    value_type& value_unsafe() const noexcept { return value_; }

    char const* raw_type_name() const noexcept override { return typeid(T).name(); }
    Class_Generic class_of_instance() const override { return Boxed<T>::getClass(); }
    uint64_t size_of_value() const noexcept override { return sizeof(T); }
    bool is_const() const noexcept override { return std::is_const_v<T>; }
    bool is_copyable() const noexcept override { return std::copy_constructible<T>; }

    Result<None> assign(object_value_boxed_base const* other) override {
        if (is_frozen()) return Error::frozen();
        auto const* source = dynamic_cast<object_value_boxed const*>(other);
        if (!source) return error_types_mismatch();
        if constexpr (std::copy_constructible<T>) {
            value_type exchanged = source->value();
            spin_guard const guard(lock());
            std::swap(value_, exchanged);
            return None();
        } else {
            return error_not_copyable();
        }
    }

    Result<None> swap(object_value_boxed_base* other) override {
        auto* const peer = dynamic_cast<object_value_boxed*>(other);
        if (!peer) return error_types_mismatch();
        if (peer != this) {
            if (is_frozen() || peer->is_frozen()) return Error::frozen();
            spin_guard_pair const guard(lock(), peer->lock());
            std::swap(value_, peer->value_);
        }
        return None();
    }

    Any clone() const override {
        if constexpr (std::copy_constructible<T>) return make_object<object_value_boxed>(value());
        return {};
    }

    int compare(object_value_boxed_base const* other) const override {
        auto const* peer = dynamic_cast<object_value_boxed const*>(other);
        if (!peer || peer == this) return compare_addresses(other);
        spin_guard_pair const guard(lock(), peer->lock());
        return boxed_traits<value_type>::compare(value_, peer->value_);
    }

    bool is_same(object_value_boxed_base const* other) const override {
        auto const* peer = dynamic_cast<object_value_boxed const*>(other);
        if (!peer) return false;
        spin_guard_pair const guard(lock(), peer->lock());
        return boxed_traits<value_type>::is_same(value_, peer->value_);
    }

    bool is_convertible_to_bool() const noexcept override { return std::constructible_from<bool, T const&>; }

    std::optional<bool> to_bool() const override {
        if constexpr (std::constructible_from<bool, T const&>) {
            spin_guard const guard(lock());
            return static_cast<bool>(value_);
        }
        return std::nullopt;
    }

    void* to_pointer() noexcept override { return std::addressof(value_); }

private:
    mutable value_type value_;
};

}  // namespace internal
}  // namespace quor
