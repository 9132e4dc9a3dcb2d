/*
 * Checks that a built-in map and a scripted class with just the abstract map members give the same
 * answers to lookups, iteration and type tests. The scripted class forwards `contains`, `get` and
 * `keys` to another map, so its length, values, pairs and iterator come from inherited members
 * built on those. Sets get a shorter check of their length, emptiness and element type, again once
 * natively and once scripted.
 */
#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/builtins/protocols/collections/I_Set.h"
#include "tests/quor/builtins/protocols/scripted.h"

namespace quor::test {
namespace {

using internal::class_builder;

/// A map from strings to integers that has only the abstract members, and answers from `entries`.
Any scripted_map(Any const& entries) {
    I_Map_Generic const source = I_Map_Generic::cast(entries);
    return instance_of("Table", [&](class_builder& c) {
        c.extends<I_Map<String, Integer>>();
        c.method("contains", closure([source](Any const&, Any const& key) { return source.contains(key); }))
            .overrides<I_Map_Generic>();
        c.method("get", closure([source](Any const&, Any const& key, Any const& def) { return source.get(key, def); }))
            .overrides<I_Map_Generic>();
        c.property("keys").getter(closure([source](Any const&) { return source.keys(); })).overrides<I_Map_Generic>();
        c.property("keysType").getter(closure([](Any const&) { return String::getType(); })).overrides<I_Map_Generic>();
        c.property("valuesType")
            .getter(closure([](Any const&) { return Integer::getType(); }))
            .overrides<I_Map_Generic>();
    });
}

TEST(Map, AHashMapAndAClassWithOnlyTheAbstractMembersAnswerAlike) {
    I_Map_Generic const native = I_Map_Generic::createInstance(String::getType(), Integer::getType());
    native.setUnsafe("a", 1);
    native.setUnsafe("b", 2);
    // Setting an existing key leaves its first value in place: the checks below expect a length of
    // 2 and still 1 under "a".
    native.setUnsafe("a", 3);
    for (I_Map_Generic const& m : {native, I_Map_Generic::cast(scripted_map(native))}) {
        SCOPED_TRACE(shown(m));
        // A key that is missing or of the wrong type, such as a list, yields the default 5 and no
        // error.
        EXPECT_EQ(items(list({m.length(), m.get("a"), m.get("z", 5), m.get(list({}), 5)})), "2,1,5,5");
        EXPECT_TRUE(is_none(m.get("z")));
        EXPECT_EQ(items(list({m.isEmpty(), m.contains("b"), m.contains("z"), m.contains(Any())})),
                  items(list({false, true, false, false})));
        EXPECT_EQ(items(m.keys()), "'a','b'");
        EXPECT_EQ(shown(m.values()), "<List<Integer> [1,2]>");

        std::string pairs;
        for (auto const& pair : I_Map<String, Integer>::cast(m)) pairs += shown(pair.at<0>()) + shown(pair.at<1>());
        EXPECT_EQ(pairs, "'a'1'b'2");

        // The value type may be wider than the map's own, so Integer values pass as `I_Immutable`,
        // but a map with String keys is no map with Integer keys, even when its values may be
        // anything.
        EXPECT_TRUE(type("I_Map<String, I_Immutable>").matches(m));
        EXPECT_FALSE(type("I_Map<Integer, Any>").matches(m));
        EXPECT_FALSE((I_Map<Integer, Any>::cast(m)));
    }
}

TEST(Map, TheInheritedIteratorWalksASnapshot) {
    I_Map_Generic const entries = I_Map_Generic::cast(map({{"a", 1}}));
    I_Iterator_Generic const pairs = iterable(scripted_map(entries)).iter();
    // The entry is added after `iter` but before the first `next`, so an iterator that read the
    // keys lazily would give a second pair and not the end.
    entries.setUnsafe("b", 2);
    EXPECT_EQ(items(pairs.next()), "'a',1");
    EXPECT_TRUE(StopIteration::cast(pairs.next()));
}

TEST(Map, ValuesRefusesAValueOfAnotherType) {
    // The class declares Integer values while its source holds a text. `values` builds a typed
    // list, so it must fail on that item; the message carries the name of the scripted class.
    EXPECT_EQ(error_of(scripted_map(map({{"a", "text"}})).propertyValue("values")),
              "[Table::values] Unable to cast value: text.");
}

TEST(Set, IsMeasuredAndTypedByItsElements) {
    I_Set_Generic const native = I_Set_Generic::createInstance(String::getType());
    EXPECT_TRUE(native.isEmpty().isTrue());
    native.insertUnsafe("a");
    EXPECT_EQ(shown(native.length()), "1");
    EXPECT_TRUE(I_Set<String>::getType().matches(native));
    EXPECT_FALSE(I_Set<Integer>::getType().matches(native));
    // Matching elements are not enough: a list of strings is no set of strings.
    EXPECT_FALSE(I_Set<String>::getType().matches(typed_list(String::getType(), {"a"})));

    Any const scripted = instance_of("Three", [](class_builder& c) {
        c.extends<I_Set<Integer>>();
        c.method("iter", closure([](Any const&) -> I_Iterator_Generic { return generator_of({1, 2, 3}); }))
            .overrides<I_Set_Generic>();
        c.method("contains", closure([](Any const&, Any const&) { return true; })).overrides<I_Set_Generic>();
        c.property("__len__").getter(closure([](Any const&) { return Integer(3); })).overrides<I_Set_Generic>();
    });
    // `isEmpty` is not among the members defined above, so the inherited one has to work out false
    // for a set of length 3.
    EXPECT_EQ(shown(I_Set<Integer>::cast(scripted).isEmpty()), shown(false));
}

}  // namespace
}  // namespace quor::test
