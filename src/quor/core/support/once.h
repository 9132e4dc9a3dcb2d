#pragma once

#include <atomic>
#include <cstddef>
#include <new>

#include "quor/core/handle/fwd.h"

namespace quor::internal {

/// Holds the one process-wide recursive mutex under which classes and Types are made.
///
/// The first guard of the process defines the classes that definition itself needs, in a fixed order, so that
/// start-up does not depend on which class is asked for first. What a thread makes under the guard becomes
/// visible to other threads when its outermost guard ends.
class [[nodiscard]] definition_guard {
public:
    definition_guard();
    definition_guard(definition_guard const&) = delete;
    ~definition_guard();

    /// Has `action` called with the subject when this thread's outermost guard has ended. Returns false, and does
    /// nothing, when the thread holds none. It is for calls of scripts that the definition does not depend on: they
    /// may wait for a thread that needs a new class. What the action throws is dropped; without memory, so is the call.
    static bool postpone(void (*action)(Any const& subject), Any const& subject) noexcept;
};

class once_base {
public:
    /// True while this thread is making the value. The caller holds a `definition_guard`.
    bool in_progress() const noexcept { return stage_ == stage::making; }

    /// True once every thread may read the value.
    bool ready() const noexcept { return ready_.load(std::memory_order_acquire); }

protected:
    using maker = void (*)(void* storage, void const* context);

    void make_once(char const* name, void* storage, maker make, void const* context);

    /// The value stays, so threads need not share a count of its references.
    static void stop_counting(Any const& value) noexcept;

private:
    friend class definition_guard;
    enum class stage : unsigned char { empty, making, made };

    std::atomic<bool> ready_{false};
    stage stage_ = stage::empty;
    once_base* next_unpublished_ = nullptr;
};

/// A handle made on first use and never destroyed. Use it in place of a function-local static wherever making
/// the value may define a class or a Type:
///
///     static constinit once<Type> cell;
///     return cell.get("Frozen", [] { return make_frozen_type(); });
///
/// Re-entry throws a `std::runtime_error`: "Recursive call detected while initializing class: " and the name. After a
/// failure the next call tries again.
template <class T>
class once : public once_base {
public:
    template <class Make>
    T const& get(char const* name, Make const& make) {
        if (!ready()) [[unlikely]] {
            make_once(
                name, storage_,
                [](void* storage, void const* context) {
                    stop_counting(*new (storage) T((*static_cast<Make const*>(context))()));
                },
                &make);
        }
        return *std::launder(reinterpret_cast<T const*>(storage_));
    }

private:
    // Every handle but an Error is one pointer, so a handle need not be complete where its cell is declared.
    static constexpr size_t kSize = 2 * sizeof(void*);

    alignas(void*) std::byte storage_[kSize]{};
};

}  // namespace quor::internal
