/*
 * Follows a weak reference through the life of its target, including a release on another thread,
 * and then checks a pointer type that is also an Integer. The weak tests rely on the local
 * `target` holding the last strong reference, so that assigning an empty `Any` frees the list.
 */
#include <thread>

#include "quor/builtins/scalars/RawPointer.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/core/type/Type.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

TEST(WeakRef, ResolvesUntilItsTargetIsReleased) {
    Any target = list({1});
    Any const reference = call_quor("weak_ref", target);
    EXPECT_EQ(WeakRef_Generic::cast(reference).resolve().get(), target.get());
    // A reference made from a reference leads to the original target, not to the reference in
    // between.
    EXPECT_EQ(WeakRef_Generic::createInstance(reference).resolve().get(), target.get());

    target = Any();
    EXPECT_FALSE(WeakRef_Generic::cast(reference).resolve());
}

TEST(WeakRef, GivesTheWholeTargetOrNothingWhileAnotherThreadReleasesIt) {
    // Repeated because the release may fall at a different point of `resolve` in each round.
    for (int round = 0; round < 200; ++round) {
        Any target = list({1, 2});
        WeakRef_Generic const reference = WeakRef_Generic::createInstance(target);
        std::thread releaser([&] { target = Any(); });
        // `held` keeps the list alive for one pass, so its length must still be 2 even if the
        // release happens meanwhile. The loop ends once nothing is left to resolve.
        while (Any const held = reference.resolve()) {
            EXPECT_EQ(held.propertyValue("__len__"), 2);
            std::this_thread::yield();
        }
        releaser.join();
    }
}

TEST(RawPointer, IsAnIntegerThatKnowsItIsAnAddress) {
    RawPointer const pointer = RawPointer::cast(call_quor("RawPointer", 4096));
    ASSERT_TRUE(pointer);
    EXPECT_EQ(pointer.toVoidPtr(), reinterpret_cast<void*>(4096));
    EXPECT_EQ(Integer::cast(pointer).value(), 4096);
    EXPECT_EQ(shown(call_quor("RawPointer", -1)), "-1");
    // The class decides and not the value: a plain 4096 is no RawPointer, while a RawPointer
    // passes as an Integer.
    EXPECT_FALSE(RawPointer::cast(4096));
    EXPECT_TRUE(Option<RawPointer>::getType().matches(pointer));
    EXPECT_FALSE(Option<RawPointer>::getType().matches(4096));
}

}  // namespace
}  // namespace quor::test
