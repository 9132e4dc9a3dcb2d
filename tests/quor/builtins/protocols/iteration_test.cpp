/*
 * Checks how values are walked by C++ range loops, by iterator objects whose `next` ends with
 * `StopIteration`, and by generators, and then the queries built on iteration: `contains`, `any`
 * and `compareElements`. Errors travel two ways: `next` returns them as values, while a range loop
 * throws them and `thrown_by` turns them back into a message. `steps` makes a fixed number of
 * `next` calls, so a test can also see what an iterator answers after its end or after an error.
 */
#include "quor/builtins/collections/Range.h"
#include "quor/builtins/iteration/SequenceIterator.h"
#include "quor/builtins/protocols/collections/I_Set.h"
#include "quor/core/bytes/ByteArray.h"
#include "tests/quor/builtins/protocols/scripted.h"

namespace quor::test {
namespace {

using internal::class_builder;
using internal::object_value_list;

/// What the next `count` calls of `next` give.
std::string steps(Any const& iterator, int count) {
    std::string text;
    while (count-- > 0) {
        Any const step = call(iterator, "next");
        // A failed step does not end the count, so a generator of 1 and an error, asked three
        // times, gives "1;", the message and then "end;".
        text += (StopIteration::cast(step) ? "end" : Error::cast(step) ? error_of(step) : shown(step)) + ";";
    }
    return text;
}

TEST(Iteration, BuiltInCollectionsYieldTheirElementsToLoopsAndIterators) {
    struct Row {
        Any collection;
        char const* element;
        char const* expected;
    };
    I_Set_Generic const set = I_Set_Generic::createInstance(String::getType());
    set.insertUnsafe("x");
    // The repeated value must not add a second element; the expected text below holds one 'x'.
    set.insertUnsafe("x");
    // Bytes are unsigned, so 0xff reads as 255, and a text yields UTF-16 units, so U+1F600 takes
    // two of them, 55357 and 56832.
    for (auto const& [collection, element, expected] :
         {Row{"\xff\x01"_bytea, "UInt8", "255;1;"}, Row{"a\U0001F600", "UInt16", "97;55357;56832;"},
          Row{list({1, "a"}), "Any", "1;'a';"}, Row{tuple({1, 2}), "Integer", "1;2;"}, Row{set, "String", "'x';"}}) {
        std::string looped;
        int count = 0;
        for (Any const& item : iterable(collection)) looped += shown(item) + ";", ++count;
        EXPECT_EQ(looped, expected);
        // One step more than there are elements shows that the end follows directly after the last
        // one.
        EXPECT_EQ(steps(iterable(collection).iter(), count + 1), looped + "end;");
        EXPECT_EQ(type_name(iterable(collection).elementsType()), element);
    }
    EXPECT_EQ(thrown_by([] { internal::as_handle<I_Iterable_Generic>(5).iter(); }), "Integer: Method not found: iter");
}

TEST(Iteration, IterWalksASnapshotButASequenceIteratorSeesChanges) {
    Any const numbers = list({1, 2, 3});
    Any const snapshot = iterable(numbers).iter();
    Any const live = SequenceIterator<Any>::getClass()(numbers);
    EXPECT_EQ(shown(live.propertyValue("__len__")), "3");

    (void)numbers.object<object_value_list>().set(1, 20);
    numbers.object<object_value_list>().pop(-1);
    EXPECT_EQ(steps(snapshot, 4), "1;2;3;end;");
    // The live iterator still counts three items although the list is now 1, 20. Its third step
    // reads index 2, gives that error once, and the iterator is then exhausted with length 0.
    EXPECT_EQ(steps(live, 4), "1;20;Index out of range: 2.;end;");
    EXPECT_EQ(shown(live.propertyValue("__len__")), "0");

    // Initialising again replaces the sequence but keeps the position: three steps have been
    // taken, so the walk goes on at index 3, which holds 4.
    call(live, "__init__", list({1, 2, 3, 4}));
    EXPECT_EQ(steps(live, 2), "4;end;");
    EXPECT_EQ(call(live, "iter").get(), live.get());
}

TEST(Iteration, IteratorsThatWereNeverInitialisedAreExhausted) {
    // `allocateInstance` leaves `__init__` out, so there is no sequence or function to read yet,
    // and `next` must still answer.
    Any const walker = SequenceIterator<Any>::getClass().allocateInstance();
    EXPECT_EQ(steps(walker, 1), "end;");
    EXPECT_EQ(shown(walker.propertyValue("__len__")), "0");
    EXPECT_EQ(steps(Generator<Any>::getClass().allocateInstance(), 2), "end;end;");
}

TEST(Generator, GivesItsFirstErrorOnceAndIsThenExhausted) {
    // The closure could still give 3 after the error, but the generator no longer passes it on.
    EXPECT_EQ(steps(generator_of({1, 2, Error("broken"), 3}), 5), "1;2;broken;end;end;");

    Any const ones = Generator_Generic::make(closure([] { return Integer(1); }));
    EXPECT_TRUE(type("I_Iterator<Integer>").matches(ones));
    EXPECT_FALSE(type("I_Iterator<String>").matches(ones));
    EXPECT_EQ(I_Iterator<Integer>::cast(lazy(ones)).next().unwrap().value(), 1);
    call(ones, "__init__", closure([] { return 2; }));
    EXPECT_EQ(steps(ones, 1), "2;");
}

TEST(Iteration, ALoopCoercesItemsAndThrowsWhatCutsItShort) {
    std::string seen;
    auto const walk = [&](std::vector<Any> results) {
        // `seen` is shared by the calls of `walk`, so it is cleared first; afterwards it holds the
        // items that reached the loop body before anything was thrown.
        seen.clear();
        return thrown_by([&] {
            for (Integer const number : I_Iterable<Integer>::cast(generator_of(results)))
                seen += std::to_string(number.value());
        });
    };
    // `thrown_by` gives an empty value when nothing is thrown, which `error_of` describes with a
    // text that starts with "no error".
    EXPECT_TRUE(walk({1, "2", lazy(3)}).starts_with("no error"));
    EXPECT_EQ(seen, "123");
    EXPECT_EQ(walk({1, Error("broken"), 3}), "broken");
    EXPECT_EQ(seen, "1");
    EXPECT_TRUE(walk({1, list({}), 3}).starts_with("Unable to coerce value"));
    EXPECT_EQ(seen, "1");
}

TEST(Iteration, ALoopOverATypedListWalksACopy) {
    class_builder numbers("Numbers");
    numbers.extends<List<Integer>>().methods_delete<List<Integer>>({"swap"});
    for (Any const& value : {Any(List<Integer>()), Any(numbers.unwrap()())}) {
        auto const list = List<Integer>::cast(value);
        ASSERT_FALSE(list.extend(List<Integer>{1, 2, 3}).isError());
        std::string seen;
        // The body removes the front item while the loop runs. On the live list, index 1 would
        // hold 3 after the first pop and 2 would be skipped; on a copy each number meets its own
        // popped twin, giving "112233".
        for (Integer const number : list) seen += shown(number) + shown(list.pop(0));
        EXPECT_EQ(seen, "112233");
    }
}

TEST(Iteration, ALoopOverAListReadsItsItemsAsItsClassDoes) {
    class_builder doubled("Doubled");
    doubled.extends<List<Integer>>().methods_delete<List<Integer>>({"swap"});
    doubled
        .method("at", closure([](List_Generic const& self, int64_t index) {
                    // Reading the raw storage gives the undoubled item. The loop must go through
                    // this override to see 2 and 4; taking the stored items directly would show 1
                    // and 2.
                    return 2 * Integer::cast(self.rawListUnsafe().at(index)).value();
                }))
        .overrides<List<Integer>>();
    auto const list = List<Integer>::cast(doubled.unwrap()());
    ASSERT_FALSE(list.extend(List<Integer>{1, 2}).isError());
    std::string seen;
    for (Integer const number : list) seen += shown(number);
    EXPECT_EQ(seen, "24");
}

TEST(Iteration, ASequenceLongerThan32BitsIsNotCutShort) {
    // 2^32 cut to 32 bits is 0, which would make the range look empty.
    auto const numbers = I_Sequence<Integer>::cast(Range(int64_t{1} << 32));
    EXPECT_EQ((*++numbers.begin()).value(), 1);
    EXPECT_EQ(shown(numbers.iter().propertyValue("__len__")), "4294967296");
}

TEST(Iteration, AnIteratorsOwnNextBypassesItsClass) {
    Generator_Generic const generator = generator_of({1});
    // A method put on the object itself wins over the one of its class, so the typed `next` must
    // give 7 and not the generator's 1.
    generator.get()->insert_method("next", closure([](Any const&) { return 7; }));
    EXPECT_EQ(shown(generator.next()), "7");
}

TEST(Iterable, ContainsComparesWholeValues) {
    struct Row {
        Any collection;
        Any item;
        bool found;
    };
    Any const pairs = map({{"a", 1}});
    // Narrowing the searched value would find false matches: 256 cut to a byte is 0, and 65536 +
    // 97 cut to 16 bits is 97. Numbers of different types compare by value, so 2.0 finds 2. A map
    // contains its pairs, not its bare keys, and an item that does not fit the element type is
    // simply not found.
    for (auto const& [collection, item, found] :
         {Row{"\0a"_bytea, 97, true}, Row{"\0a"_bytea, 256, false}, Row{"a", 97, true}, Row{"a", 65536 + 97, false},
          Row{list({1, 2}), 2, true}, Row{tuple({1, 2}), 2.0, true}, Row{tuple({1, 2}), 3, false},
          Row{pairs, tuple({"a", 1}), true}, Row{pairs, tuple({"a", 2}), false}, Row{pairs, "a", false},
          Row{I_Set_Generic::createInstance(Integer::getType()), list({}), false},
          Row{scripted_iterable({1, 2}), 2, true}, Row{scripted_iterable({1, 2}), 3, false}})
        EXPECT_EQ(iterable(collection).contains(item).unwrap().value(), found) << collection << " " << item;
    // The error comes before 2 could be found, so the answer is the error and not false.
    EXPECT_EQ(error_of(iterable(scripted_iterable({1, Error("broken")})).contains(2)), "broken");
}

TEST(Iterable, AnyStopsAtTheFirstTrueOrError) {
    auto const asked = std::make_shared<int>(0);
    I_Callable<Boolean> const is_two = closure([asked](Any const& item) -> Result<Boolean> {
        ++*asked;
        // Zero stands for a failing predicate: in {0, 2} its error ends the search before 2 could
        // answer true.
        return item == 0 ? Result<Boolean>(Error("zero")) : item == 2;
    });
    EXPECT_TRUE(iterable(scripted_iterable({1, 2, 3})).any(is_two).isTrue());
    EXPECT_EQ(*asked, 2);
    EXPECT_EQ(shown(iterable(scripted_iterable({})).any(is_two)), shown(false));
    EXPECT_EQ(error_of(iterable(scripted_iterable({0, 2})).any(is_two)), "zero");
}

TEST(Iterable, ComparesElementsLexicographically) {
    I_Iterable_Generic const ours = iterable(scripted_iterable({1, 2}));
    // The first difference decides, as 2 against 3 in the last pair; without one, the shorter side
    // is the smaller.
    for (auto const& [other, order] : {std::pair{list({1, 2}), 0}, std::pair{list({1, 2, 3}), -1},
                                       std::pair{list({1}), 1}, std::pair{list({1, 3}), -1}})
        EXPECT_EQ(ours.compareElements(iterable(other)).unwrap().value(), order) << other;
}

TEST(Iterable, ADerivedClassHasTheMostSpecificElementTypeOfItsParents) {
    auto const derive = [](Class_Generic const& first, Class_Generic const& second) {
        class_builder c("Both");
        c.extends(first).extends(second);
        // `iter` is abstract in both parents, so the class needs one of its own. `build` returns a
        // failure as a value, which lets the last check read its message.
        c.method("iter", closure([](Any const&) -> I_Iterator_Generic { return generator_of({}); }))
            .overrides<I_Iterable_Generic>();
        return c.build();
    };
    Any const both = derive(I_Iterable<Any>::getClass(), I_Iterable<Integer>::getClass()).unwrap()();
    EXPECT_EQ(type_name(both.propertyValue("elementsType")), "Integer");
    EXPECT_TRUE(I_Iterable<Integer>::getType().matches(both));
    EXPECT_FALSE(I_Iterable<Integer>::getType().matches(list({1})));
    // Neither Integer nor String is the more specific of the two, so no element type can be chosen
    // and the class is refused.
    EXPECT_EQ(error_of(derive(I_Iterable<Integer>::getClass(), I_Iterable<String>::getClass())),
              "[Both] Found incompatible parent classes: I_Iterable<Integer>, I_Iterable<String>. "
              "Override 'elementsType' method to fix this error.");
}

}  // namespace
}  // namespace quor::test
