/*
 * Checks byte arrays and their builder: how the bytes are stored, searched, derived, split,
 * decoded and put together. An array either owns its bytes or is a view of bytes held elsewhere,
 * and slices are views that keep the root array alive. Methods hand back the same object where no
 * new one is needed, so many tests compare addresses as well as contents. The empty array is one
 * shared object.
 */
#include <limits>

#include "quor/builtins/collections/List.h"
#include "quor/core/bytes/byte_array_builder.h"
#include "quor/core/container/object_value_list.h"
#include "tests/support/runtime.h"

namespace quor {
namespace {

using namespace test;

TEST(ByteArray, TellsHowItIsStored) {
    struct Row {
        char const* name;
        ByteArray bytes;
        bool is_view, is_terminated;
    };
    // The NUL is within reach but counts only when the length includes it: with length 1 the copy
    // is not terminated, with length 2 it is.
    unsigned char const raw[] = {'a', 0};
    for (auto const& [name, bytes, is_view, is_terminated] :
         {Row{"empty", {}, true, false}, Row{"text", "abc", false, true}, Row{"copy", {raw, 1}, false, false},
          Row{"copy with its NUL", {raw, 2}, false, true}, Row{"literal", "abc"_bytea, true, true},
          Row{"view", ByteArray::fromRawDataUnsafe(raw, 1), true, false},
          Row{"slice", ByteArray("abc").sliced(0, 100), true, false}}) {
        EXPECT_EQ(bytes.isView(), is_view) << name;
        EXPECT_EQ(bytes.isNullTerminated(), is_terminated) << name;
        // A deep clone has work to do only for a view; an array that owns its bytes returns
        // itself. In the same way asNullTerminated() returns a new array just when the terminator
        // is missing, as for a slice that covers the whole of "abc".
        EXPECT_EQ(bytes.deepClone().get() == bytes.get(), !is_view) << name;
        EXPECT_EQ(bytes.asNullTerminated().get() == bytes.get(), is_terminated) << name;
        EXPECT_TRUE(bytes.deepClone() == bytes && bytes.asNullTerminated().isNullTerminated()) << name;
        // The hash must follow the contents and not the storage, or equal arrays would be lost as
        // keys.
        EXPECT_EQ(std::hash<ByteArray>()(bytes), std::hash<ByteArray>()(bytes.deepClone())) << name;
    }
}

TEST(ByteArray, SearchesWithItsOwnRulesForEmptyNeedlesAndEarlyStarts) {
    // The literal is split because "\xFFab" would be read as one long hex escape. The six bytes
    // are a, b, 0, 0xFF, a, b.
    ByteArray const bytes =
        "ab\0\xFF"
        "ab"_bytea;
    // Negative indexes count from the end: -3 is index 3. Below, -7 lies one before the first byte
    // and gives the fallback.
    EXPECT_EQ(bytes.at(-3), 0xFF);
    EXPECT_EQ(bytes.atOr(-7, 48), 48);
    EXPECT_EQ(bytes.indexOf('a', -100), 0);
    EXPECT_EQ(bytes.indexOf("\0\xFF"_bytea), 2);
    EXPECT_EQ(bytes.indexOf("ab", 1), 4);
    // An empty needle is found at the start it was given, even at -5, whereas lastIndexOf() gives
    // -1 and count() gives 0 for it.
    EXPECT_EQ(bytes.indexOf(ByteArray(), -5), -5);
    EXPECT_EQ(bytes.lastIndexOf("ab", 3), 0);
    EXPECT_EQ(bytes.lastIndexOf('b', 1000), 5);
    EXPECT_EQ(bytes.lastIndexOf(ByteArray()), -1);
    EXPECT_TRUE(bytes.contains(ByteArray()));
    EXPECT_EQ(bytes.count(ByteArray()), 0);
    // Matches do not overlap: five 'a' hold "aa" at 0 and 2, and the last one is left over.
    EXPECT_EQ(ByteArray(5, 'a').count("aa"), 2);
}

TEST(ByteArray, DerivesNewArrays) {
    // The second argument of sliced() is an end and not a length, so (2, 1) is empty. Replacing
    // goes from left to right without searching the inserted text again: "abab" gives "aabaab" and
    // "aaa" gives "ba". Reversing works on bytes, which breaks up a UTF-8 character.
    for (auto const& [bytes, expected] : {std::pair{"012"_bytea.sliced(-2), "12"},
                                          {"012"_bytea.sliced(-4), ""},
                                          {"012"_bytea.sliced(2, 1), ""},
                                          {"abab"_bytea.replaced("ab", "aab"), "aabaab"},
                                          {"aaa"_bytea.replaced("aa", 'b'), "ba"},
                                          {"test"_bytea.replaced('t', ByteArray()), "es"},
                                          {"AB"_bytea.paddedLeft(4, '_'), "__AB"},
                                          {"AB"_bytea.paddedRight(3), "AB "},
                                          {"12"_bytea.repeated(5), "1212121212"},
                                          {"12"_bytea.repeated(-3), ""},
                                          {"a\xC3\xA9"_bytea.reversed(),
                                           "\xA9\xC3"
                                           "a"}})
        EXPECT_EQ(bytes.view(), expected);
    // Two bytes times 2^62 is 2^63, one more than int64_t can hold. The size must be refused and
    // not wrap around.
    EXPECT_THROW("AB"_bytea.repeated(int64_t{1} << 62), std::bad_alloc);
    EXPECT_THROW("AB"_bytea.paddedLeft(std::numeric_limits<int64_t>::max()), std::bad_alloc);
}

TEST(ByteArray, ASliceHoldsTheRootAndNotTheSliceItWasCutFrom) {
    ByteArray const first = ByteArray("abcd").sliced(1);
    ByteArray const second = first.sliced(1);
    // If the second slice held the first, the first would have two holders here. Cutting slices
    // from slices thus builds no chain.
    EXPECT_TRUE(first.get()->is_uniquely_held());
    EXPECT_EQ(second.data(), first.data() + 1);
}

TEST(ByteArray, SplitsIntoSlices) {
    // Each piece is written in hex with a semicolon behind it, so empty pieces show: "61;;62;;"
    // stands for four pieces, the second and the fourth empty.
    auto const hex_pieces = [](Any const& pieces) {
        std::string text;
        for (Any const& piece : internal::raw_list_value(pieces)->copy_items_unsafe())
            text += ByteArray::cast(piece).toHex().toStdString() + ";";
        return text;
    };
    EXPECT_EQ(hex_pieces("a,,b,"_bytea.split(',')), "61;;62;;");
    EXPECT_EQ(hex_pieces("a::b"_bytea.split("::")), "61;62;");
    EXPECT_EQ(hex_pieces("ab"_bytea.split(ByteArray())), "6162;");
    // Splitting nothing still gives one empty piece; skipping empty pieces leaves none.
    EXPECT_EQ(hex_pieces(ByteArray().split(',')), ";");
    EXPECT_EQ(hex_pieces(",a,,"_bytea.splitSkipEmpty(',')), "61;");
    EXPECT_EQ(hex_pieces(ByteArray().splitSkipEmpty(',')), "");
}

TEST(ByteArray, ReportsTextThatItCannotDecode) {
    // White space is skipped even inside a pair, so "d\n7" is the byte D7. What counts is an even
    // number of digits, which "ABC" lacks.
    EXPECT_EQ(ByteArray::fromHex("c0 d\n7").unwrap().toHex(), "C0D7");
    EXPECT_TRUE(ByteArray::fromHex("").unwrap().isNullTerminated());
    EXPECT_EQ(error_of(ByteArray::fromHex("ABC")), "Unterminated string.");
    EXPECT_EQ(error_of(ByteArray::fromHex("AG")), "Invalid character: 71.");
    // The character is reported as a signed number: 0xFF appears as -1, and the 'G' above as 71.
    EXPECT_EQ(error_of(ByteArray::fromHex("A\xFF")), "Invalid character: -1.");
    // The URL alphabet and missing padding are accepted on input, while output uses the standard
    // alphabet with padding.
    EXPECT_EQ(ByteArray::fromBase64("-_8"_string).unwrap().toBase64(), "+/8=");
    EXPECT_EQ(ByteArray::fromBase64("").get(), ByteArray().get());
    EXPECT_EQ(error_of(ByteArray::fromBase64("Q")), "Invalid Base64 data.");
}

TEST(ByteArrayBuilder, MakesANewArrayAtEveryBuild) {
    char buffer[] = "CD";
    byte_array_builder builder("AB"_bytea);
    builder.append('-').append(buffer, 2).append(ByteArray()).append(0xFF);
    // The builder must have copied the buffer when it was appended, so this change may not show in
    // the result.
    buffer[0] = '?';
    ByteArray const first = builder.build();
    EXPECT_EQ(first.view(), "AB-CD\xFF");
    EXPECT_NE(builder.build().get(), first.get());
    // Building does not use the builder up: appending goes on from the bytes it already has.
    EXPECT_EQ(builder.append("E").build().view(),
              "AB-CD\xFF"
              "E");
    // With no bytes at all the builder returns the shared empty array and not a new one.
    EXPECT_EQ(byte_array_builder(ByteArray("")).build().get(), ByteArray().get());
}

}  // namespace
}  // namespace quor
