#pragma once

#include <concepts>
#include <cstddef>
#include <utility>

namespace qmx {

/// Holds one reference to a foundation object, or nothing.
///
/// The count lives in the object, so a holder can be made at any time from a raw pointer to an object made by `new`.
/// Before a range-based `for` over `*f()`, keep the holder that `f` gives in a variable: the loop would outlive it.
template <class T>
class smart_ptr {
public:
    using element_type = T;

    constexpr smart_ptr() noexcept = default;
    constexpr smart_ptr(std::nullptr_t) noexcept {}

    smart_ptr(T* object) noexcept : mObject(object) {
        if (mObject) mObject->AddRef();
    }

    smart_ptr(smart_ptr const& other) noexcept : smart_ptr(other.mObject) {}
    smart_ptr(smart_ptr&& other) noexcept : mObject(other.detach()) {}

    template <class U>
        requires std::convertible_to<U*, T*>
    smart_ptr(smart_ptr<U> const& other) noexcept : smart_ptr(other.get()) {}

    template <class U>
        requires std::convertible_to<U*, T*>
    smart_ptr(smart_ptr<U>&& other) noexcept : mObject(other.detach()) {}

    ~smart_ptr() {
        if (mObject) mObject->Release();
    }

    /// The old object is released last, so it may own the new one.
    smart_ptr& operator=(smart_ptr other) noexcept {
        swap(other);
        return *this;
    }

    /// The object, borrowed.
    T* get() const noexcept { return mObject; }
    T* operator->() const noexcept { return mObject; }
    T& operator*() const noexcept { return *mObject; }
    explicit operator bool() const noexcept { return mObject != nullptr; }

    void reset() noexcept { *this = nullptr; }
    void swap(smart_ptr& other) noexcept { std::swap(mObject, other.mObject); }

    /// Empties the holder and hands its reference to the caller.
    [[nodiscard]] T* detach() noexcept { return std::exchange(mObject, nullptr); }

    template <class U>
    bool operator==(smart_ptr<U> const& other) const noexcept {
        return mObject == other.get();
    }
    bool operator==(T const* other) const noexcept { return mObject == other; }

private:
    T* mObject = nullptr;
};

/// Makes an object and takes its first reference.
template <class T, class... Args>
smart_ptr<T> make_smart(Args&&... args) {
    return new T(std::forward<Args>(args)...);
}

}  // namespace qmx
