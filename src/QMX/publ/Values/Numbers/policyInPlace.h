#pragma once

#include <algorithm>
#include <cstring>

namespace qmx {

/// Names the native type of a storage policy.
template <class T>
struct type_traits {
    using Native = T;
};

/// Storage that keeps a fixed-size datum inside the value object.
template <class Traits>
class policyInPlace {
public:
    using Native = typename Traits::Native;

    policyInPlace() = default;
    explicit policyInPlace(Native datum) : mDatum(datum) {}

    Native* get_ValuePtr() { return &mDatum; }
    Native const* get_ValuePtr() const { return &mDatum; }
    /// Does nothing: this storage cannot be moved.
    void put_ValuePtr(Native*) {}

    void SwapBytes() { SwapBytes(&mDatum); }

    void SwapBytes(void* data) const {
        auto* const bytes = static_cast<unsigned char*>(data);
        std::reverse(bytes, bytes + sizeof(Native));
    }

    void SwapBytes(void const* source, void* target) {
        std::memmove(target, source, sizeof(Native));
        SwapBytes(target);
    }

protected:
    Native mDatum{};
};

}  // namespace qmx
