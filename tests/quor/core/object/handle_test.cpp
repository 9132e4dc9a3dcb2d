/*
 * Pins down how typed handles behave when they hold no object. The assertions at the top fix at
 * compile time which conversions exist, and the cases then make empty handles by casting an
 * unsuitable value or by moving from a handle. Reading such a handle mostly gives an empty or
 * neutral answer. Operations that need an object report an error, either as a returned result or
 * as a thrown `Error`, depending on their return type.
 */
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/HashSet.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/core/callable/ConstantCallable.h"
#include "quor/core/class/Property.h"
#include "quor/core/signature/Signature.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

// The same question gets a `bool` from a List and a Result from a protocol, so a Result must not pass for an answer.
template <class T>
constexpr bool has_truth = std::is_constructible_v<bool, T>;
// `is_constructible` also covers explicit conversions, so these types cannot be tested in an `if`
// either. A caller has to unwrap or compare them first.
static_assert(!has_truth<Result<None>> && !has_truth<Result<Boolean>> && !has_truth<Boolean>);
static_assert(has_truth<Option<String>> && has_truth<Union<Integer, String>> && has_truth<String>);

// An Integer does not convert to `int`: with conversions in both directions, `known ? count : 0` would not compile.
static_assert(std::is_same_v<decltype(true ? Integer(1) : 0), Integer>);

static_assert(std::is_convertible_v<decltype(List_Generic::getClass()), Class<List_Generic>>);

// A row of a title and a number must not pass for a text and its length.
template <class T>
constexpr bool takes_text_with_length = requires(void (*take)(T), char const* text) { take({text, 30}); };
// String has a constructor for a text and a length, so an accepted `{text, 30}` could read beyond
// a shorter title. The `requires` expression turns the rejected call into false instead of a build
// error.
static_assert(!takes_text_with_length<Any> && !takes_text_with_length<String>);

TEST(EmptyHandle, OfAClassAnswersWithAnError) {
    // An empty value casts to an empty property handle, whose defining class is an empty handle in
    // turn.
    Class_Generic const none = Property::cast(Any()).definingClass();
    EXPECT_THROW(none.ancestors(), Error);
    EXPECT_THROW(none.isAbstract(), Error);
    // Methods that return a Result report the missing object there, while the two above have no
    // room for an error and throw.
    EXPECT_TRUE(none.allocateInstance().isError());
    EXPECT_TRUE(none.coerce(1).isError());
    EXPECT_TRUE(Integer::getClass().parametersOf(Generic_Generic::cast(none)).isError());
}

TEST(EmptyHandle, OfAMapReadsAsEmptyAndRefusesChanges) {
    // A text is not a map, and `cast` answers that with an empty handle instead of an exception.
    auto const map = HashMap<String, Any>::cast("no map");
    EXPECT_EQ(map.length(), 0);
    EXPECT_TRUE(map.isEmpty());
    EXPECT_FALSE(map.contains("a"));
    EXPECT_TRUE(map.copyPairs().empty());
    EXPECT_EQ(map.keys().length().unwrap().value() + map.values().length().unwrap().value(), 0);
    // A clone of nothing is an empty handle, while the deep clone gives none.
    EXPECT_FALSE(map.clone());
    EXPECT_TRUE(is_none(map.deepClone()));
    EXPECT_EQ((map.toHashMap<String, Any>().length()), 0);
    EXPECT_FALSE((HashMap_Generic::castInstance(map, String::getType(), Any::getType())));

    HashMap<String, Any> const other{{"a", 1}};
    // The qualified call reaches the untyped `set` that the typed one hides. Swapping is tried
    // from both sides, since either the receiver or the argument may be the empty one.
    for (Any const& outcome :
         std::initializer_list<Any>{map.set("a", 1), map.HashMap_Generic::set("a", 1), map.remove("a"), map.clear(),
                                    map.extend(other), map.swapChecked(other), other.swapChecked(map)})
        EXPECT_TRUE(Error::cast(outcome)) << outcome;
    // A refused swap must leave the map that does exist untouched.
    EXPECT_EQ(other.length(), 1);
}

TEST(EmptyHandle, OfASetReadsAsEmptyAndRefusesChanges) {
    HashSet<Integer> moved{1};
    // Moving takes the object out of `moved`, which is then used on purpose: a handle that was
    // moved from has to act like any other empty one.
    HashSet<Integer> const other = std::move(moved);
    EXPECT_EQ(moved.length(), 0);
    EXPECT_TRUE(moved.isEmpty());
    EXPECT_FALSE(moved.contains(1));
    EXPECT_TRUE(moved.copyItems().empty());
    EXPECT_FALSE(moved.clone());
    EXPECT_TRUE(is_none(moved.deepClone()));
    EXPECT_FALSE(HashSet_Generic::castInstance(moved, Integer::getType()));
    for (Any const& outcome :
         std::initializer_list<Any>{moved.insert(1), moved.insertChecked(1), moved.remove(1), moved.clear(),
                                    moved.extend(other), moved.swapChecked(other), other.swapChecked(moved)})
        EXPECT_TRUE(Error::cast(outcome)) << outcome;
    EXPECT_EQ(other.length(), 1);
}

TEST(EmptyHandle, OfAReferenceOrACallableHasNothingToTell) {
    EXPECT_FALSE(WeakRef_Generic::cast(1).resolve());
    EXPECT_FALSE(WeakRef<String>::cast(1).resolve());
    EXPECT_FALSE(ConstantCallable_Generic::cast(1).value());

    auto const callable = CppCallable_Generic::cast(1);
    // Descriptive texts read as empty, so callers that only display a callable need no check.
    for (String const& text : {callable.name(), callable.doc(), callable.code()}) EXPECT_EQ(text, "");
    EXPECT_TRUE(callable.parameterDefaults().isEmpty());
    EXPECT_TRUE(callable().isError());
    // With a List the failure comes back in the result. With braces, as in the next line, it is
    // thrown, so the two forms need different handling.
    EXPECT_TRUE(callable.setParameterDefaults(List<Any>{1}).isError());
    EXPECT_THROW(callable.setParameterDefaults({1}), Error);
    EXPECT_THROW(callable.setSignature("self"_string), Error);
    EXPECT_THROW(callable.setDoc("d"), Error);
    EXPECT_THROW(callable.setCode("c"), Error);
    EXPECT_THROW(callable.rename("n"), Error);

    auto const multimethod = Multimethod_Generic::cast(1);
    EXPECT_TRUE(multimethod.overloads().isEmpty());
    EXPECT_TRUE(multimethod.addOverload(closure([] {})).isError());
}

TEST(EmptyHandle, OfALazyValueIsNone) {
    auto const value = Computed_Generic::cast(1);
    EXPECT_TRUE(is_none(value.evaluate()));
    // Nothing is left to compute, so the value counts as evaluated and waiting with a timeout of 0
    // succeeds at once.
    EXPECT_TRUE(value.isEvaluated() && value.isRequested() && value.waitFor(0));
    EXPECT_FALSE(value.sourceFunction() || value.sourceArguments());
    EXPECT_EQ(value.policy(), Computed_Generic::Policy::LAZY);
    // Must pass quietly, as there is no stored result to drop.
    value.invalidate();
    bool is_heard = false;
    // The callback has to run before this call returns: the flag is a local captured by reference
    // and is checked on the next line. Leaving the callback out would keep a listener waiting
    // forever.
    value.evaluateAsync(I_Callable<None>::cast(closure([&](Any const& result) { is_heard = is_none(result); })));
    EXPECT_TRUE(is_heard);
}

}  // namespace
}  // namespace quor::test
