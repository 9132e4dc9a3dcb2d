#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <mutex>
#include <ranges>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Base/ReferenceCount.h"
#include "QMX/publ/Threads/LentArrays.h"
#include "hosts/engine/sqlite/Cell.h"
#include "hosts/engine/sqlite/TransactionHistory.h"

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

    // A rollback gives a member the names back that it has lost, by a renaming or a drop. What is new has lost an empty
    // one.

    void LoseName(std::string name, std::uint64_t moment) { mLostNames.push_back({moment, std::move(name)}); }
    /// The name that the member had when this moment began; null if it has lost none since.
    std::string const* NameLostSince(std::uint64_t moment) const {
        auto const lost = std::ranges::lower_bound(mLostNames, moment, {}, &LostName::moment);
        return lost == mLostNames.end() ? nullptr : &lost->name;
    }
    void ForgetNamesLostSince(std::uint64_t moment) {
        while (NameLostSince(moment)) mLostNames.pop_back();
    }
    bool HasLost(std::string_view name) const {
        return std::ranges::any_of(mLostNames, [name](LostName const& lost) { return SameName(lost.name, name); });
    }
    /// Whether a rollback can give the member a name back.
    bool MayRegainName(TransactionHistory const& history) const {
        std::uint64_t gained = 0;
        for (auto const& [lost, name] : mLostNames) {
            if (!name.empty() && history.CanGoBack(gained, lost)) return true;
            gained = lost;
        }
        return false;
    }

protected:
    explicit Member(qmx::I_Unknown const& owner) : mOwner(owner) {}

private:
    struct LostName {
        std::uint64_t moment;
        std::string name;
    };

    qmx::I_Unknown const& mOwner;
    mutable qmx::ReferenceCount mHolders;
    bool mIsListed = false;
    /// In the order of their moments.
    std::vector<LostName> mLostNames;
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

/// The members of one kind that an owner has, and those that it had and others still hold or a rollback can bring back.
template <class Interface, class Object>
class MemberList : public MemberView<Interface, Object> {
public:
    /// Makes a member, which `Replace` can list.
    template <class Made = Object, class... Arguments>
    Object* Make(Arguments&&... arguments) {
        return mMembers.emplace_back(std::make_unique<Made>(std::forward<Arguments>(arguments)...)).get();
    }

    /// Lists what the owner has at this moment; 0 where no rollback matters.
    void Replace(typename MemberList::Holders const& members, std::uint64_t moment = 0) {
        for (auto const& member : members) {
            // It had no name yet at the last `Replace`.
            if (!member->IsListed() && !mMoments.empty()) member->LoseName({}, mMoments.back());
        }
        for (auto const& member : mMembers) member->SetListed(false);
        for (auto const& member : members) member->SetListed(true);
        try {
            for (Object& member : this->All()) {
                if (!member.IsListed()) member.LoseName(member.Name(), moment);
            }
            this->Assign(members);
            if (moment > 0) mMoments.push_back(moment);
        } catch (...) {
            for (auto const& member : mMembers) member->SetListed(false);
            for (Object& member : this->All()) member.SetListed(true);
            throw;
        }
    }

    /// The members, and those that are no longer listed. A rollback may bring them back.
    auto Ever() const {
        return mMembers | std::views::transform([](auto const& member) -> Object& { return *member; });
    }

    auto Former() const {
        return Ever() | std::views::filter([](Object const& member) { return !member.IsListed(); });
    }

    /// The latest of those.
    template <class Test>
    Object* FindFormer(Test test) const {
        for (Object& member : Former() | std::views::reverse) {
            if (test(member)) return &member;
        }
        return nullptr;
    }

    /// Lists what the owner had when this moment began, by the names of then. Returns whether that changes anything.
    /// With `keepsSuccessors`, what was dropped and nobody holds stays so, as somebody may hold what has its name now.
    bool Undo(std::uint64_t since, bool keepsSuccessors = false) {
        bool isChanged = false;
        for (Object& member : Ever()) {
            std::string const* const name = member.NameLostSince(since);
            bool const isGone = !member.IsListed() && member.get_RefsCount() == 0;
            if (!name || (keepsSuccessors && (isGone || name->empty()))) continue;
            isChanged = true;
            member.SetListed(!name->empty());
            if (member.IsListed()) member.SetName(*name);
        }
        if (isChanged) {
            typename MemberList::Holders members;
            std::set<std::string_view, NameOrder> taken[2];
            for (Object& member : Ever()) {
                // Of two with one name, the later one came in place of the other.
                member.SetListed(member.IsListed() && taken[member.get_Id() < 0].insert(member.Name()).second);
                if (member.IsListed()) members.emplace_back(&member);
            }
            this->Assign(members);
        }
        // Last, as all this is done again where there was no memory for it. `SetName` has added some.
        for (Object& member : Ever()) member.ForgetNamesLostSince(since);
        while (!mMoments.empty() && mMoments.back() >= since) mMoments.pop_back();
        return isChanged;
    }

    /// Drops all members for good, and deletes them unless somebody holds them.
    void Clear() {
        this->Assign({});
        std::erase_if(mMembers, [](auto const& member) { return member->get_RefsCount() == 0; });
        for (Object& member : Ever()) {
            member.SetListed(false);
            member.ForgetNamesLostSince(0);
        }
        mMoments.clear();
    }

    /// Deletes the members that are neither listed nor held, unless a rollback can bring them back.
    void Sweep(TransactionHistory const& history) {
        std::erase_if(mMembers, [&](auto const& member) {
            return !member->IsListed() && member->get_RefsCount() == 0 && !member->MayRegainName(history);
        });
        if (history.InTransaction()) return;
        for (Object& member : Ever()) member.ForgetNamesLostSince(0);
        mMoments.clear();
    }

private:
    std::vector<std::unique_ptr<Object>> mMembers;
    /// Those of each `Replace` in the open transaction that was not taken back.
    std::vector<std::uint64_t> mMoments;
};

}  // namespace kestrimor::engine
