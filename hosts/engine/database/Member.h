#pragma once

#include <ranges>
#include <string_view>
#include <vector>

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Base/Implements.h"
#include "hosts/engine/sqlite/Cell.h"

namespace kestrimor::engine {

/// An object that cannot live without its owner: a table of a database, a field of a table.
/// Every reference to a member is also one to its owner, so whoever holds a field keeps its table and
/// its database alive. The owner lists its members in a `MemberList`, which does not count.
template <class... Interfaces>
class Member : public qmx::Implements<Interfaces...> {
    using Base = qmx::Implements<Interfaces...>;

public:
    unsigned AddRef() const override {
        mOwner.AddRef();
        return Base::AddRef();
    }

    unsigned Release() const override {
        qmx::I_Unknown const& owner = mOwner;
        unsigned const remaining = Base::Release();
        owner.Release();
        return remaining;
    }

protected:
    explicit Member(qmx::I_Unknown const& owner) : mOwner(owner) {}

    /// For the destructor of a member that owns members itself; see `MemberList`.
    void KeepCountAboveZero() const { Base::AddRef(); }

private:
    qmx::I_Unknown const& mOwner;
};

/// An array of members that does not keep their owner alive: it gives back the reference to the owner
/// that each entry brings along, and takes it again before the entry goes.
///
/// Somebody else must hold the owner while the list changes. An owner's destructor therefore raises its
/// own count first, or emptying the list would destroy it again.
template <class Interface, class Object>
class MemberList {
public:
    using Array = qmx::ArrayOfSmartPtrs<qmx::smart_ptr<Interface>>;
    using Holders = std::vector<qmx::smart_ptr<Object>>;

    explicit MemberList(qmx::I_Unknown const& owner) : mOwner(owner) {}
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
            mOwner.Release();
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
        for (unsigned count = Count(); count > 0; --count) mOwner.AddRef();
        mArray.SetItemsCount(0);
    }

    qmx::I_Unknown const& mOwner;
    Array mArray;
};

}  // namespace kestrimor::engine
