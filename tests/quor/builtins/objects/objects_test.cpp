#include <cmath>

#include "quor/builtins/objects/freezing.h"
#include "quor/builtins/objects/identity.h"
#include "quor/builtins/objects/notification.h"
#include "quor/builtins/objects/watching.h"
#include "quor/builtins/scalars/Boolean.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/class/Field.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/inspection/reflection.h"
#include "tests/quor/builtins/members/fixtures.h"
#include "tests/support/small_stack.h"

namespace quor::test {
namespace {

void poke(Any const& object) { notify(object, MessageId::USER_NOTICE); }

TEST(Identity, IsByContentForValuesAndByObjectForTheRest) {
    auto const answering = [](bool answer) {
        return instance_of(
            [=](class_builder& c) { c.method("__isSame__", closure([=](Any const&, Any const&) { return answer; })); });
    };
    Any const items = list({1}), nan = NAN, denying = answering(false);
    struct Row {
        Any a, b;
        bool plain, raw;
    };
    for (auto const& [a, b, plain, raw] : std::vector<Row>{
             {1000, 1000, true, true},
             {5, 5.0, false, false},
             {"text", u"text", true, true},
             {nan, nan, false, false},
             {Any(), None(), true, true},
             {true, false, false, false},
             {items, items, true, true},
             {items, list({1}), false, false},
             {lazy(weak(items)), items, true, false},
             {denying, denying, false, true},
             {denying, answering(true), true, false},
         }) {
        EXPECT_EQ(call_quor("is_same", a, b), plain) << a << ' ' << b;
        EXPECT_EQ(call_quor("raw_is_same", a, b), raw) << a << ' ' << b;
    }
}

TEST(Identity, EachPairIsComparedOnceAndAnErrorIsNoReasonToAskTheOtherSide) {
    int calls = 0;
    Any answer = false;
    class_builder c("Node");
    c.field("next");
    c.method("__isSame__", closure([&](Any const& self, Any const& other) -> Any {
                 ++calls;
                 Any const next = self.fieldValue("next");
                 return next ? Any(is_same(next, other.fieldValue("next"))) : answer;
             }));
    c.method("__compare__", closure([&](Any const& self, Any const& other) {
                 ++calls;
                 Any const next = self.fieldValue("next");
                 return next && compare_objects_value(next, other.fieldValue("next")) == 0;
             }));
    Class_Generic const node = c.unwrap();
    auto const chain = [&](int length) {
        Any first;
        for (int i = 0; i < length; ++i) {
            Any const added = node();
            added.setFieldValue("next", first);
            first = added;
        }
        return first;
    };

    Any const a = chain(20), b = chain(20);
    calls = 0;
    EXPECT_FALSE(is_same(a, b));
    EXPECT_EQ(calls, 40);

    calls = 0;
    EXPECT_NE(compare_objects_value(a, b), 0);
    EXPECT_LT(calls, 1000);

    answer = Error("no");
    calls = 0;
    EXPECT_FALSE(is_same(chain(1), chain(1)));
    EXPECT_EQ(calls, 1);

    Any const ring = chain(1), other_ring = chain(1);
    for (Any const& object : {ring, other_ring}) object.setFieldValue("next", object);
    EXPECT_FALSE(is_same(ring, other_ring));
    EXPECT_TRUE(is_same(ring, ring));
    for (Any const& object : {ring, other_ring}) object.setFieldValue("next", Any());
}

TEST(Identity, AComparisonOfEverNewObjectsComesToAnEnd) {
    Any const endless = instance_of([](class_builder& c) {
        c.method("__isSame__",
                 closure([](Any const& self, Any const&) { return is_same(class_of(self)(), class_of(self)()); }));
    });
    EXPECT_FALSE(is_same(endless, endless));
}

TEST(Notification, ClassWatchersHearFirstAndAMagicMethodReplacesThemAll) {
    std::string order;
    auto const define = [&](class_builder& c) {
        c.watcher(closure(
            [&order](Any const& self, int id) { order += (self ? " class" : " static") + std::to_string(id); }));
    };
    Any const plain = instance_of(define),
              magic = instance_of([&](class_builder& c) {
                  define(c);
                  c.method("__notifyWatchers__", closure([&](Any const&, int, Any const&) { order += " magic"; }));
              });
    for (Any const& object : {plain, magic}) ASSERT_FALSE(watch(object, closure([&] { order += " own"; })).isError());

    EXPECT_FALSE(call_quor("notify", weak(plain), 255));
    EXPECT_TRUE(Error::cast(call_quor("notify", plain, -1, 0)));
    field_changed(magic, "f");
    raw_notify(lazy(magic), MessageId::RESET);
    independent_method_changed(class_of(plain), "m");
    instance_of(define);
    EXPECT_EQ(order, " class255 own magic class7 own static4 class1");
}

TEST(Watching, EachRegistrationCountsAndAWatcherMayRemoveItself) {
    Any const object = list({});
    int calls = 0;
    I_Callable<None> const count = closure([&] { ++calls; });
    I_Callable<None> const once = closure([&] { calls += unwatch(object, once) ? 100 : 1000; });
    for (auto const& handler : {count, once, count}) EXPECT_FALSE(call_quor("watch", weak(object), handler));

    poke(object);
    poke(object);
    EXPECT_EQ(calls, 104);
    for (bool removed : {true, true, false}) EXPECT_EQ(call_quor("unwatch", lazy(object), count), removed);

    Any const dead = weak(list({}));
    EXPECT_EQ(error_of(watch(dead, count)), "Unable to watch the 'None' object.");
    EXPECT_THAT(error_of(watch(object, closure([](int, int, int) {}))),
                StartsWith("The function must has up to two parameters - id and value: "));
}

TEST(Watching, AnObjectThatAWatcherLetsGoOfEndsOnceAllHaveHeard) {
    static constinit meta_field<Any> const $f{"f"};
    Any object;
    auto const heard_of = [&](auto const& change) {
        object.get()->watch(closure([&] { object = Any(); }));
        recorder const heard(object);
        change();
        return heard.take();
    };

    object = map({});
    EXPECT_THAT(heard_of([&] { call(object, "extend", map({{"a", 1}, {"b", 2}})); }), ElementsAre("9 a", "9 b", "1"));

    object = instance_of([](class_builder& c) {
        c.field($f);
        c.property("p").get_set($f, "edit"_string);
    });
    EXPECT_THAT(heard_of([&] { object.setPropertyValue("p", 1); }),
                ElementsAre("24 edit", "2 f", "5 p", "25 edit", "1"));

    object = Field();
    EXPECT_THAT(heard_of([&] { internal::borrowed<Field>(object.get())->setAnnotation("a", 1); }),
                ElementsAre("2 _annotations", "5 annotations", "1"));
}

TEST(Watching, ASubscriptionAndItsCloneEachOwnOneRegistrationOnTheObjectActuallyWatched) {
    Any const object = list({});
    int calls = 0;
    auto const count = closure([&] { ++calls; });

    Any subscription = call_quor("subscribe", lazy(object), count);
    Any clone = subscription.object<internal::object_value_callable>().clone();
    EXPECT_TRUE(is_same(subscription, clone));
    EXPECT_FALSE(is_same(subscription, subscribe(Any(), count)));

    for (Any* owner : {&subscription, &clone}) {
        poke(object);
        *owner = Any();
    }
    poke(object);
    EXPECT_EQ(calls, 3);

    I_Callable<None> const outliving = subscribe(list({}), count);
    EXPECT_EQ(calls, 4) << "the list announces its end";
    EXPECT_FALSE(outliving(1, 2).isError());
    EXPECT_EQ(calls, 5);
}

TEST(Watching, SubscriptionsMayNestToAnyDepth) {
    I_Callable<None> const count = closure([] {});
    I_Callable<None> nested[2] = {count, count};
    for (int i = 0; i < 10'000; ++i)
        for (auto& subscription : nested) subscription = subscribe(Any(), subscription);
    on_small_stack(512, [&] { EXPECT_NE(compare_objects_value(nested[0], nested[1]), 0); });
}

TEST(Prototypes, PlainFormsFollowStandInsAndMagicMethods) {
    Any const object = freeze(list({})), prototype = "prototype";
    (void)call_quor("set_prototype_of", weak(object), prototype);
    set_prototype_of(object, object);
    EXPECT_EQ(call_quor("prototype_of", lazy(object)), "prototype");
    EXPECT_FALSE(call_quor("raw_prototype_of", weak(object)));
    set_prototype_of(object, None());
    EXPECT_FALSE(prototype_of(object));

    Any const magic = instance_of([](class_builder& c) {
        c.method("__prototype__", closure([](Any const&) { return 1; }));
        c.method("__setPrototype__", closure([](Any const&, Any const&) {}));
    });
    set_prototype_of(magic, prototype);
    EXPECT_FALSE(raw_prototype_of(magic));
    (void)call_quor("raw_set_prototype_of", magic, prototype);
    EXPECT_EQ(raw_prototype_of(magic), "prototype");
    EXPECT_EQ(prototype_of(magic), 1);
}

TEST(Freezing, ReachesWhatAValueStandsForButNotWhatItHolds) {
    Type const& frozen = Frozen::getType();
    int frozen_calls = 0;
    Any const object = instance_of([&](class_builder& c) {
        c.field("held");
        c.method("__freeze__", closure([&](Any const& self) { frozen_calls += frozen.matches(self); }));
    });
    Any const held = list({}), reference = weak(object);
    ASSERT_FALSE(object.setFieldValue("held", held));

    EXPECT_EQ(call_quor("freeze", reference).get(), reference.get());
    EXPECT_EQ(frozen_calls, 1);
    EXPECT_TRUE(frozen.matches(reference) && frozen.matches(Any()));
    EXPECT_FALSE(frozen.matches(held));
    EXPECT_TRUE(frozen.matches(I_Callable_Generic::cast(frozen)(held)));
}

}  // namespace
}  // namespace quor::test
