#pragma once

#include <sys/single_threaded.h>

#include <atomic>
#include <cstdint>
#include <ranges>
#include <string_view>
#include <vector>

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Base/Implements.h"
#include "hosts/engine/sqlite/Cell.h"

namespace kestrimor::engine {

/// An object that cannot live without its owner: a table of a database, a field of a table.
/// Those who hold a member share one reference to its owner, so whoever holds a field keeps its table and
/// its database alive. An entry of a `MemberList` keeps only the member.
template <class... Interfaces>
class Member : public qmx::Implements<Interfaces...> {
public:
    unsigned AddRef() const override {
        std::uint64_t const counts = Add(kHolder);
        if (Holders(counts) == 1) mOwner.AddRef();
        return Total(counts);
    }

    // Inlined, the deletion makes compilers warn about uses that the count rules out.
    [[gnu::noinline]] unsigned Release() const override {
        qmx::I_Unknown const& owner = mOwner;
        std::uint64_t const counts = Add(-kHolder);
        if (counts == 0) delete this;
        if (Holders(counts) == 0) owner.Release();
        return Total(counts);
    }

    unsigned get_RefsCount() const override { return Total(mCounts); }

    /// For `MemberList`: one holder's reference becomes that of an entry, and back.
    void Enlist() const {
        Add(kEntry);
        Release();
    }

    void Delist() const {
        AddRef();
        Add(-kEntry);
    }

protected:
    explicit Member(qmx::I_Unknown const& owner) : mOwner(owner) {}

    /// For the destructor of a member that owns members itself; see `MemberList`.
    void KeepCountAboveZero() const { Add(kHolder); }

private:
    static constexpr std::uint64_t kHolder = 1;
    static constexpr std::uint64_t kEntry = std::uint64_t{1} << 32;

    static unsigned Holders(std::uint64_t counts) { return static_cast<unsigned>(counts % kEntry); }
    static unsigned Total(std::uint64_t counts) { return Holders(counts) + static_cast<unsigned>(counts / kEntry); }

    /// Returns the new counts. Until the process starts a second thread, a plain load and store will do.
    std::uint64_t Add(std::uint64_t amount) const {
        if (!__libc_single_threaded) return mCounts += amount;
        std::uint64_t const counts = mCounts.load(std::memory_order_relaxed) + amount;
        mCounts.store(counts, std::memory_order_relaxed);
        return counts;
    }

    qmx::I_Unknown const& mOwner;
    mutable std::atomic<std::uint64_t> mCounts = 0;
};

/// An array of members that does not keep their owner alive.
///
/// Somebody else must hold the owner while the list changes. An owner's destructor therefore raises its
/// own count first, or emptying the list would destroy it again.
template <class Interface, class Object>
class MemberList {
public:
    using Array = qmx::ArrayOfSmartPtrs<qmx::smart_ptr<Interface>>;
    using Holders = std::vector<qmx::smart_ptr<Object>>;

    MemberList() = default;
    MemberList(MemberList const&) = delete;
    MemberList& operator=(MemberList const&) = delete;
    ~MemberList() { Clear(); }

    Array const* Lent() const { return &mArray; }
    unsigned Count() const { return mArray.get_Count(); }

    /// The members, as references to their class.
    auto All() const {
        return mArray |
               std::views::transform([](auto const& entry) -> Object& { return static_cast<Object&>(*entry); });
    }

    /// Counts from 1; null outside the list.
    Object* At(unsigned position) const {
        return position >= 1 && position <= Count() ? static_cast<Object*>(mArray.ItemAt(position).get()) : nullptr;
    }

    template <class Test>
    Object* FindIf(Test test) const {
        for (Object& object : All()) {
            if (test(object)) return &object;
        }
        return nullptr;
    }

    template <class Test>
    Holders Where(Test test) const {
        Holders passed;
        for (Object& object : All()) {
            if (test(object)) passed.emplace_back(&object);
        }
        return passed;
    }

    Object* Named(std::string_view name) const {
        return FindIf([name](Object const& object) { return SameName(object.Name(), name); });
    }

    /// Null when `candidate` is not one of the members.
    Object* Own(Interface const* candidate) const {
        return FindIf([candidate](Interface const& member) { return &member == candidate; });
    }

    void Assign(Holders const& objects) {
        mArray.Reserve(static_cast<unsigned>(objects.size()));
        Clear();
        for (auto const& object : objects) {
            mArray.AddItem(object);
            object->Enlist();
        }
    }

    /// As `Assign`, and tells those who are no longer listed that they were dropped.
    void Replace(Holders const& objects) {
        for (Object& object : All()) object.SetDropped(true);
        for (auto const& object : objects) object->SetDropped(false);
        Assign(objects);
    }

private:
    void Clear() {
        for (Object const& object : All()) object.Delist();
        mArray.SetItemsCount(0);
    }

    Array mArray;
};

}  // namespace kestrimor::engine
