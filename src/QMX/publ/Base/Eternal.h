#pragma once

#include <utility>

namespace qmx {

/// Holds a static object that is never destroyed, for all that other threads may still use at exit and for objects such
/// as strings, whose engine may be gone by then.
///
///     static Eternal<String> const name("INTEGER");
///     return *name;
///
/// At namespace scope it must be `constinit`. A reference to the object then spares users elsewhere the star.
template <class T>
union Eternal {
    template <class... Args>
    constexpr explicit Eternal(Args&&... args) : mObject(std::forward<Args>(args)...) {}
    ~Eternal() {}

    Eternal(Eternal const&) = delete;
    Eternal& operator=(Eternal const&) = delete;

    constexpr T& operator*() { return mObject; }
    constexpr T const& operator*() const { return mObject; }
    T* operator->() { return &mObject; }
    T const* operator->() const { return &mObject; }

private:
    T mObject;
};

}  // namespace qmx
