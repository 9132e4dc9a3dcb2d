#pragma once

#include <memory>
#include <mutex>
#include <ranges>
#include <string_view>
#include <utility>
#include <vector>

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Base/ReferenceCount.h"
#include "QMX/publ/Threads/LentArrays.h"
#include "hosts/engine/sqlite/Cell.h"

namespace kestrimor::engine {

/// A part of an owner that makes it and deletes it: a table of a database, a field of a table.
/// Whoever holds a member also holds its owner.
template <class... Interfaces>
class Member : public qmx::Implements<Interfaces...> {
public:
    unsigned AddRef() const override {
        unsigned const holders = mHolders.Increment();
        if (holders == 1) mOwner.AddRef();
        return holders;
    }

    unsigned Release() const override {
        // Once nobody holds this object, it may be deleted at any time.
        qmx::I_Unknown const& owner = mOwner;
        unsigned const holders = mHolders.Decrement();
        if (holders == 0) owner.Release();
        return holders;
    }

    unsigned get_RefsCount() const override { return mHolders.Value(); }

    /// Takes a reference, unless the last one is gone. For an object that another thread may be releasing.
    bool AddRefIfHeld() const {
        if (mHolders.Increment() > 1) return true;
        mHolders.Decrement();
        return false;
    }

    /// Whether the owner still has this member.
    bool IsListed() const { return mIsListed; }
    void SetListed(bool listed) { mIsListed = listed; }
    /// Whether it did at the last `MemberList::Remember`.
    bool WasListed() const { return mWasListed; }
    void RememberListed() { mWasListed = mIsListed; }

protected:
    explicit Member(qmx::I_Unknown const& owner) : mOwner(owner) {}

private:
    qmx::I_Unknown const& mOwner;
    mutable qmx::ReferenceCount mHolders;
    bool mIsListed = false;
    bool mWasListed = false;
};

/// Members in an array that their owner can lend. It does not hold them, or the owner would hold itself.
template <class Interface, class Object>
class MemberView {
public:
    using Array = qmx::ArrayOfSmartPtrs<qmx::smart_ptr<Interface>>;
    using Holders = std::vector<qmx::smart_ptr<Object>>;

    MemberView() = default;
    MemberView(MemberView const&) = delete;
    MemberView& operator=(MemberView const&) = delete;
    ~MemberView() { Clear(); }

    Array const* Lent() const {
        mIsLent = true;
        return &mArray;
    }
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

    Holders Holding() const {
        return Where([](Object const&) { return true; });
    }

    Object* Named(std::string_view name) const {
        return FindIf([name](Object const& object) { return SameName(object.Name(), name); });
    }

    /// Null when `candidate` is not one of the members.
    Object* Own(Interface const* candidate) const {
        return FindIf([candidate](Interface const& member) { return &member == candidate; });
    }

    void Assign(Holders const& members) {
        std::unique_lock lock(qmx::LockOfLent(&mArray), std::defer_lock);
        if (mIsLent) lock.lock();
        mArray.Reserve(static_cast<unsigned>(members.size()));
        Clear();
        for (auto const& member : members) {
            mArray.AddItem(member);
            member->Release();
        }
    }

private:
    void Clear() {
        for (auto& entry : mArray) static_cast<void>(entry.detach());
        mArray.SetItemsCount(0);
    }

    Array mArray;
    mutable bool mIsLent = false;
};

/// The members of one kind that an owner has, and those that it had and others still hold.
template <class Interface, class Object>
class MemberList : public MemberView<Interface, Object> {
public:
    /// Makes a member, which `Replace` can list.
    template <class Made = Object, class... Arguments>
    Object* Make(Arguments&&... arguments) {
        return mMembers.emplace_back(std::make_unique<Made>(std::forward<Arguments>(arguments)...)).get();
    }

    void Replace(typename MemberList::Holders const& members) {
        this->Assign(members);
        for (auto const& member : mMembers) member->SetListed(false);
        for (auto const& member : members) member->SetListed(true);
    }

    /// The members, and those that are no longer listed. A rollback may bring them back.
    auto Ever() const {
        return mMembers | std::views::transform([](auto const& member) -> Object& { return *member; });
    }

    auto Former() const {
        return Ever() | std::views::filter([](Object const& member) { return !member.IsListed(); });
    }

    /// The latest of those that are no longer listed.
    Object* FormerNamed(std::string_view name) const {
        for (Object& member : Former() | std::views::reverse) {
            if (SameName(member.Name(), name)) return &member;
        }
        return nullptr;
    }

    /// Notes the present members for `Restore`.
    void Remember() {
        for (auto const& member : mMembers) member->RememberListed();
    }

    /// Lists those again, before the members that came later. Leaves out what was dropped and nobody holds, as somebody
    /// may hold its successor.
    void Restore() {
        typename MemberList::Holders members;
        for (Object& member : Ever()) {
            if (member.WasListed() && (member.IsListed() || member.get_RefsCount() > 0)) members.emplace_back(&member);
        }
        for (Object& member : this->All()) {
            if (!member.WasListed()) members.emplace_back(&member);
        }
        Replace(members);
    }

    /// Lists a member that was dropped or renamed, in place of one that came later and has its name.
    void Return(Object& member) {
        auto const isOther = [&](Object const& other) {
            return !SameName(other.Name(), member.Name()) || (other.get_Id() < 0) != (member.get_Id() < 0);
        };
        typename MemberList::Holders members = this->Where(isOther);
        members.emplace_back(&member);
        Replace(members);
    }

    /// Deletes the members that are neither listed nor held.
    void Sweep() {
        std::erase_if(mMembers, [](auto const& member) { return !member->IsListed() && member->get_RefsCount() == 0; });
    }

private:
    std::vector<std::unique_ptr<Object>> mMembers;
};

}  // namespace kestrimor::engine
