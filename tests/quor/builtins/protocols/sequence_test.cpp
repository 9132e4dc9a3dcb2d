/*
 * Checks the sequence interface on bytes, texts, lists, tuples, native boxes and a scripted class
 * that defines just `at`, `atOr` and `__len__`. The first cases show where these kinds agree,
 * inside their bounds, and where texts and lists part, outside them. The later ones give the
 * scripted class a wrong, failing or lazy length and follow it through the inherited members.
 * Several answers are put in one list and compared as a single text, in the order of the calls.
 */
#include "quor/core/boxed/Boxed.h"
#include "quor/core/bytes/ByteArray.h"
#include "tests/quor/builtins/protocols/scripted.h"

namespace quor::test {
namespace {

/// A sequence that has only `at`, `atOr` and `__len__`.
Any scripted_sequence(Any const& values, Any const& length) {
    return instance_of("Row", [&](internal::class_builder& c) {
        c.extends<I_Sequence<Integer>>();
        c.method("at", closure([values](Any const&, int64_t index) { return sequence(values).at(index); }))
            .overrides<I_Sequence_Generic>();
        c.method("atOr", closure([values](Any const&, int64_t index, Any const& def) {
                     return sequence(values).atOr(index, def);
                 }))
            .overrides<I_Sequence_Generic>();
        c.property("__len__")
            .getter(closure([length](Any const&) { return internal::as_handle<Result<Integer>>(length); }))
            .overrides<I_Sequence_Generic>();
    });
}

/// A native sequence of the digits of a text. A character that is no digit cannot be read.
class boxed_digits final : public internal::object_value_boxed<std::string> {
public:
    using object_value_boxed::object_value_boxed;

    bool is_sequence() const noexcept override { return true; }
    Option<Type> elements_type() const override { return Integer::getType(); }
    std::optional<uint64_t> size() const override { return value().size(); }
    // For "x" `std::stoi` throws `std::invalid_argument`; the interface has to turn that into an
    // Error, or fall back to the default in `atOr`.
    Result<Any> at(int64_t index, Any const*) const override { return std::stoi(value().substr(index, 1)); }
};

/// A native sequence that cannot tell its length.
class boxed_stream final : public internal::object_value_boxed<int> {
public:
    using object_value_boxed::object_value_boxed;

