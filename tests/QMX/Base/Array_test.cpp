/*
 * Tests the containers and helpers that manage storage and lifetime: arrays of values, pointers
 * and smart pointers, zero-filled buffers and singletons. Ownership is checked by counting live
 * objects and references after each step.
 */
#include "QMX/publ/Base/Array.h"

#include <memory>
#include <stdexcept>

#include "QMX/publ/Base/MemPtr.h"
#include "QMX/publ/Base/Singleton.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

using testing::ElementsAre;

struct Counted {
    Counted() { ++alive; }
    ~Counted() { --alive; }

    // Shared by the tests here, which compare it with absolute numbers and so rely on each other
    // to bring it back to zero. Copying a Counted would upset it, as only the default constructor
    // adds to it.
    static inline int alive = 0;
};

template <class Item, class Policy>
std::vector<Item> Items(Array<Item, Policy> const& array) {
    return {array.begin(), array.end()};
}

TEST(Array, GrowsToTenAndThenDoubles) {
    ArrayOfSimples<unsigned> array;
    std::vector<unsigned> capacities{array.get_Capacity()};
    // The 1st, 11th and 21st items find the array full, so 21 additions are just enough to reach
    // 40.
    for (unsigned n = 0; n < 21; ++n) {
        array.AddItem(n);
        if (array.get_Capacity() != capacities.back()) capacities.push_back(array.get_Capacity());
    }
    EXPECT_THAT(capacities, ElementsAre(0, 10, 20, 40));
}

TEST(Array, CountsPositionsFromOne) {
    ArrayOfStrings array(1);
    array.AddItem("b");
    // Position 0 puts an item in front, and one past the end appends it. The contents go from b to
    // a b, a b d, a b c d and, with the copied first item, a b c d a. Removing at 0 or 6 then
    // changes nothing, since positions run from 1 to 5.
    array.InsertAfterAt("a", 0);
    array.InsertAfterAt("d", 99);
    array.InsertAfterAt("c", 2);
    array.AddItem(array.ItemAt(1));
    array.RemoveItemAt(0);
    array.RemoveItemAt(6);
    EXPECT_THAT(Items(array), ElementsAre("a", "b", "c", "d", "a"));
    EXPECT_EQ(array.FindIndex("a"), 1u);
    // No item has position 0, which leaves it free to mean "not found".
    EXPECT_EQ(array.FindIndex("z"), 0u);

    array.RemoveItem("a");
    array.Resize(2);
    EXPECT_THAT(Items(array), ElementsAre("b", "c"));
    EXPECT_EQ(array.get_Capacity(), 2u);
}

TEST(Array, AnOwnerDeletesEveryPointerThatLeavesItUnlessAskedToKeepIt) {
    {
        ArrayOfPtrs<Counted*> owner(10, kOwnItems);
        for (int n = 0; n < 6; ++n) owner.AddItem(std::make_unique<Counted>().release());
        // The temporary copy does not own the pointers, so disposing of its items deletes nothing.
        ArrayOfPtrs<Counted*>(owner).DisposeItems();
        EXPECT_EQ(Counted::alive, 6);

        // Of six objects, one leaves the array undeleted and is held by kept, and one is deleted,
        // so five live. Resize(2) deletes two of the remaining four, leaving two and the kept one.
        std::unique_ptr<Counted> const kept(owner.ItemAt(1));
        owner.RemoveItem(kept.get(), true);
        owner.RemoveItemAt(1);
        EXPECT_EQ(Counted::alive, 5);
        owner.Resize(2);
        EXPECT_EQ(Counted::alive, 3);
    }
    EXPECT_EQ(Counted::alive, 0);
}

TEST(ArrayOfSmartPtrs, HoldsOneReferenceInEachSlot) {
    auto const object = make_smart<Implements<>>();
    ArrayOfSmartPtrs<smart_ptr<I_Unknown>> array;
    array.AddItem(object);
    array.SetItemsCount(3);
    EXPECT_THAT(Items(array), ElementsAre(object, nullptr, nullptr));

    auto const copy = array;
    // The three references are object, the array's first slot and the copy's. Emptying the array
    // gives up only its own.
    EXPECT_EQ(object->get_RefsCount(), 3u);
    array.SetItemsCount(0);
    EXPECT_EQ(object->get_RefsCount(), 2u);
}

TEST(MemPtr, EveryAllocationIsZeroFilled) {
    MemPtr<UChar> buffer(2);
    // Leaves a mark that would show if the next allocation carried old contents over.
    buffer.get()[1] = 'x';
    buffer.Allocate(3);
    EXPECT_THAT(std::vector(buffer.get(), buffer.get() + buffer.get_Count()), ElementsAre(0, 0, 0));
    buffer.Allocate(0);
    EXPECT_EQ(buffer.get(), nullptr);
}

struct Service : Singleton<Service>, Counted {
    Service() {
        // The flag is reset before the throw, so the next attempt succeeds. The Counted base is
        // already built by then and is destroyed again, which takes its count back.
        if (std::exchange(failsOnce, false)) throw std::runtime_error("not yet");
    }

    static inline bool failsOnce = false;
};

TEST(Singleton, IsMadeAgainAfterAFailureOrACleanUp) {
    Service::failsOnce = true;
    EXPECT_THROW(Service::Instance(), std::runtime_error);
    // The second round shows that an instance can be made again after a clean-up, and the repeated
    // CleanUp() that it does no harm without an instance.
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(&Service::Instance(), &Service::Instance());
        EXPECT_EQ(Counted::alive, 1);
        Service::CleanUp();
        Service::CleanUp();
        EXPECT_EQ(Counted::alive, 0);
    }
}

}  // namespace
}  // namespace qmx::test
