#pragma once

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Base/smart_ptr.h"

namespace qmx {

/// Whether an array of pointers deletes the items that leave it.
enum Ownership : int { kNoOwn = 0, kOwnItems = 1 };

/// Item policy for raw pointers: an owning array deletes them.
struct PtrItems {
    template <class Item>
    static void Dispose(Item* item) noexcept {
        delete item;
    }
};

/// Item policy for objects, which clean up after themselves.
struct ClassItems {
    template <class Item>
    static void Dispose(Item const&) noexcept {}
};

/// Item policy for plain values.
struct NativeItems : ClassItems {};

/// A reference-counted list that can cross the library's boundary in a `smart_ptr`. Not locked.
///
/// Positions count from 1, and 0 means none; only `operator[]` takes a 0-based slot. A full array
/// doubles its capacity; an empty one grows to 10.
template <class Item, class Policy>
class Array : public Implements<> {
public:
    explicit Array(unsigned capacity = 0, Ownership ownership = kNoOwn) : mOwnership(ownership) {
        mItems.reserve(capacity);
    }

    /// A copy of a pointer array borrows the items.
    Array(Array const& other) : Implements(), mItems(other.mItems) {}
    Array& operator=(Array const&) = delete;
    ~Array() override { Truncate(0); }

    unsigned get_Count() const { return static_cast<unsigned>(mItems.size()); }
    unsigned get_Capacity() const { return static_cast<unsigned>(mItems.capacity()); }
    bool IsEmpty() const { return mItems.empty(); }

    /// The item at a position from 1 to the count.
    Item& ItemAt(unsigned position) { return mItems[position - 1]; }
    Item const& ItemAt(unsigned position) const { return mItems[position - 1]; }
    Item& operator[](unsigned slot) { return mItems[slot]; }
    Item const& operator[](unsigned slot) const { return mItems[slot]; }

    auto begin() { return mItems.begin(); }
    auto end() { return mItems.end(); }
    auto begin() const { return mItems.begin(); }
    auto end() const { return mItems.end(); }

    /// The position of the first item equal to `item`, or 0.
    unsigned FindIndex(Item const& item) const {
        auto const found = std::find(begin(), end(), item);
        return found == end() ? 0 : static_cast<unsigned>(found - begin()) + 1;
    }

    void AddItem(Item item) { InsertAfterAt(std::move(item), get_Count()); }

    /// Inserts after the first `position` items; a position beyond the count appends.
    void InsertAfterAt(Item item, unsigned position) {
        if (mItems.size() == mItems.capacity()) mItems.reserve(IsEmpty() ? kFirstCapacity : 2 * mItems.size());
        mItems.insert(begin() + std::min(position, get_Count()), std::move(item));
    }

    /// Removes an item; with `keep` an owned one passes to the caller. A bad position does nothing.
    void RemoveItemAt(unsigned position, bool keep = false) {
        if (position == 0 || position > get_Count()) return;
        Item const item = std::move(ItemAt(position));
        mItems.erase(begin() + (position - 1));
        if (!keep) Dispose(item);
    }

    /// Removes the first item equal to `item`, if there is one.
    void RemoveItem(Item const& item, bool keep = false) { RemoveItemAt(FindIndex(item), keep); }

    /// Sets the capacity, disposing of the items that no longer fit.
    void Resize(unsigned capacity) {
        std::vector<Item> resized;
        resized.reserve(capacity);
        Truncate(capacity);
        std::move(begin(), end(), std::back_inserter(resized));
        mItems.swap(resized);
    }

    /// Disposes of all items and frees the buffer.
    void DisposeItems() { Resize(0); }

protected:
    static constexpr unsigned kFirstCapacity = 10;

    std::vector<Item> mItems;

private:
    void Dispose(Item const& item) const noexcept {
        if (mOwnership != kNoOwn) Policy::Dispose(item);
    }

    void Truncate(unsigned count) noexcept {
        if (count >= get_Count()) return;
        for (unsigned slot = count; slot < get_Count(); ++slot) Dispose(mItems[slot]);
        mItems.erase(begin() + count, end());
    }

    Ownership mOwnership = kNoOwn;
};

template <class Pointer>
using ArrayOfPtrs = Array<Pointer, PtrItems>;

template <class Item>
using ArrayOfClasses = Array<Item, ClassItems>;

template <class Item>
using ArrayOfSimples = Array<Item, NativeItems>;

/// A list of holders, such as `ArrayOfSmartPtrs<smart_ptr<I_Value>>`. Empty holders count as items.
template <class Holder>
class ArrayOfSmartPtrs : public ArrayOfClasses<Holder> {
public:
    explicit ArrayOfSmartPtrs(unsigned capacity = ArrayOfSmartPtrs::kFirstCapacity)
        : ArrayOfClasses<Holder>(capacity) {}

    /// Makes room for `capacity` holders; never shrinks.
    void Reserve(unsigned capacity) { this->mItems.reserve(capacity); }

    /// Releases the holders beyond `count`, or appends empty ones up to it.
    void SetItemsCount(unsigned count) { this->mItems.resize(count); }
};

class String;
using ArrayOfStrings = ArrayOfClasses<String>;

}  // namespace qmx
