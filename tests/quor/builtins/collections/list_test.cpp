#include <algorithm>
#include <random>

#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/objects/notification.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/inspection/reflection.h"
#include "tests/quor/builtins/collections/fixtures.h"

namespace quor::test {
namespace {

using internal::as_handle;
using internal::class_builder;

Class_Generic derived_list_class() {
    class_builder c("Numbers");
    return c.extends<List<Integer>>().methods_delete<List<Integer>>({"swap"}).unwrap();
}

List_Generic derived_list() { return derived_list_class()().unwrap().as<List_Generic>().unwrap(); }

std::vector<int64_t> numbers_in(Any const& list) {
    std::vector<int64_t> numbers;
    for (Any const& item : list.as<List_Generic>().unwrap().copyItems()) numbers.push_back(Integer::cast(item).value());
    return numbers;
}

TEST(List, NativeAndDerivedListsFollowAVectorThroughRandomChanges) {
    for (List_Generic const& list : {List_Generic(List<Integer>()), derived_list()}) {
        std::mt19937 random(7);
        std::vector<int64_t> model;
        for (int step = 0; step < 600; ++step) {
            int64_t const size = std::ssize(model);
            int64_t const index = static_cast<int64_t>(random() % (2 * size + 5)) - size - 2;
            int64_t const position = index < 0 ? index + size : index;
            int64_t const clamped = std::clamp<int64_t>(position, 0, size);
            bool const inside = position >= 0 && position < size;
            int64_t const value = random() % 9;
            SCOPED_TRACE(step);

            switch (random() % 6) {
                case 0:
                case 1:
                    ASSERT_TRUE(succeeds(list.appendAt(index, value)));
                    model.insert(model.begin() + clamped, value);
                    break;
                case 2:
                    ASSERT_EQ(plain(list.pop(index)), inside ? std::to_string(model[position])
                                                             : "Index out of range: " + std::to_string(position) + ".");
                    if (inside) model.erase(model.begin() + position);
                    break;
                case 3:
                    ASSERT_EQ(list.set(index, value).isError(), !inside);
                    if (inside) model[position] = value;
                    break;
                case 4: {
                    auto const found = std::ranges::find(model, value);
                    ASSERT_EQ(list.indexOf(value), found == model.end() ? -1 : found - model.begin());
                    ASSERT_EQ(list.removeOne(value).isTrue(), found != model.end());
                    if (found != model.end()) model.erase(found);
                    break;
                }
                default: ASSERT_EQ(numbers_in(list.sliced(index)), std::vector(model.begin() + clamped, model.end()));
            }
            ASSERT_EQ(numbers_in(list), model);
            ASSERT_EQ(list.length(), std::ssize(model));
        }
    }
}

TEST(List, EachWayInWordsItsRefusalAndOrdersItsTests) {
    List<Integer> const list = frozen(List<Integer>{1, 2, 3});
    I_MutableSequence_Generic const& sequence = list;
    struct Row {
        Any result;
        char const* message;
    };
    for (auto const& [result, message] : {
             Row{list.append("x"), "[List<Integer>::append] Invalid item: x."},
             Row{list.appendAt(0, "x"), "[List<Integer>::appendAt] Invalid item: x."},
             Row{list.set(0, "x"), "[List<Integer>::set] Invalid item: x."},
             Row{list.swapItemsAt(5, 5), "Index out of range: 5."},
             Row{list.removeAll(9), kFrozen},
             Row{sequence.append("x"), "[List<Integer>::append] An invalid object x."},
             Row{sequence.appendAt(0, "x"), "[List<Integer>::appendAt] An invalid object."},
             Row{sequence.extend(List<Any>{4, "x"}), "[List::extend] The object's type isn't match to list: x."},
             Row{sequence.set(0, "x"), kFrozen},
             Row{sequence.swapItemsAt(2, 2), kFrozen},
             Row{call(list, "append", "x"), "[List<Integer>::append] An invalid item."},
             Row{call(list, "set", 0, "x"), "[List<Integer>::set] An invalid item."},
             Row{call(list, "append", 4), kFrozen},
             Row{call(list, "clear"), kFrozen},
             Row{call(list, "pop"), kFrozen},
         })
        EXPECT_EQ(error_of(result), message);

    EXPECT_TRUE(succeeds(list.set(0, 1)));
    EXPECT_TRUE(succeeds(list.swapItemsAt(2, 2)));
    EXPECT_TRUE(succeeds(sequence.extend(List<Any>())));
    EXPECT_TRUE(succeeds(frozen(List<Any>()).clear()));
    EXPECT_EQ(plain(list), "[1,2,3]");
}

TEST(List, AFrozenOneKeepsItsItemsWhereTheyAre) {
    List<Integer> const list = frozen(List<Integer>{1, 2, 3});
    auto const first = [&] { return list.object<internal::object_value_list>().items_unsafe().data(); };
    Any const* const before = first();
    call(list, "reserve", 1000);
    EXPECT_EQ(first(), before);
}

TEST(List, ScriptExtendCoercesAndTakesAllOrNothing) {
    Any const names = construct("List<String>");
    EXPECT_TRUE(succeeds(call(names, "extend", tuple({123, "b"}))));
    EXPECT_EQ(shown(names), "<List<String> ['123','b']>");
    EXPECT_EQ(error_of(call(names, "append", 1)), "[List<String>::append] An invalid item.");

    Any const numbers = construct("List<Integer>", list({1}));
    EXPECT_EQ(error_of(call(numbers, "extend", list({2, "x"}))),
              "[List<Integer>::extend] An object doesn't match the type-mask: x.");
    EXPECT_TRUE(succeeds(call(numbers, "extend", numbers)));
    EXPECT_EQ(shown(call(numbers, "__add__", tuple({5}))), "<List<Integer> [1,1,5]>");
    EXPECT_EQ(plain(numbers), "[1,1]");
    EXPECT_EQ(error_of(construct("List<Integer>", list({1, "2"}))),
              "[List<Integer>] The item type is incompatible: 2.");
}

TEST(List, CheckedOperationsTrustTheCallerUnlessTheSourceIsUntyped) {
    List<Integer> const numbers{1};
    EXPECT_EQ(error_of(numbers.extendChecked(as_handle<List_Generic>(construct("List<Untyped>", list({2, "x"}))))),
              "[List::extend] Invalid item: x.");
    EXPECT_TRUE(succeeds(numbers.extendChecked(as_handle<I_Iterable_Generic>(tuple({2, 3})))));

    List<String> const names{"a"};
    EXPECT_EQ(error_of(call(numbers, "swap", names)), "[List<Integer>::swap] Elements types mismatch.");
    EXPECT_TRUE(succeeds(numbers.swapChecked(names)));
    EXPECT_EQ(shown(names), "<List<String> [1,2,3]>");
}

TEST(List, MembersFillInTheirDefaults) {
    Any const numbers = list({1, 2, 3, 2, 5});
    EXPECT_EQ(plain(call(numbers, "sliced")), "[1,2,3,2,5]");
    EXPECT_EQ(plain(call(numbers, "sliced", -4, -2)), "[2,3]");
    EXPECT_EQ(plain(call(numbers, "collectReversed")), "[5,2,3,2,1]");
    EXPECT_EQ(call(numbers, "indexOf", 2), 1);
    EXPECT_EQ(call(numbers, "lastIndexOf", 2), 3);
    EXPECT_EQ(call(numbers, "pop"), 5);
    EXPECT_TRUE(succeeds(call(numbers, "removeAt", 0)));
    EXPECT_EQ(call(numbers, "__display__"), "3 items");
    EXPECT_TRUE(succeeds(call(numbers, "removeAt", 1, 10)));
    EXPECT_EQ(plain(numbers), "[2]");
}

TEST(List, AnErrorAmongTheItemsIsAnItem) {
    Any const source = list({1, Error("stored"), 2});
    auto const is_two = [](Any const& item) { return item == 2; };
    EXPECT_EQ(construct("List<Any>", source).propertyValue("__len__"), 3);
    EXPECT_EQ(call(source, "any", closure(is_two)), true);

    List<Any> const numbers;
    EXPECT_TRUE(succeeds(numbers.I_MutableSequence_Generic::extend(as_handle<I_Iterable_Generic>(source))));
    EXPECT_EQ(numbers.length(), 3);
}

TEST(List, ReserveSurvivesAnyCount) {
    Any const numbers = list({1});
    EXPECT_TRUE(succeeds(call(numbers, "reserve", -1)));
    EXPECT_TRUE(BadAlloc::cast(call(numbers, "reserve", INT64_MAX)));
    EXPECT_EQ(plain(numbers), "[1]");
}

TEST(List, TheTypedCastWantsTheVeryElementType) {
    EXPECT_TRUE(List<Integer>::cast(List<Integer>{1}));
    EXPECT_TRUE(List<Integer>::cast(derived_list()));
    EXPECT_FALSE(List<Any>::cast(List<Integer>{1}));
    EXPECT_FALSE(List<Integer>::cast(list({1})));
}

TEST(List, IsRuntimeOnlyWhenItsElementsAre) {
    EXPECT_TRUE(List<Type>::getClass().isAncestor(I_RuntimeOnly::getClass()));
    EXPECT_FALSE(List<Integer>::getClass().isAncestor(I_RuntimeOnly::getClass()));
}

TEST(DerivedList, MustAgreeOnItsElementsAndDecideAboutSwap) {
    EXPECT_EQ(error_of(class_builder("Lazy").extends<List<Integer>>().build()),
              "[Lazy] Need to override or delete the 'swap' method defined into 'List'.");

    class_builder narrower("Narrower");
    narrower.extends<List<Any>, I_Iterable<Integer>>().methods_delete<List<Any>>({"swap"});
    EXPECT_EQ(error_of(narrower.build()),
              "[Narrower] Found incompatible parent classes: I_Iterable<Integer>, List<Any>.");
}

TEST(DerivedList, WatchersHearEachChangeOfTheItemsOnce) {
    List_Generic const numbers = derived_list();
    recorder const heard(numbers);
    recorder const heard_by_items(numbers.rawListUnsafe());

    ASSERT_TRUE(succeeds(numbers.append(5)));
    ASSERT_TRUE(succeeds(numbers.append(6)));
    ASSERT_TRUE(succeeds(numbers.swapItemsAt(0, 1)));
    EXPECT_EQ(heard.take(), (messages{"13 [0,5]", "13 [1,6]", "7 true"}));

    heard_by_items.take();
    notify(numbers, MessageId::RESET);
    EXPECT_EQ(heard.take(), messages{"7"});
    EXPECT_EQ(heard_by_items.take(), messages{"7 true"});
}

TEST(DerivedList, TheWatchMovesWithTheItems) {
    List_Generic const numbers = derived_list();
    List_Generic const first = numbers.rawListUnsafe();
    List<Integer> const second;
    recorder const heard(numbers);

    numbers.setFieldValue("_items", second);
    EXPECT_EQ(heard.take(), (messages{"7 true", "2 _items"}));
    ASSERT_TRUE(succeeds(first.append(1)));
    ASSERT_TRUE(succeeds(second.append(2)));
    EXPECT_EQ(heard.take(), messages{"13 [0,2]"});

    numbers.setFieldValue("_items", first);
    heard.take();
    ASSERT_TRUE(succeeds(first.append(3)));
    EXPECT_EQ(heard.take(), messages{"13 [1,3]"});
}

TEST(DerivedList, NobodyHearsOfAChangeBeforeAllThatIsComputedFromItIsOutdated) {
    auto const length_of = [](List_Generic const& list) {
        return Computed_Generic::createInstance(Computed_Generic::Policy::CACHED,
                                                closure([](List_Generic const& items) { return items.length(); }),
                                                {list});
    };
    List_Generic const numbers = derived_list(), sharing = derived_list(), other = derived_list();
    sharing.setFieldValue("_items", numbers.rawListUnsafe());
    Any const lengths[] = {length_of(numbers), length_of(sharing), length_of(other)};
    std::vector<std::string> seen;
    auto const look = closure([&] { seen.push_back(shown(tuple({lengths[0], lengths[1], lengths[2]}))); });
    (void)look();

    for (List_Generic const& list : {numbers, sharing, other}) list.get()->watch(look);
    for (Any const& length : lengths) length.get()->watch(look);
    ASSERT_TRUE(succeeds(sharing.append(5)));
    EXPECT_EQ(std::exchange(seen, {}), (messages{"(0,0,0)", "(1,1,0)", "(1,1,0)", "(1,1,0)", "(1,1,0)"}));

    internal::raw_list_value(other)->swap(*internal::raw_list_value(numbers));
    EXPECT_EQ(seen, messages(6, "(0,0,1)"));
    for (List_Generic const& list : {numbers, sharing, other}) list.get()->unwatch(look);
}

TEST(DerivedList, EveryInstanceOverTheSameItemsHearsOfTheirChanges) {
    for (char const* copying : {"copyFields", "copyPersistentFields", "cloneFields", "clonePersistentFields",
                                "deepCloneFields", "deepClonePersistentFields"}) {
        SCOPED_TRACE(copying);
        List_Generic const numbers = derived_list();
        auto const copy = as_handle<List_Generic>(call(numbers, copying, numbers));
        bool const is_shared = copy.rawListUnsafe().get() == numbers.rawListUnsafe().get();
        recorder const heard(numbers), heard_by_copy(copy);
        ASSERT_TRUE(succeeds(copy.append(5)));
        EXPECT_EQ(heard_by_copy.take(), messages{"13 [0,5]"});
        EXPECT_EQ(heard.take().size(), is_shared ? 1u : 0u);
    }
}

TEST(DerivedList, HearsOfAChangeOnceHoweverOftenItHasTakenTheItems) {
    List_Generic const numbers = derived_list(), other = derived_list();
    List_Generic const items = numbers.rawListUnsafe();
    for (List_Generic const& owner : {other, numbers, other, numbers}) {
        owner.setFieldValue("_items", List<Integer>());
        owner.setFieldValue("_items", items);
    }
    recorder const heard(numbers), heard_by_other(other);
    ASSERT_TRUE(succeeds(items.append(1)));
    EXPECT_EQ(heard.take(), messages{"13 [0,1]"});
    EXPECT_EQ(heard_by_other.take(), messages{"13 [0,1]"});
}

TEST(DerivedList, TellsItsClassOfAnAssignmentOfAnEqualValue) {
    auto const heard = std::make_shared<messages>();
    class_builder c("Labelled");
    c.extends<List<Integer>>().methods_delete<List<Integer>>({"swap"}).field("label");
    c.watcher(closure([heard](Any const&, int, Any const& value) { heard->push_back(plain(value)); }));
    Any const labelled = c.unwrap()();
    for (int repeat = 0; repeat < 2; ++repeat) labelled.setFieldValue("label", 1);
    EXPECT_EQ(*heard, (messages{"label", "label"}));
}

TEST(DerivedList, LeavesNoWatchBehindAndFreezesItsItems) {
    List_Generic const items = frozen(derived_list()).rawListUnsafe();
    EXPECT_FALSE(items.get()->has_watchers());
    EXPECT_EQ(error_of(items.append(1)), kFrozen);
}

TEST(DerivedList, AnUninitialisedInstanceAnswersWithErrors) {
    auto const bare = as_handle<List_Generic>(derived_list_class().allocateInstance());
    EXPECT_EQ(error_of(bare.append(1)), "[Numbers::append] An invalid object.");
    EXPECT_EQ(error_of(bare.clone()), "[Numbers::copy] An invalid object.");
    EXPECT_EQ(call(bare, "__display__"), "0 items");
    EXPECT_EQ(bare.indexOf(1), -1);
    EXPECT_TRUE(bare.isEmpty());
    EXPECT_THROW(bare.rawListUnsafe(), std::logic_error);
    EXPECT_THROW(bare.sliced(0), std::logic_error);
}

}  // namespace
}  // namespace quor::test
