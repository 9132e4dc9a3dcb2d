/*
 * Checks the bulk operations that mutable collection interfaces supply on top of a class's own
 * members, and what a failed write leaves behind. The helpers build script classes that forward to
 * a real list, set or map; a test acts through the interface and then reads the shared inner
 * collection. Inherited bulk methods keep what was written before a failure, while the built-in
 * collections end unchanged.
 */
#include <memory>

#include "quor/builtins/iteration/Generator.h"
#include "tests/quor/builtins/collections/fixtures.h"

namespace quor::test {
namespace {

using internal::as_handle;
using internal::class_builder;

/// Defines each named method of the class as the one of `inner`, with one or two arguments or none.
void delegate(class_builder& c, Any const& inner, std::initializer_list<std::pair<char const*, int>> methods) {
    for (auto const& [method, arguments] : methods) {
        // Indexed by argument count, so a count outside 0 to 2 would read past the array. The name
        // is captured as a pointer and must outlive the class, as string literals do.
        I_Callable_Generic const bodies[] = {
            closure([inner, name = method](Any const&) { return call(inner, name); }),
            closure([inner, name = method](Any const&, Any const& a) { return call(inner, name, a); }),
            closure(
                [inner, name = method](Any const&, Any const& a, Any const& b) { return call(inner, name, a, b); })};
        c.method(method, bodies[arguments]);
    }
}

void delegate_property(class_builder& c, Any const& inner, char const* name) {
    c.property(name).getter(closure([inner, name](Any const&) { return inner.propertyValue(name); }));
}

/// An instance of a class that has only the abstract members, which work on `items`. Its `set` refuses to put a 13
/// anywhere but at the front.
I_MutableSequence_Generic sequence_over(List<Integer> const& items) {
    class_builder c("Minimal");
    c.unchecked().extends<I_MutableSequence<Integer>>();
    delegate(c, items,
             {{"at", 1},
              {"atOr", 2},
              {"append", 1},
              {"appendAt", 2},
              {"clear", 0},
              {"pop", 1},
              {"removeAt", 2},
              {"removeOne", 1}});
    c.method("set", closure([items](Any const&, int64_t index, Any const& item) -> Result<None> {
                 if (item == 13 && index != 0) return Error("Unlucky.");
                 return items.set(index, item);
             }));
    delegate_property(c, items, "__len__");
    return c.unwrap()().unwrap().as<I_MutableSequence_Generic>().unwrap();
}

/// Yields a 1 and then fails.
I_Iterable<Any> failing_items() {
    // Shared because the closure outlives this function and its copies must go on counting
    // together; from the second call on it gives the error.
    auto const calls = std::make_shared<int>(0);
    return Generator<Any>(closure([calls]() -> Any { return ++*calls == 1 ? Any(1) : Error("Broken."); }));
}

TEST(MutableSequence, TheAbstractMembersAreEnough) {
    List<Integer> const items{1, 2, 3, 4};
    I_MutableSequence_Generic const sequence = sequence_over(items);
    recorder const heard(items);

    // The 2 and the 4 sit at indexes 1 and 3. Index 3 is removed first, so index 1 stays valid;
    // from the front, the 4 would have moved to index 2.
    EXPECT_EQ(sequence.removeIf(closure([](int64_t n) { return n % 2 == 0; })), 2);
    EXPECT_EQ(heard.take(), (messages{"14 [3,1]", "14 [1,1]"}));
    // [1,3] grows to [1,3,1,7,1], removing the 1s leaves [3,7], and -1 names the last item in the
    // swap.
    EXPECT_TRUE(succeeds(sequence.extend(List<Integer>{1, 7, 1})));
    EXPECT_EQ(sequence.removeAll(1), 3);
    EXPECT_TRUE(succeeds(sequence.swapItemsAt(0, -1)));
    EXPECT_EQ(plain(items), "[7,3]");

    EXPECT_TRUE(sequence.extend(List<Any>{5, "x", 6}).isError());
    EXPECT_EQ(plain(items), "[7,3,5]");
    EXPECT_EQ(error_of(frozen(sequence).append(1)), kFrozen);
}

TEST(MutableSequence, AFailedSwapLosesNoItem) {
    List<Integer> const items{13, 2};
    // The 2 may go to index 0, but the 13 not to index 1. Stopping after the first write would
    // leave [2,2]; the front accepts a 13, so it can be put back.
    EXPECT_EQ(error_of(sequence_over(items).swapItemsAt(0, 1)), "Unlucky.");
    EXPECT_EQ(plain(items), "[13,2]");
}

TEST(MutableSequence, ANegativeCountRemovesToTheEndOfAList) {
    List<Integer> const items{1, 2, 3};
    EXPECT_TRUE(succeeds(items.removeAt(1, -1)));
    EXPECT_EQ(plain(items), "[1]");
}

TEST(MutableSet, TheInheritedExtendKeepsWhatWasInsertedBeforeAFailure) {
    HashSet<Integer> const items;
    class_builder c("MinimalSet");
    c.unchecked().extends<I_MutableSet<Integer>>();
    delegate(c, items, {{"iter", 0}, {"contains", 1}, {"clear", 0}, {"insert", 1}, {"remove", 1}});
    delegate_property(c, items, "__len__");
    auto const set = c.unwrap()().unwrap().as<I_MutableSet_Generic>().unwrap();

    // The repeated 1 is no error, and "x" ends the walk before the 3, so the inner set holds 1 and
    // 2.
    EXPECT_EQ(error_of(set.extend({1, 1, 2, "x", 3})), "[HashSet<Integer>::insert] An invalid object: x.");
    EXPECT_EQ(items.length(), 2);
    EXPECT_EQ(frozen(set).remove(1), true);
}

TEST(MutableMap, TheInheritedExtendKeepsWhatWasSetBeforeAFailure) {
    HashMap<String, Integer> const pairs;
    class_builder c("MinimalMap");
    c.unchecked().extends<I_MutableMap<String, Integer>>();
    delegate(c, pairs, {{"contains", 1}, {"get", 2}, {"clear", 0}, {"remove", 1}, {"set", 2}});
    for (char const* name : {"keys", "keysType", "valuesType"}) delegate_property(c, pairs, name);
    auto const minimal = c.unwrap()().unwrap().as<I_MutableMap_Generic>().unwrap();

    // Relies on the source being walked in the order given: "a" is set, "b" fails and "c" is not
    // reached.
    EXPECT_EQ(error_of(minimal.extend(HashMap<String, Any>{{"a", 1}, {"b", "x"}, {"c", 3}})), "An invalid value: x.");
    EXPECT_EQ(plain(pairs), "{a:1}");

    HashMap<String, Integer> const copy;
    EXPECT_TRUE(succeeds(copy.extendChecked(as_handle<I_Map<I_Immutable, Any>>(minimal))));
    EXPECT_EQ(plain(call(copy, "__add__", minimal)), "{a:1}");
}

TEST(MutableCollections, AFailedIterationIsNeverTakenForItsEnd) {
    List<Any> const items;
    HashSet<Integer> const set;
    List<Integer> const pair{1, 2};
    // Agrees to remove the 1 and fails at the 2; even the 1 must then stay in `pair`.
    auto const fails_at_two = [](int n) { return n == 2 ? Error("Broken.") : Result<Boolean>(true); };
    // Each generator has its own count and yields a valid 1 first. Taking the error for the end
    // would report success and keep that 1, hence the checks for emptiness below.
    for (Any const& result : std::initializer_list<Any>{
             pair.removeIf(closure(fails_at_two)), items.extend(failing_items()), items.extendChecked(failing_items()),
             call(items, "extend", failing_items()), set.extend(failing_items()), call(set, "__add__", failing_items()),
             call(set, "__sub__", failing_items()), construct("List<Any>", failing_items()),
             construct("HashSet<Integer>", failing_items())})
        EXPECT_EQ(error_of(result), "Broken.");
    EXPECT_TRUE(items.isEmpty());
    EXPECT_TRUE(set.isEmpty());
    EXPECT_EQ(plain(pair), "[1,2]");
}

TEST(MutableCollections, TheirTypesAreInvariantInWhatCanBeWritten) {
    struct Row {
        char const* type;
        char const* collection;
        bool matches;
    };
    // The collections are constructed without items, so their declared types decide. Were
    // List<Integer> an I_MutableSequence<Any>, a string could be appended to it. The map interface
    // accepts a wider key type, the HashMap class does not.
    for (auto const& [wanted, collection, matches] : {
             Row{"I_MutableSequence<Integer>", "List<Integer>", true},
             Row{"I_MutableSequence<Integer>", "List<Untyped>", true},
             Row{"I_MutableSequence<Any>", "List<Integer>", false},
             Row{"I_MutableSet<I_Immutable>", "HashSet<Integer>", false},
             Row{"HashSet<I_Immutable>", "HashSet<Integer>", false},
             Row{"I_MutableMap<I_Immutable, Any>", "HashMap<String, Any>", true},
             Row{"I_MutableMap<String, Any>", "HashMap<String, Untyped>", true},
             Row{"I_MutableMap<String, Any>", "HashMap<String, Integer>", false},
             Row{"HashMap<I_Immutable, Any>", "HashMap<String, Any>", false},
         })
        EXPECT_EQ(type(wanted).matches(construct(collection)), matches) << wanted << " and " << collection;
}

}  // namespace
}  // namespace quor::test
