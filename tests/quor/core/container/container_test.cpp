#include <gmock/gmock.h>

#include <cmath>
#include <map>
#include <random>
#include <set>

#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/scalars/RawPointer.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/builtins/time/Duration.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/hash_of.h"
#include "quor/core/container/key_hash.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_hash_set.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/type/kinds/TypeValue.h"
#include "quor/documents/json/JsonArray.h"
#include "tests/support/recorder.h"

namespace quor {
namespace {

using namespace internal;
using namespace test;
using testing::ElementsAre;

std::string plain(Any const& value) { return format_args({&value, 1}).c_str(); }

/// A class whose instances all hash alike and run `hook` whenever they are hashed or compared.
Class_Generic meddling_class(std::function<void()> const& hook) {
    class_builder c("Meddler");
    c.extends<I_Immutable>();
    c.property("__hash__").getter(closure([hook](Any const&) { return hook(), 1; }));
    c.method(Any::$__compare__, closure([hook](Any const&, Any const&) { return hook(), Ordering(Ordering::EQUAL); }));
    c.method(Any::$__isSame__, closure([hook](Any const&, Any const&) { return hook(), false; }));
    return c.unwrap();
}

Any nested_lists(int depth) {
    Any value = list({});
    while (--depth > 0) value = list({value});
    return value;
}

TEST(ListObject, TellsItsWatchersWhatChanged) {
    auto const items = object_value_list::create({"a", "b"});
    recorder const heard(items);
    items->append("c");
    items->set(0, "z");
    items->set(0, "z");
    items->remove_at(1, 2);
    items->extend({1, 2});
    items->append_at(-100, 0);
    items->swap_items_at(0, -1);
    EXPECT_EQ(plain(items), "[2,z,1,0]");
    items->shrink(1);
    items->clear();
    items->clear();
    EXPECT_THAT(heard.take(),
                ElementsAre("13 [2,c]", "15 [0,a,z]", "14 [1,2]", "12 [1,2]", "13 [0,0]", "7", "14 [1,3]", "11"));
}

TEST(ListObject, ExchangesAndRearrangesItemsInOneStep) {
    auto const items = object_value_list::create({1, 2, 3, 4});
    recorder const heard(items);
    EXPECT_EQ(plain(object_value_list::create(items->splice(1, 2, {"a", "b", "c"}))), "[2,3]");
    EXPECT_EQ(plain(object_value_list::create(items->splice(-2, 100, {}))), "[c,4]");
    EXPECT_EQ(items->splice(100, 1, {"z"}).size(), 0);
    EXPECT_EQ(plain(items), "[1,a,b,z]");

    value_vector const before{1, "a", "b"};
    EXPECT_FALSE(items->rearrange({1, "a", "x"}, {"x", "a", 1}));
    EXPECT_FALSE(items->rearrange(before, {"b", "a", 1}));  // Equal texts, but not the list's own.
    value_vector const own = items->copy_items_unsafe();
    EXPECT_TRUE(items->rearrange({own[0], own[1]}, {own[1], own[0]}));
    EXPECT_EQ(plain(items), "[a,1,b,z]");
    EXPECT_THAT(heard.take(), ElementsAre("7", "14 [3,2]", "7", "7"));
}

TEST(ListObject, CountsNegativeIndexesFromTheEndAndClampsSlices) {
    auto const items = object_value_list::create({1, 2, 1.0, 2});
    EXPECT_EQ(error_of(items->at(-6)), "Index out of range: -2.");
    EXPECT_EQ(items->at_or(4, "none"), "none");
    EXPECT_EQ(plain(items->sliced(-100, -2)), "[1,2]");
    EXPECT_EQ(plain(items->sliced(3, 1)), "[]");
    EXPECT_EQ(items->index_of(1.0), 0);
    EXPECT_EQ(items->last_index_of(2, -2), 1);
    EXPECT_EQ(items->remove_all(1), 2);
}

TEST(ListObject, ReplacesANumberByTheConstantThatHasIt) {
    auto const items = object_value_list::create({1});
    for (Any const& value : {Any(Ordering(Ordering::GREATER)), Any(1), Any(RawPointer(reinterpret_cast<void*>(1)))}) {
        items->set(0, value);
        EXPECT_EQ(items->at(0).get(), value.get());
    }
}

TEST(ListObject, AFrozenListAllowsOnlyWhatChangesNothing) {
    auto const items = object_value_list::create({1000});
    items->freeze();
    EXPECT_FALSE(items->set(0, 1000));
    EXPECT_TRUE(items->extend({}) && items->shrink(1));
    EXPECT_EQ(items->set(0, 1).get(), Error::frozen().get());
    EXPECT_FALSE(items->append(1) || items->clear() || items->reverse());
}

TEST(ListObject, WatchersPredicatesAndComparisonsMayChangeTheList) {
    auto const items = object_value_list::create({1, 2, 3});
    EXPECT_EQ(items->remove_if(closure([&](int n) { return items->append(9), n == 2; })), 1);
    EXPECT_EQ(plain(items), "[1,3,9,9,9]");

    Class_Generic const meddler = meddling_class([&] { items->clear(); });
    EXPECT_FALSE(items->remove_one(meddler()));
    items->append(meddler());
    EXPECT_EQ(error_of(items->set(0, meddler())), "Index out of range: 0.");

    items->watch(closure([&] { items->shrink(0); }));
    items->append(1);
    EXPECT_TRUE(items->is_empty());
    items->unwatch(items->watchers().front());
}

TEST(ListObject, RemovesAnItemThatMovedWhileItWasCompared) {
    auto const items = object_value_list::create();
    Class_Generic const meddler = meddling_class([&] { items->append_at(0, 1); });
    items->append(meddler());
    EXPECT_TRUE(items->remove_one(meddler()));
    EXPECT_EQ(plain(items), "[1]");
}

TEST(ListObject, FindsTheFirstEqualItemButRemovesAnObjectThatCanChangeItself) {
    class_builder c("Equal");
    c.method(Any::$__compare__, closure([](Any const&, Any const&) { return Ordering(Ordering::EQUAL); }));
    Class_Generic const equal = c.unwrap();
    auto const items = object_value_list::create({equal(), equal(), equal()});
    Any const first = items->at(0), second = items->at(1), third = items->at(2);
    EXPECT_EQ(items->index_of(second), 0);
    EXPECT_EQ(items->last_index_of(second), 2);
    EXPECT_TRUE(items->remove_one(second));
    EXPECT_EQ(items->at(0).get(), first.get());
    EXPECT_EQ(items->at(1).get(), third.get());
    EXPECT_TRUE(items->remove_one(second));
    EXPECT_EQ(items->at(0).get(), third.get());

    auto const numbers = object_value_list::create({Decimal(1.5), 2, Decimal(1.5)});
    EXPECT_TRUE(numbers->remove_one(numbers->at(2)));
    EXPECT_EQ(numbers->index_of(2), 0);
}

TEST(TupleObject, DerivesItsElementTypeAndSwapsOnlyWithItsOwnLength) {
    auto const pair = object_value_tuple::create({1, "a"});
    EXPECT_EQ(pair->elements_type().name(), "Integer | String");
    EXPECT_EQ(error_of(pair->swap(*object_value_tuple::create({1}))), "Items counts mismatch.");
    EXPECT_FALSE(pair->swap(*object_value_tuple::create({2, "b"})));
    EXPECT_EQ(shown(pair), "(2,'b')");
}

TEST(MapObject, FollowsAModelThroughRandomChanges) {
    auto const table = object_value_hash_map::create();
    std::map<int, int> model;
    std::mt19937 random(1);
    for (int step = 0; step < 20'000; ++step) {
        int const key = static_cast<int>(random() % (step < 10'000 ? 700 : 12)) * 1024;
        if (random() % 3 == 0) {
            ASSERT_EQ(static_cast<bool>(table->remove(key)), model.erase(key) == 1) << step;
        } else {
            table->set(key, model[key] = step);
        }
    }
    ASSERT_EQ(table->length(), model.size());
    for (auto const& [key, value] : model) EXPECT_EQ(table->get(key), value);
}

TEST(MapObject, KeysAreTheSameWhenHashAndComparisonAgree) {
    struct Row {
        Any a, b;
        bool same;
    };
    for (auto const& [a, b, same] :
         {Row{"é", u"é", true}, Row{1, 1.0, false}, Row{0, 0.0, true}, Row{1, true, false}, Row{NAN, NAN, false},
          Row{Any(), None(), true}, Row{tuple({1}), tuple({1.0}), true}, Row{tuple({1}), tuple({2}), false},
          Row{Decimal(0.5), Decimal::fromString("00,50"), true}, Row{Decimal(2), 2, false},
          Row{tuple({Decimal(0.5), Decimal(2)}), tuple({0.5, 2}), true}, Row{Time(), Time(0, 0, 0), true},
          Row{tuple({"a", Date()}), tuple({u"a", Date(1970, 1, 1)}), true}, Row{"", "\xFF", false},
          Row{u"", "\xFF", false}, Row{"\xFE", "\xFF", false}, Row{-1, UINT64_MAX, false},
          Row{tuple({uint64_t{1} << 63}), tuple({0x1p63}), true}})
        EXPECT_EQ(map({{a, 1}}).object<object_value_hash_map>().contains(b), same) << a << " " << b;
}

TEST(MapObject, NoKindOfKeyCollides) {
    struct Row {
        char const* kind;
        std::function<Any(int)> key;
    };
    auto const frozen = [](Any const& set) { return set.get()->freeze(), set; };
    for (auto const& [kind, key] :
         {Row{"text in wide units",
              [](int i) {
                  // Each row of bits spells the same bytes, in other places.
                  std::u16string text;
                  for (int bit = 1; bit < 1024; bit *= 2) text += i & bit ? u"aa" : u"\u6161";
                  return Any(text);
              }},
          Row{"invalid text", [](int i) { return Any("\xFF" + std::to_string(i)); }},
          Row{"bytes", [](int i) { return Any(String::fromInteger(i).toUtf8()); }},
          Row{"date", [](int i) { return Any(Date(i + 1, 1, 1)); }},
          Row{"date and time", [](int i) { return Any(DateTime(Date(), Time(0, 0, 0, i))); }},
          Row{"time in a zone", [](int i) { return Any(Time(0, 0, 0, 0, i)); }},
          Row{"duration", [](int i) { return Any(Duration(i)); }},
          Row{"decimal", [](int i) { return Any(Decimal::fromString("-0.00000000" + std::to_string(i) + "1")); }},
          Row{"tuple", [](int i) { return tuple({i / 32, tuple({i % 32})}); }},
          Row{"tuple of large numbers", [](int i) { return tuple({INT64_MAX - i}); }},
          Row{"set", [&](int i) { return frozen(object_value_hash_set::create({}, value_vector{i, "a"})); }},
          Row{"set of sets",
              [&](int i) {
                  value_vector parts[2] = {{"a"}, {}};
                  for (int bit = 1; bit < 1024; bit *= 2) parts[i & bit ? 1 : 0].push_back(bit);
                  auto const part = [&](int n) { return frozen(object_value_hash_set::create({}, parts[n])); };
                  return frozen(object_value_hash_set::create({}, value_vector{part(0), part(1)}));
              }},
          Row{"type of a value", [](int i) { return Any(Type(TypeValue(i))); }},
          Row{"difference of types", [](int i) { return Any(Integer::getType().difference(Type(TypeValue(i)))); }},
          Row{"instance", [](int) { return Any(Error("")); }}}) {
        std::set<uint64_t> hashes;
        value_vector alive;
        for (int i = 0; i < 1024; ++i) {
            alive.push_back(key(i));
            hashes.insert(key_hash(alive.back()));
        }
        EXPECT_EQ(hashes.size(), 1024u) << kind;
    }
}

TEST(MapObject, EqualTypesMadeApartAreOneKey) {
    auto const either = [](Any const& a, Any const& b) { return internal::type_union_of_unsafe({a, b}); };
    for (auto const& [a, b] :
         {std::pair{Type(TypeValue(1)), Type(TypeValue(1.0))},
          {either(String::getClass(), Date::getClass()), either(Date::getClass(), String::getClass())},
          {either(TypeValue("a"), TypeValue(2)), either(TypeValue(2), TypeValue("a"))}}) {
        EXPECT_NE(a.get(), b.get());
        EXPECT_EQ(a, b);
        EXPECT_EQ(key_hash(a), key_hash(b)) << a;
    }
}

TEST(MapObject, AKeysOwnCodeMayUseTheMap) {
    auto const table = object_value_hash_map::create();
    int calls = 0;
    Class_Generic const meddler = meddling_class([&] { table->set(--calls, 0); });
    table->set(meddler(), meddler());
    table->set(meddler(), meddler());
    EXPECT_EQ(table->length(), 1U - calls);
}

TEST(MapObject, IsAsBeforeIfItsExtensionFailsMidway) {
    bool fails = false;
    Class_Generic const meddler = meddling_class([&] {
        if (fails) throw std::bad_alloc();
    });
    Any const table = map({{"empty", Any()}, {"none", None()}, {"one", 1}, {meddler(), 0}});
    Any const more = map({{"empty", 2}, {"none", 2}, {"one", 2}, {"new", Any()}, {meddler(), 2}});
    std::string const before = plain(table);
    fails = true;
    EXPECT_TRUE(BadAlloc::is_the_instance(call(table, "extend", more)));
    EXPECT_EQ(plain(table), before);
}

TEST(MapObject, TellsItsWatchersTheKeysThatChanged) {
    auto const table = as_handle<object_value_hash_map::pointer>(map({{"a", 1}}));
    recorder const heard(table);
    table->extend(as_handle<object_value_hash_map::pointer>(map({{"a", 1}, {"b", 2}}))->copy_items());
    table->set("a", 3);
    table->remove("b");
    table->remove("b");
    table->clear();
    EXPECT_THAT(heard.take(), ElementsAre("9 b", "9 a", "10 b", "8"));
}

TEST(SetObject, ReportsEachNewItemOnceAndRefusesErrors) {
    auto const set = object_value_hash_set::create({}, value_vector{1});
    recorder const heard(set);
    set->extend(value_vector{1, 2, 2, 3});
    EXPECT_FALSE(set->insert(Error::unknown()) || set->insert(3));
    set->replace(value_vector{4});
    EXPECT_THAT(heard.take(), ElementsAre("17 2", "17 3", "7"));
    EXPECT_EQ(plain(set), "{4}");
}

TEST(DeepCopy, SharesNoContainerAndNamesWhatItCannotCopy) {
    Any const inner = list({1});
    Any const copy = map({{"k", tuple({inner})}}).object<object_value_hash_map>().deepcopy();
    inner.object<object_value_list>().clear();
    EXPECT_EQ(plain(copy), "{k:([1])}");
    EXPECT_EQ(error_of(object_value_list::create({Type::getClass()})->deepcopy()),
              "Unable to copy child element: <class Type>.");
    EXPECT_EQ(error_of(call(list({None()}), "deepClone")), "Unable to copy child element: .");
    EXPECT_EQ(error_of(call(map({{"k", None()}}), "deepClone")), "Unable to copy child value: none.");
}

TEST(Nesting, EndsWithACycleOrTheStackAndInAText) {
    EXPECT_EQ(plain(nested_lists(200)), std::string(200, '[') + std::string(200, ']'));
    Any const deep = nested_lists(300);
    EXPECT_EQ(compare_objects_value(deep, deep.object<object_value_list>().deepcopy()), 0);

    auto const a = object_value_list::create(), b = object_value_list::create();
    a->append(a);
    b->append(b);
    EXPECT_EQ(plain(a), "[...]");
    for (auto const& [left, right] : {std::pair<Any, Any>{a, b}, {nested_lists(50'000), nested_lists(50'000)}}) {
        EXPECT_THAT(plain(left), testing::HasSubstr("..."));
        EXPECT_NE(compare_objects_value(left, right), 0);
        EXPECT_EQ(error_of(left.object<object_value_list>().deepcopy()), "Recursion detected!");
    }
    a->clear();
    b->clear();
}

TEST(Comparison, OrdersValuesOfEveryKind) {
    class_builder c("Least");
    c.method(Any::$__compare__, closure([](Any const&, Any const&) { return Ordering(Ordering::LESS); }));
    struct Row {
        Any a, b;
        int order;
    };
    for (auto const& [a, b, order] :
         {Row{Any(), None(), 0}, Row{1, 1.0, 0}, Row{2.5, 2, 1}, Row{INT64_MAX, 0x1p63, -1},
          Row{UINT64_MAX, 0x1p64, -1}, Row{NAN, 1, 2}, Row{INFINITY, INFINITY, 0}, Row{false, true, -1},
          Row{9, "1", -1}, Row{None(), 1, 1}, Row{u"\uFFFF", u"\U00010000", -1}, Row{list({3}), list({1, 2}), -1},
          Row{tuple({1, 3}), tuple({1, 2}), 1}, Row{map({{1, 2}, {3, 4}}), map({{3, 4}, {1, 2.0}}), 0},
          Row{5, c.unwrap()(), 1}})
        EXPECT_EQ(compare_objects_value(a, b), order) << a << " " << b;
    EXPECT_EQ(shown(call_quor("compare_objects", 1, 2)), "LESS");
}

TEST(Hash, IsTheValuesBitsOrItsKind) {
    for (auto const& [value, hash] : {std::pair<Any, uint64_t>{true, 1},
                                      {-1, UINT64_MAX},
                                      {1.0, 4607182418800017408},
                                      {"a", 0xaf63dc4c8601ec8c},
                                      {Any(), 16},
                                      {tuple({1}), 11},
                                      {Error::unknown(), 7}})
        EXPECT_EQ(hash_value(value), hash) << value;
    EXPECT_TRUE(BadArgument::cast(call_quor("hash_of", list({}))));
}

TEST(Quoting, EndsAfterSomeHundredCharactersWhateverTheValue) {
    EXPECT_EQ(quoted(list({"a", 1})), shown(list({"a", 1})));
    value_vector items;
    for (int i = 0; i < 1000; ++i) items.push_back("item");
    for (Any const& value :
         {Any(std::string(5000, 'x')), Any(std::u16string(5000, u'x')), Any(String(std::string(5000, 'x')).toUtf8()),
          Any(object_value_list::create(items)), tuple({object_value_tuple::create(items), 1}),
          Any(JsonArray::tryFrom(object_value_list::create(items)).unwrap().unwrap())}) {
        std::string const text = quoted(value);
        EXPECT_TRUE(text.size() < 300 && text.ends_with("...")) << text;
        EXPECT_LT(error_of(value.propertyValue("missing")).size(), 400u);
    }
}

TEST(Display, QuotesTextsAndNamesCollections) {
    EXPECT_EQ(shown(list({"a", .5, None(), true, tuple({1, 2}), map({{"k", -3}})})),
              "<List<Any> ['a',.5,none,true,(1,2),<HashMap<I_Immutable, Any> {'k':-3}>]>");
    EXPECT_EQ(shown(closure([](String const&) { return true; })), "<function ( s: String ) -> Boolean>");
}

}  // namespace
}  // namespace quor
