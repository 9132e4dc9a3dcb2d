#pragma once

#include <cstddef>
#include <new>
#include <utility>

namespace qmx {

/// A function-static object that is never destroyed: for locks that threads may still take at exit,
/// and for objects such as strings whose engine may be gone by then.
///
///     static Eternal<String> const name("INTEGER");
///     return *name;
template <class T>
class Eternal {
public:
    template <class... Args>
    explicit Eternal(Args&&... args) : mObject(new(mStorage) T(std::forward<Args>(args)...)) {}

    Eternal(Eternal const&) = delete;
    Eternal& operator=(Eternal const&) = delete;

    T& operator*() { return *mObject; }
    T const& operator*() const { return *mObject; }
    T* operator->() { return mObject; }
    T const* operator->() const { return mObject; }

private:
    alignas(T) std::byte mStorage[sizeof(T)];
    T* mObject;
};

}  // namespace qmx
