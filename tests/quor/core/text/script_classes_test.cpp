/*
 * Drives String and ByteArray as a script would, calling members by name with loosely typed
 * arguments. A result passes through `outcome`, which turns it into plain text, and
 * `expect_outcomes` compares it with its row, so returned errors are checked in the same tables as
 * values. The DerivedString tests build classes at run time whose `toString` is a closure, and
 * check how long the texts it hands out stay alive and what happens when it yields none.
 */
#include <stdexcept>

#include "quor/core/bytes/ByteArray.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/text/string_builder.h"
#include "quor/core/type/Type.h"
#include "tests/support/runtime.h"

namespace quor {
namespace {

using namespace test;
using internal::class_builder;

/// A byte array as "b:" and its text, an Error as "error: " and its first line, anything else as it is displayed.
std::string outcome(Any const& value) {
    // The casts come before the general display because the prefix shows the type: a ByteArray
    // with the bytes abc gives b:abc, while a String displays as 'abc' in quotes.
    if (ByteArray const bytes = ByteArray::cast(value)) return "b:" + std::string(bytes.view());
    // Lines after the first are cut off, so the rows do not depend on whatever else a message
    // carries.
    if (Error const error = Error::cast(value)) return "error: " + error.message().section(u'\n', 0, 0).toStdString();
    return shown(value);
}

using Row = std::pair<Any, char const*>;

void expect_outcomes(std::initializer_list<Row> rows) {
    // The row number comes from the address of `row` within the list, so the loop has to bind by
    // reference; a copy would have an unrelated address.
    for (Row const& row : rows) EXPECT_EQ(outcome(row.first), row.second) << "row " << &row - rows.begin();
}

TEST(StringClass, MembersTakeACodeUnitOrATextAndFillTheirDefaults) {
    // An integer argument stands for a code unit: 116 is 't', and 65536 + 115 is cut to 16 bits
    // and finds the 's'. A negative index counts from the end, and the error reports the resolved
    // one: -5 in a text of four becomes -1. Looking for the empty text finds nothing. The length
    // is in UTF-16 units, so the emoji adds two.
    expect_outcomes({
        {call("test", "at", -1), "116"},
        {call("test", "at", -5), "error: [String:at] Index out of range: -1."},
        {call("test", "atOr", 4, 32), "32"},
        {call("test", "contains", "es"), "true"},
        {call("test", "contains", ""), "false"},
        {call("test", "count", 116), "2"},
        {call("test", "indexOf", 65536 + 115), "2"},
        {call("test", "find", "st"), "2"},
        {call("test", "lastIndexOf", "t"), "3"},
        {call("test", "sliced", 1), "'est'"},
        {call("test", "sliced", 1, -1), "'es'"},
        {call("test", "replaced", 101, "_E_"), "'t_E_st'"},
        {call("test", "replaced", "es", 69), "'tEt'"},
        {call("test", "startsWith", 116), "true"},
        {call("test", "endsWith", "es"), "false"},
        {call("AB", "paddedLeft", 4), "'  AB'"},
        {call("a,b,c", "section", 44, 1), "'b,c'"},
        {call("a,,b", "split"), "<List<String> ['a','','b']>"},
        {call("{} of {}", "arg", 1, "two"), "'1 of two'"},
        {call("", "tryFromUtf8", "\xFF"_bytea), "error: Invalid UTF-8 data."},
        {Any("a😀b").propertyValue("__len__"), "4"},
    });
}

TEST(StringClass, CombinesWithOtherValues) {
    // `__add__` appends an integer as its digits, but `join` takes it as a code unit, where 98 is
    // 'b' and -1 wraps to U+FFFF. None adds nothing and multiplies to the empty text. A size that
    // cannot be allocated comes back as an error value.
    expect_outcomes({
        {call("ab", "__add__", 12), "'ab12'"},
        {call("ab", "__add__", None()), "'ab'"},
        {call("ab", "__add__", list({})), "error: Unsupported argument: <List<Any> []>."},
        {call("ab", "__mul__", "2"), "'abab'"},
        {call("ab", "__mul__", None()), "''"},
        {call("ab", "__mul__", int64_t{1} << 62), "error: Allocation failed"},
        {call("ab", "__isSame__", u"ab"), "true"},
        {call("5", "__isSame__", 5), "false"},
        {call("it's", "__display__"), "''it's''"},
        {call("-", "join", list({"a", 98, -1})), "'a-b-\uFFFF'"},
    });
    // Comparing UTF-16 units would give the opposite answer, since U+10000 begins with D800, which
    // is below FFFF. The order is that of code points.
    EXPECT_EQ(Integer::cast(call(u"\uFFFF", "__compare__", u"\U00010000")).value(), -1);
    // One element that is neither text nor code unit fails the whole join; it is not skipped.
    EXPECT_TRUE(Error::cast(call("-", "join", list({"a", list({}), "b"}))));
}

TEST(StringClass, IsConstructedFromOtherValues) {
    auto const string = String::getClass();
    // The second argument depends on the first: for an integer it is the base, so 255 gives ff,
    // while for bytes 16 means that they are hex digits, so "616263" gives abc. The decoded bytes
    // must still be UTF-8, which is why "e9" is refused.
    expect_outcomes({
        {string(), "''"},
        {string(None()), "''"},
        {string("caf\xE9"_bytea), "error: Invalid UTF-8 data."},
        {string("e9"_bytea, 16), "error: Invalid UTF-8 data."},
        {call_quor("coerce", "\xE9"_bytea, string),
         "error: Unable to coerce value 'b'\\xE9'' to type '<Type String>'."},
        {string(123), "'123'"},
        {string(255, 16), "'ff'"},
        {string(5, 1), "error: Invalid argument: 1"},
        {string("abc"_bytea), "'abc'"},
        {string("616263"_bytea, 16), "'abc'"},
        {string("zz"_bytea, 16), "error: Invalid character: 122."},
        {string(list({})), "error: Invalid argument: <List<Any> []>"},
    });
}

TEST(StringClass, ConvertsToTheClassesThatItKnows) {
    auto const converted = [](char const* text, Class_Generic const& cls) {
        return call(text, "__tryConvertTo__", cls);
    };
    // Conversion to a number accepts text after it, as in 2.5kg, but needs a number at the start,
    // so the empty text fails. UInt8 is refused although the same text converts to Integer.
    expect_outcomes({
        {converted("false", Boolean::getClass()), "true"},
        {converted("42", Integer::getClass()), "42"},
        {converted("", Integer::getClass()), "error: Unsupported conversion"},
        {converted("2.5kg", Float::getClass()), "2.5"},
        {converted("abc", ByteArray::getClass()), "b:abc"},
        {converted("42", UInt8::getClass()), "error: Unsupported conversion"},
    });
    // For None it is the empty text that converts, and for Type the name of a type.
    EXPECT_TRUE(is_none(converted("", None::getClass())));
    EXPECT_TRUE(Type::cast(converted("String", Type::getClass())) == String::getType());
}

/// An instance of a class derived from String, whose `toString` is `function`.
template <class Function>
String derived_string(Function function) {
    class_builder c("Derived");
    // `template` is required because the type of the chain depends on `Function`; without it the
    // `<` would parse as a comparison.
    c.extends<String>().method("toString", closure(function)).template overrides<String>();
    return String::cast(c.unwrap().allocateInstance().unwrap());
}

TEST(DerivedString, NeedsAToStringOfItsOwn) {
    // A class derived from String has no text of its own, so building one without `toString` has
    // to fail at once and not at the first read.
    EXPECT_EQ(error_of(class_builder("Name").extends<String>().build()),
              "[Name] Need to override 'toString' method to convert instance to a stored regular string.");

    String const text = derived_string([](Any const&) { return String("text"); });
    EXPECT_EQ(outcome(call(text, "toUpper")), "'TEXT'");
    EXPECT_EQ(text.arg(), "text");
    EXPECT_TRUE(String("text") == text);
    // EXPECT_EQ on two char pointers compares addresses. While `toString` keeps giving an equal
    // text, repeated calls must return the same buffer.
    EXPECT_EQ(text.c_str(), text.c_str());
}

TEST(DerivedString, MayChangeItsTextAtEveryCall) {
    size_t length = 0;
    String const text = derived_string([&](Any const&) { return String(++length, u'x'); });
    // Creating the instance may already have called `toString`, so the count restarts here and the
    // lengths below number the reads.
    length = 0;
    char const* const first = text.c_str();
    // The builder reads the text while it is constructed, which is the second call and gives xx.
    // The third call, in the next line, must not alter what it later builds.
    string_builder const builder(text, u'!');
    EXPECT_STREQ(text.c_str(), "xxx");
    EXPECT_EQ(builder.build(), "xx!");
    // The buffer of the first call has to outlive the two later calls, since a caller may still
    // hold the pointer.
    EXPECT_STREQ(first, "x");

    // A weak hold does not keep the text alive, so it can tell when the string lets go of it.
    // Older texts are kept for a while but not without limit: after 100 further reads this one
    // must be gone, and pointers into it with it.
    internal::weak_hold const kept(text.get()->latest_kept().get());
    for (int i = 0; i < 100; ++i) text.view();
    EXPECT_FALSE(kept.resolve());
}

TEST(DerivedString, WithoutAPlainTextReadsAsEmpty) {
    // Here `toString` returns the instance itself, so following it would never reach a stored
    // text. Plain reads then see an empty text, while `toString` called directly throws.
    String const itself = derived_string([](String const& self) { return self; });
    EXPECT_STREQ(itself.c_str(), "");
    EXPECT_THROW(itself.toString(), std::logic_error);
    // Within its own `toString` the instance reads as empty, so padding it to one unit gives x and
    // the recursion ends.
    EXPECT_EQ(derived_string([](String const& self) { return self.paddedLeft(1, u'x'); }).toString(), "x");
}

TEST(ByteArrayClass, MembersTakeAByteOrAnArrayAndFillTheirDefaults) {
    ByteArray const bytes = "abcab"_bytea;
    // Integers are single bytes here: adding 67 appends 'C', where String would append the digits.
    // Reading at 5, just past the end, gives 0. Bytes are not the same value as an equal text,
    // though they convert to it. "A\0B" has three bytes, and an odd count cannot be UTF-16.
    expect_outcomes({
        {call(bytes, "at", 5), "0"},
        {call(bytes, "contains", 99), "true"},
        {call(bytes, "contains", "ba"_bytea), "false"},
        {call(bytes, "indexOf", "ca"_bytea), "2"},
        {call(bytes, "lastIndexOf", 98), "4"},
        {call(bytes, "replaced", "ab"_bytea, 45), "b:-c-"},
        {call(bytes, "sliced", 3), "b:ab"},
        {call(bytes, "paddedRight", 6), "b:abcab "},
        {call(bytes, "__add__", 67), "b:abcabC"},
        {call(bytes, "__mul__", int64_t{1} << 62), "error: Allocation failed"},
        {call(bytes, "__isSame__", "abcab"), "false"},
        {call(bytes, "__tryConvertTo__", String::getClass()), "'abcab'"},
        {call(bytes, "fromHex", "4142"), "b:AB"},
        {call(call(bytes, "iter"), "next"), "97"},
        {call("\xFB\xFF"_bytea, "toBase64"), "'+/8='"},
        {call("\xFB\xFF"_bytea, "toBase64", 7), "'-_8'"},
        {call("-"_bytea, "join", list({"AB"_bytea, "C", 68})), "b:AB-C-D"},
        {"\x7F"_bytea.propertyValue("isPrintableAscii"), "false"},
        {"A\0B"_bytea.propertyValue("isValidUtf16"), "false"},
    });
    // 300 does not fit in a byte, so the join fails as a whole.
    EXPECT_TRUE(Error::cast(call("-"_bytea, "join", list({"A"_bytea, 300, "B"_bytea}))));
}

TEST(ByteArrayClass, IsConstructedFromOtherValuesAndIsFinal) {
    auto const byte_array = ByteArray::getClass();
    // An integer makes one byte and is checked against the range of a byte, not wrapped. Text
    // contributes its UTF-8 bytes, even when it was given as UTF-16.
    expect_outcomes({
        {byte_array(), "b:"},
        {byte_array(65), "b:A"},
        {byte_array(-1), "error: [ByteArray] Value is out of range for a byte: -1."},
        {byte_array(u"é"), "b:é"},
        {byte_array(list({})), "error: Invalid argument: <List<Any> []>"},
    });
    // ByteArray cannot be extended, even by a class that adds nothing; the refusal is an error
    // value from `build`.
    EXPECT_TRUE(class_builder("Derived").extends<ByteArray>().build().isError());
}

}  // namespace
}  // namespace quor
