#pragma once

#include <atomic>
#include <utility>

#include "quor/capi/thread_state.h"
#include "quor/core/boxed/Boxed.h"

/// A host's pointer with the function that frees it. Copies share the duty, and the last to go calls the deleter with
/// its own address, where the pointer is the first word.
///
/// It is in the global namespace because its mangled name is the identity of its runtime class.
class pointer_with_deleter {
public:
    using deleter_function = void (*)(void* record);

    pointer_with_deleter(void* pointer, deleter_function deleter) : pointer_(pointer), owner_(new owner{deleter}) {}

    pointer_with_deleter(pointer_with_deleter const& other) noexcept : pointer_(other.pointer_), owner_(other.owner_) {
        if (owner_) ++owner_->copies;
    }
    pointer_with_deleter(pointer_with_deleter&& other) noexcept
        : pointer_(other.pointer_), owner_(std::exchange(other.owner_, nullptr)) {}

    pointer_with_deleter& operator=(pointer_with_deleter other) noexcept {
        std::swap(pointer_, other.pointer_);
        std::swap(owner_, other.owner_);
        return *this;
    }

    ~pointer_with_deleter() {
        if (!owner_ || --owner_->copies > 0) return;
        if (owner_->deleter) {
            quor::capi::last_error_guard const guard;
            owner_->deleter(this);
        }
        delete owner_;
    }

    void* get() const noexcept { return pointer_; }
    explicit operator bool() const noexcept { return pointer_ != nullptr; }

private:
    struct owner {
        deleter_function deleter;
        std::atomic<size_t> copies{1};
    };

    void* pointer_;
    owner* owner_;
};

template <>
struct quor::internal::boxed_traits<pointer_with_deleter> {
    static int compare(pointer_with_deleter const& a, pointer_with_deleter const& b) {
        return boxed_traits<void*>::compare(a.get(), b.get());
    }
    static bool is_same(pointer_with_deleter const&, pointer_with_deleter const&) { return false; }
};