    bool is_sequence() const noexcept override { return true; }
};

TEST(Sequence, ABoxAnswersThroughItsOwnOperationsAndItsExceptionsAreErrors) {
    I_Sequence_Generic const digits = sequence(internal::make_object<boxed_digits>("575"));
    EXPECT_EQ(items(list({digits.length(), digits.at(1), digits.indexOf(5, 1), digits.lastIndexOf(7)})), "3,7,2,1");
    EXPECT_EQ(items(digits.collectSorted()), "5,5,7");

    I_Sequence_Generic const faulty = sequence(internal::make_object<boxed_digits>("5x"));
    // `at` meets the bad character directly, `indexOf` after 5 fails to match 7, and `collect`
    // while copying the items.
    for (Any const& result : {Any(faulty.at(1)), Any(faulty.indexOf(7)), Any(faulty.collect())})
        EXPECT_TRUE(Error::cast(result)) << result;
    EXPECT_EQ(shown(faulty.atOr(1, 9)), "9");

    I_Sequence_Generic const unmeasured = sequence(internal::make_object<boxed_stream>(0));
    // Without a `size` of its own, the box counts as having length 0 and so as empty.
    EXPECT_EQ(unmeasured.length().unwrap().value(), 0);
    EXPECT_TRUE(unmeasured.isEmpty().unwrap().value());
}

TEST(Sequence, EveryKindAnswersAlikeInsideItsBounds) {
    // The escapes are octal, so "\11" is 9 and the texts hold the same numbers as the lists.
    for (Any const& value : {Any("\5\7\5\11"_bytea), Any("\5\7\5\11"), list({5, 7, 5, 9}), tuple({5, 7, 5, 9}),
                             scripted_sequence(list({5, 7, 5, 9}), 4)}) {
        SCOPED_TRACE(shown(value));
        I_Sequence_Generic const s = sequence(value);
        EXPECT_EQ(items(list({s.length(), s.at(1), s.at(-1), s.atOr(0, 3), s.atOr(9, 3)})), "4,7,9,5,3");
        // A negative start counts from the end: -2 becomes 4 - 2 = 2, where a 5 stands. The last
        // search must fail, although 65536 + 5 cut to 16 bits would be 5.
        EXPECT_EQ(items(list({s.indexOf(5), s.indexOf(5, 1), s.indexOf(5, -2), s.indexOf(5, 3), s.indexOf(65536 + 5)})),
                  "0,2,2,-1,-1");
        // The search runs backwards from the start index: from 1 it finds the 5 at 0, a start of
        // 10 is taken as the last index, and -10 lies before the first item.
        EXPECT_EQ(items(list({s.lastIndexOf(5), s.lastIndexOf(5, 1), s.lastIndexOf(9, 10), s.lastIndexOf(5, -10)})),
                  "2,0,3,-1");
        EXPECT_EQ(items(list({s.count(5), s.count(6), s.count(65536 + 5)})), "2,0,0");
        // With length 4, -3 and -1 become 1 and 3, and the end is exclusive, which leaves 7 and 5.
        EXPECT_EQ(items(s.sliced(-3, -1).unwrap().collect()), "7,5");
        EXPECT_EQ(items(s.sliced(2).unwrap().collect()), "5,9");
        // Subtracting these bounds as signed 64-bit numbers would overflow; the slice must simply
        // be empty.
        EXPECT_EQ(items(s.sliced(INT64_MAX, INT64_MIN).unwrap().collect()), "");
        EXPECT_FALSE(s.isEmpty().unwrap().value());
    }
}

TEST(Sequence, TextsAndListsDifferOutsideTheirBounds) {
    I_Sequence_Generic const text = sequence("aaaa");
    // Outside its bounds a text gives 0, even with "x" as the default. `indexOf` compares single
    // units, so "a" is not found, while `count` looks for substrings without overlap: "aa" occurs
    // twice in "aaaa", and "" counts as 0.
    EXPECT_EQ(items(list({text.at(9), text.atOr(9, "x"), text.indexOf("a"), text.count("aa"), text.count("")})),
              "0,0,-1,2,0");
    EXPECT_TRUE(text.sliced(-10).unwrap().isEmpty().isTrue());

    I_Sequence_Generic const numbers = sequence(list({1, 2, 3}));
    // The message shows the index after the length is added, -4 + 3 = -1, while `errorOutOfRange`
    // below prints the index it was given.
    EXPECT_EQ(error_of(numbers.at(-4)), "Index out of range: -1.");
    EXPECT_EQ(items(numbers.sliced(-10)), "1,2,3");
    EXPECT_EQ(error_of(I_Sequence_Generic::errorOutOfRange(text, "at", -9)), "[String:at] Index out of range: -9.");
}

TEST(Sequence, TheInheritedMembersHaveTheirDefaults) {
    Any const row = scripted_sequence(list({5, 7, 5, 9}), 4);
    EXPECT_EQ(items(list({call(row, "indexOf", 5), call(row, "lastIndexOf", 5), call(row, "count", 5.0)})), "0,2,2");
    EXPECT_EQ(shown(call(row, "sliced")), "<List<Integer> [5,7,5,9]>");
    EXPECT_TRUE(I_Sequence<Integer>::cast(row));
    EXPECT_FALSE(I_Sequence<String>::cast(row));

    auto const digits = [](int64_t a, int64_t b, int64_t c, int64_t d) { return ((a * 10 + b) * 10 + c) * 10 + d; };
    // `callWith` spreads the sequence over the four parameters, which builds the number 5759 digit
    // by digit and so also shows their order.
    EXPECT_EQ(call(closure(digits), "callWith", row), 5759);
}

TEST(Sequence, TheInheritedMembersFollowAFaultyOrLazyLength) {
    Any const broken = scripted_sequence(list({1}), Error("no length"));
    for (Any const& result : {call(broken, "count", 1), call(broken, "indexOf", 1), call(broken, "sliced"),
                              broken.propertyValue("__isEmpty__")})
        EXPECT_EQ(error_of(result), "no length");
    auto const filled = [&]() -> Any { return "{}"_string.argWith(internal::as_handle<I_Iterable<Any>>(broken)); };
    EXPECT_EQ(error_of(internal::catching(filled)), "no length");

    // The length promises two items but one exists, so the slice ends with the error of reading
    // index 1 and not with a shortened list.
    EXPECT_EQ(items(call(scripted_sequence(list({1}), 2), "sliced")), "Index out of range: 1.");
    // Taking 1 from INT64_MIN to find the last index would overflow; such a length must behave as
    // nothing to search.
    EXPECT_EQ(shown(call(scripted_sequence(list({1}), INT64_MIN), "lastIndexOf", 1)), "-1");

    Result<Boolean> const is_empty = sequence(scripted_sequence(list({}), lazy(0))).isEmpty();
    // A lazy length keeps the answer lazy: `isEmpty` gives a computed value, and unwrapping it
    // yields true because the length is 0.
    EXPECT_TRUE(is_empty.is(internal::object_kind::computed));
    EXPECT_TRUE(is_empty.unwrap().value());
}

}  // namespace
}  // namespace quor::test
