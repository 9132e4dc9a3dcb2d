#pragma once

#include <memory>

namespace qmx {

/// Owns a zero-filled buffer of plain items.
template <class Item>
class MemPtr {
public:
    explicit MemPtr(unsigned count = 0) { Allocate(count); }

    /// Replaces the buffer with one of `count` zeros; 0 leaves none.
    void Allocate(unsigned count) {
        mItems = count > 0 ? std::make_unique<Item[]>(count) : nullptr;
        mCount = count;
    }

    Item* get() const { return mItems.get(); }
    unsigned get_Count() const { return mItems ? mCount : 0; }

private:
    std::unique_ptr<Item[]> mItems;
    unsigned mCount = 0;
};

}  // namespace qmx
