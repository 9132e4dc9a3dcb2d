#pragma once

#include <type_traits>
#include <utility>

namespace qmx::test {

/// Gives a hook, or any other variable, a value until the end of the scope.
template <class T>
class ScopedHook {
public:
    ScopedHook(T& hook, std::type_identity_t<T> value) : mHook(hook), mSaved(std::exchange(hook, std::move(value))) {}
    ScopedHook(ScopedHook const&) = delete;
    ScopedHook& operator=(ScopedHook const&) = delete;
    ~ScopedHook() { mHook = std::move(mSaved); }

private:
    T& mHook;
    T mSaved;
};

}  // namespace qmx::test
