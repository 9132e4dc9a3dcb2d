/*
 * Tests the object layer below the handles: shared values, release, watchers, prototypes, dynamic
 * members, items loaded on demand and member names. Many cases tie an object's lifetime to a weak
 * reference, drop the last strong handle and then see whether the weak one still resolves. Others
 * build small classes with `class_builder`, whose closures count calls or change their answer
 * between two steps. The order of the steps therefore matters, because a temporary handle left
 * alive would change the outcome.
 */
#include <gmock/gmock.h>

#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/object/object_value_external.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "quor/core/type/Type.h"
#include "tests/support/recorder.h"

namespace quor {
namespace {

using namespace internal;
using namespace test;
using testing::ElementsAre;

// The entry number under which `raw_entry` takes a finalizer in the Phoenix case.
constexpr int kFinalizerEntry = 15;

// A Result holds either a value or an error in a single pointer, without a separate flag.
static_assert(sizeof(String) == sizeof(void*) && sizeof(Class<Type>) == sizeof(void*) &&
              sizeof(Result<String>) == sizeof(void*));

TEST(Any, SharesTheCommonValuesAndNeverCountsThem) {
    for (auto [a, b] : {std::pair<Any, Any>{-128, -128L}, {255, 255U}, {0.0, -0.0}, {true, true}, {"", String()}}) {
        EXPECT_EQ(a.get(), b.get()) << a;
        // These releases match no reference that was taken. A counted object would be destroyed by
        // them, but the shared ones must survive.
        for (int i = 0; i < 3; ++i) a.get()->release();
        EXPECT_EQ(weak_hold(a.get()).resolve().get(), a.get()) << a;
    }
    // 255 is shared and 256 is not, so two handles made from 256 hold separate objects.
    EXPECT_NE(Any(256).get(), Any(256).get());
}

TEST(Any, ThrowsWhenAnObjectCannotBeAllocated) {
    // With a 64-bit `size_t`, 32 + (2^62 - 1) * 8 would wrap round to 24, and so small a request
    // would succeed. The size calculation has to notice the overflow.
    EXPECT_THROW(allocate_object(size_with_tail(32, SIZE_MAX / 4, 8)), std::bad_alloc);
    // An allocation failure inside a called closure comes back as the shared `BadAlloc` value, not
    // as an exception.
    EXPECT_EQ(closure([] { value_vector().reserve(SIZE_MAX / 2); })().get(), BadAlloc().get());
}

TEST(Release, TellsTheWatchersOfAContainerAndThenEndsItsWeakReferences) {
    Any items = list({1});
    recorder const heard(items);
    auto const weak = object_value_weak_ref::create(items);
    // A weak reference made from another one resolves to the list itself, not to the reference in
    // between.
    EXPECT_EQ(object_value_weak_ref::create(weak)->resolve().get(), items.get());

    // Drops the last strong handle. Neither the recorder nor the weak reference may keep the list
    // alive.
    items = Any();
    EXPECT_THAT(heard.take(), ElementsAre("1"));
    EXPECT_FALSE(weak->resolve());
}

TEST(Release, AnInheritedFinalizerMayReviveItsInstanceAndRunsAgainAtTheNextRelease) {
    Any kept;
    int runs = 0;
    class_builder c("Phoenix");
    c.raw_entry({kFinalizerEntry, closure([&](Any const& self) {
                     // Only the first run stores `self`, which revives the instance. The second
                     // run leaves it alone, so the next release is final.
                     if (++runs == 1) kept = self;
                 })});
    // The finalizer belongs to the parent class, so release has to find it through inheritance.
    Any instance = class_builder("Fledgling").extends(c.unwrap()).unwrap()();
    auto const weak = object_value_weak_ref::create(instance);

    instance = Any();
    EXPECT_EQ(runs, 1);
    // A revived instance keeps its existing weak references, which end only with the second
    // release.
    EXPECT_TRUE(weak->resolve());
    kept = Any();
    EXPECT_EQ(runs, 2);
    EXPECT_FALSE(weak->resolve());
}

TEST(Release, AChainOfAnyLengthGoesWithoutOverflowingTheStack) {
    Any chain = list({});
    weak_hold const innermost(chain.get());
    for (int i = 0; i < 300'000; ++i) {
        // Links alternate between a list item, a map value and a prototype, so each kind of
        // ownership must be released without recursion. 1000 lies outside the shared integers, so
        // this link is an object of its own that can carry a prototype.
        Any link = i % 3 == 0 ? list({chain}) : i % 3 == 1 ? map({{1, chain}}) : Any(1000);
        if (i % 3 == 2) link.get()->set_prototype(chain);
        chain = link;
    }
    chain = Any();
    // The innermost list goes last, so its end shows that the whole chain was released.
    EXPECT_FALSE(innermost.resolve());
}

TEST(Watchers, AnInstanceIsCalledByItsParameterCountAndSkippedWhenThatFails) {
    std::vector<std::string> heard;
    Any count = 1;
    class_builder c("Listener");
    c.property("parameterCount").getter(closure([&](Any const&) { return count; }));
    c.method("call", closure([&](Any const&, Any const& arguments) { heard.push_back(shown(arguments)); }));
    auto const items = object_value_list::create();
    // The instance is a temporary, so the list has to keep its watcher alive.
    items->watch(c.unwrap()());

    items->append(1);
    // The getter reads `count` at each notification. It now yields an error, so the second append
    // must pass over the watcher and still complete.
    count = Error::unknown();
    items->append(2);
    EXPECT_THAT(heard, ElementsAre("<List<Any> [13]>"));
}

TEST(Cast, FollowsWeakReferencesAndPrototypesAndEndsOnACycle) {
    Any const text = "text";
    Any const first = list({}), second = list({}), third = list({});
    first.get()->set_prototype(second);
    second.get()->set_prototype(object_value_weak_ref::create(text));
    // The path runs from the weak reference to `first`, on to its prototype `second`, and through
    // another weak reference to the text.
    EXPECT_EQ(String::cast(object_value_weak_ref::create(first)).get(), text.get());

    // `second` and `third` now point at each other, so casts, type matches and property lookups
    // must each notice the cycle and stop.
    second.get()->set_prototype(third);
    third.get()->set_prototype(second);
    EXPECT_FALSE(String::cast(first));
    EXPECT_FALSE(String::getType().matches(first));
    EXPECT_THAT(error_of(first.propertyValue("nosuch")), testing::StartsWith("The property 'nosuch' not found"));
    // Breaks the cycle, since objects that hold each other by counted references would never be
    // released.
    third.get()->set_prototype({});
}

TEST(DynamicMembers, AnAbsentNameIsMarkedRemovedOnceAndAFrozenObjectRefusesChanges) {
    Any const object = list({});
    object_value& own = *object.get();
    EXPECT_TRUE(own.insert_property_value_unsafe("answer", 42));
    EXPECT_EQ(own.dynamic_property_value("answer"), 42);
    // The first call removes the value, the second marks the now absent name as removed, and the
    // third finds the mark and changes nothing.
    for (bool const changed : {true, true, false}) EXPECT_EQ(own.remove_property("answer"), changed);
    EXPECT_FALSE(own.dynamic_property("answer"));

    own.freeze();
    EXPECT_FALSE(own.insert_method("f", closure([] {})));
    // On a frozen object the refusal is a false result, not an exception.
    EXPECT_FALSE(own.remove_method("f"));
}

TEST(ExternalItem, IsLoadedOnceAndStaysAfterAFailedLoad) {
    int loads = 0;
    class_builder c("Store");
    c.method("loadObject", closure([&](Any const&, int64_t key) -> Any {
                 // The first load fails and later ones give twice the key, so 500 becomes 1000.
                 if (++loads == 1) return Error("Not now.");
                 return key * 2;
             }));
    Any const owner = c.unwrap()();
    auto const items = object_value_list::create({make_object<object_value_external>(owner, 500, false)});

    EXPECT_EQ(error_of(items->at(0)), "Not now.");
    EXPECT_EQ(items->at(0), 1000);
    EXPECT_EQ(items->at(-1), 1000);
    // The failure was not stored, so the second access loaded again. `at(-1)` is the same slot and
    // uses the stored value.
    EXPECT_EQ(loads, 2);
}

TEST(ExternalItem, IsRemovedByItsValueAndKeepsItsPairWhenItFailsToLoad) {
    class_builder c("Store");
    c.method("loadObject", closure([](Any const&, int64_t key) { return key < 0 ? Error("Lost.") : Any(key); }));
    Any const owner = c.unwrap()();
    auto const item = [&](int64_t key) -> Any { return make_object<object_value_external>(owner, key, false); };

    auto const items = object_value_list::create({item(-1), item(500), 7});
    // The search compares loaded values. It must step over the first item, which fails to load,
    // and remove the second, so that 7 moves from index 2 to 1.
    EXPECT_TRUE(items->remove_one(500));
    EXPECT_EQ(items->at(1), 7);
    EXPECT_THAT(shown(map({{"k", item(-1)}})), testing::HasSubstr("{'k':<Error Lost.>}"));
}

TEST(RawListValue, OutlivesTheFieldThatHeldIt) {
    class_builder c("Holder");
    c.field("_items");
    Any const holder = c.unwrap()();
    holder.setFieldValue("_items", list({"kept"}));
    auto const items = raw_list_value(holder);
    // `items` has to own a reference by now, because this assignment drops the field's. The field
    // then holds no list, so a new request gives nothing.
    holder.setFieldValue("_items", 0);
    EXPECT_EQ(items->at(0), "kept");
    EXPECT_FALSE(raw_list_value(holder));
}

TEST(MemberNames, AreTheSameWhateverTheyWereMadeFrom) {
    meta_method<Any> const key{"größe"};
    // One name comes from a UTF-8 literal and the other from UTF-16 text, yet they must count as
    // the same name. Case still matters.
    EXPECT_TRUE(meta_method_untyped(key) == meta_method_untyped(String(u"größe")));
    EXPECT_FALSE(meta_method_untyped(key) == meta_method_untyped("Größe"));
    EXPECT_EQ(error_of(key(5)), "Integer: Method not found: größe");
}

TEST(MemberNames, AreForgottenAfterALookupUnlessAMemberTookThem) {
    auto const name_after = [](char const* text, auto const& use) {
        sought_method const sought(text);
        use(meta_method_untyped(sought));
        // The name is read while `sought` is alive, and the returned String outlives it.
        return meta_method_untyped(sought).name();
    };
    String const unknown = name_after("neverDefined", [](auto) {});
    EXPECT_FALSE(unknown.get()->is_static());
    EXPECT_EQ(unknown, "neverDefined");

    Any const object = list({});
    String const taken = name_after("definedMeanwhile",
                                    [&](auto name) { object.get()->insert_method(name, closure([] { return 1; })); });
    // Inserting a member during the lookup makes the name permanent, since the member goes on
    // using it after `sought` has ended.
    EXPECT_TRUE(taken.get()->is_static());
    EXPECT_TRUE(object.get()->dynamic_method("definedMeanwhile"));
}

}  // namespace
}  // namespace quor
