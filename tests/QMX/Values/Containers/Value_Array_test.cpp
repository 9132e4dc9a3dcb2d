/*
 * Builds array values and checks their packed bytes, their printed form, their comparison and
 * their transfer. An array needs an item type before items can be put or read, and that type
 * cannot be set a second time; the size may change later. Stored shows the packed form and Listed
 * the unpacked items, so a test can feed bytes in with PutBytes and see whether unpacking accepts
 * them. Items are converted to the array's type on the way in. Much of the code concerns damaged
 * or truncated bytes, which must end in an exception and not in a bad read.
 */
#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "QMX/publ/Values/Containers/ArrayText.h"
#include "tests/QMX/Values/samples.h"
#include "tests/support/qmx/ChildProcess.h"

namespace qmx::test {
namespace {

using namespace std::string_literals;

std::string Listed(I_Value_Ptr const& array) { return Utf8(Array2String(array.get())); }

// A number, a text with a quote to escape and a null: enough variety for printing, and for the
// tests that cut or damage the packed bytes.
smart_ptr<Value_Array> MixedArray() { return ArrayOf(kTypeVariant, {Long(5), Text("O'B"), nullptr}); }

auto ThrowsFeature(char const* message) {
    return testing::Throws<xFeatureError>(
        testing::ResultOf([](xException const& error) { return Utf8(error.get_Param(1)); }, message));
}

TEST(Arrays, PackTheirShapeTheirNullsAndTheirItems) {
    auto const array = make_smart<Value_Array>(nullptr);
    // Even an array without type and items has a head of nine bytes: a word for the type, a word
    // for the size and a flag byte for nulls.
    EXPECT_EQ(Stored(array), std::string(9, '\0'));

    array->put_ItemsType(kTypeLong);
    array->put_DimSize(3);
    array->put_ValueAt(2, Long(5));
    // The flag byte 1 says that a null mask follows. In the mask 0b101 the lowest bit belongs to
    // item 1, so items 1 and 3 are null, and just the one remaining item, 5, is stored behind it.
    EXPECT_EQ(Stored(array), Word(8) + Word(3) + "\1" + Word(4) + Word(3) + Word(0b101) + Word(5));

    array->put_DimSize(1);
    array->put_ValueAt(1, Long(6));
    // Without nulls the flag is 0 and the mask is left out altogether.
    EXPECT_EQ(Stored(array), Word(8) + Word(1) + "\0"s + Word(6));
    array->put_DimSize(2);
    EXPECT_EQ(Listed(array), "[6,NULL]");
    EXPECT_TRUE(array->Invariant());

    array->put_IsNull(true);
    EXPECT_EQ(Array2String_Bare(array.get()), "NULL,NULL");
}

TEST(Arrays, RefuseWhatTheyCannotHold) {
    auto const array = make_smart<Value_Array>(nullptr);
    array->put_DimSize(3);
    EXPECT_THAT([&] { array->put_ValueAt(1, Long(1)); }, ThrowsFeature("Undefined array values type"));
    EXPECT_THAT([&] { array->get_ValueAt(1); }, ThrowsFeature("Undefined array values type"));
    EXPECT_THAT([&] { array->put_ItemsType(kTypeArray); }, ThrowsFeature("Array-type values as Array items"));
    EXPECT_THAT([&] { array->put_ItemsType(kTypeDecimal); }, ThrowsFeature("Decimal-type values as Array items"));
    EXPECT_THAT([&] { array->put_DimSize(0xFFFFFFFF); }, ThrowsFeature("Too big array size"));

    array->put_ItemsType(kTypeLong);
    // Refused even though the type is the same: what counts is that one has been set.
    EXPECT_THAT([&] { array->put_ItemsType(kTypeLong); }, ThrowsFeature("Changing array values type"));
    // Positions start at 1, so 0 and 4 are the nearest ones outside an array of three.
    for (unsigned const index : {0, 4}) {
        EXPECT_THAT([&] { array->get_ValueAt(index); }, ThrowsCode<xValueError>(kErrArrayIndex));
        EXPECT_THAT([&] { array->put_ValueAt(index, Long(1)); }, ThrowsCode<xValueError>(kErrArrayIndex));
    }
}

TEST(Arrays, KeepConvertedCopiesOfTheirItems) {
    // Text that is no number becomes 0, but the JSONB bytes become a null item.
    EXPECT_EQ(Listed(ArrayOf(kTypeLong, {Text("7"), Text("abc"), Binary("x", kTypeJSONB)})), "[7,0,NULL]");
    EXPECT_EQ(Listed(ArrayOf(kTypeVarChar, {Long(12345), Text("é"), toValue_bool(1)})), "['12345','é','1']");
    EXPECT_EQ(Listed(ArrayOf(kTypeFixedBinary, {Binary("\0\xFF"s)})), "[X'00 FF']");

    I_Value_Ptr const item = Long(1);
    auto const array = ArrayOf(kTypeLong, {item});
    // Neither the value put in nor the one handed out shares its datum with the array, so changing
    // them leaves the 1 in place.
    item->put_Long(2);
    array->get_ValueAt(1)->put_Long(3);
    EXPECT_EQ(Listed(array), "[1]");
}

// The target keeps its own item type and size. Two numbers put into three text items leave the
// third null, a single item takes just the first number, and a date that cannot be read makes its
// item null without an exception. A source that is no array, such as the last one, makes the whole
// target null.
TEST(Arrays, KeepTheirShapeWhenAssigned) {
    auto const assigned = [](I_Value_Ptr const& target, I_Value_Ptr const& source) {
        target->Assign(*source);
        return Listed(target);
    };
    I_Value_Ptr const source = ArrayOf(kTypeLong, {Long(12345), nullptr});
    EXPECT_EQ(assigned(ArrayOf(kTypeString, {Text("a"), Text("b"), Text("c")}), source), "['12345',NULL,NULL]");
    EXPECT_EQ(assigned(ArrayOf(kTypeLong, {Long(1)}), VariantOf(source)), "[12345]");
    EXPECT_EQ(assigned(ArrayOf(kTypeDate, {nullptr}), ArrayOf(kTypeString, {Text("13/45/2020")})), "[NULL]");
    EXPECT_EQ(assigned(source, Long(1)), "NULL");
}

// Packing after every item would take many minutes.
TEST(Arrays, ConvertAHundredThousandItemsInOnePass) {
    constexpr unsigned kCount = 100'000;
    Value_Array source(kTypeLong, 0, nullptr);
    source.put_Values(std::vector<I_Value_Ptr>(kCount, Long(-7)));
    // One item longer than the source, to see that the surplus position ends up null.
    Value_Array target(kTypeLLong, kCount + 1, nullptr);
    target.Assign(source);
    EXPECT_EQ(target.get_ValueAt(kCount)->get_LLong(), -7);
    EXPECT_TRUE(target.get_ValueAt(kCount + 1)->get_IsNull());
}

// Item types do not matter, just values: 1,2 as longs equals 1,2 as doubles. An array that is the
// beginning of a longer one comes first. A null item sorts after 2, whereas compounds and
// SmartCompare put nulls first.
TEST(Arrays, CompareItemByItemWithNullItemsLast) {
    auto const oneTwo = ArrayOf(kTypeLong, {Long(1), Long(2)});
    EXPECT_EQ(oneTwo->Compare(*ArrayOf(kTypeDouble, {Long(1), Long(2)})), 0);
    EXPECT_EQ(oneTwo->Compare(*ArrayOf(kTypeLong, {Long(1), Long(2), Long(3)})), -1);
    EXPECT_EQ(oneTwo->Compare(*ArrayOf(kTypeLong, {Long(1), nullptr})), -1);
    EXPECT_EQ(oneTwo->Compare(*ArrayOf(kTypeLong, {})), 1);
}

TEST(Arrays, PrintAsSqlAndAsJson) {
    EXPECT_EQ(Array2SQL(MixedArray().get()), R"(ARRAY[LONG'5','O\'B',NULL])");
    EXPECT_EQ(
        OutputOf(Python("import json, sys; print(json.loads(sys.argv[1]))", {Utf8(Array2JSON(MixedArray().get()))})),
        "[5, \"O'B\", None]\n");
    EXPECT_EQ(Listed(JSON2Array("[1,2.5,\"x\"]", false)), "['1','2.5','x']");
    // Broken JSON gives a null array and no exception.
    EXPECT_TRUE(JSON2Array("[1,", false)->get_IsNull());
}

TEST(Arrays, RefuseEveryTruncatedForm) {
    std::string const packed = Stored(MixedArray());
    for (std::size_t size = 1; size < packed.size(); ++size) {
        I_Value_Ptr const array = NullValue(kTypeArray);
        PutBytes(array, packed.substr(0, size));
        // Eight bytes are exactly the type and the size without the flag byte, which is how a null
        // array is packed. This one cut is therefore a valid form.
        if (size == 8)
            EXPECT_TRUE(array->get_IsNull());
        else
            EXPECT_THAT([&] { Listed(array); }, ThrowsCode<xValueError>(kErrArrayBinaryForm)) << size;
    }
}

TEST(Arrays, ReadDamagedFormsSafely) {
    std::string const packed = Stored(MixedArray());
    int refused = 0;
    for (std::size_t position = 0; position < packed.size(); ++position) {
        // Tries the values 0 to 42 one by one, then 113, 184 and 255: small numbers densely,
        // because they can pass for types, sizes and flags, and large ones as samples.
        for (int byte = 0; byte < 256; byte += byte < 42 ? 1 : 71) {
            std::string damaged = packed;
            damaged[position] = static_cast<char>(byte);
            I_Value_Ptr const array = PlainValue(kTypeArray);
            PutBytes(array, damaged);
            try {
                // Some damage still gives a readable array, so both outcomes are accepted, but the
                // sole exception allowed is the library's own.
                Listed(array);
            } catch (xException const&) {
                ++refused;
            }
        }
    }
    // Guards against a loop that proves nothing because no damage was ever noticed.
    EXPECT_GT(refused, 0);

    // The forms have, in turn, a huge size without a flag byte, a huge size without an item type,
    // arrays as items, and the type 77. The first is the null form, which an array that cannot be
    // null must refuse.
    for (std::string const& form : {Word(kTypeLong) + Word(0xFFFFFFF0), Word(0) + Word(0xFFFFFFF0) + "\0"s,
                                    Word(kTypeArray) + Word(0) + "\0"s, Word(77) + Word(0) + "\0"s}) {
        I_Value_Ptr const array = PlainValue(kTypeArray);
        PutBytes(array, form);
        EXPECT_THAT([&] { Listed(array); }, ThrowsCode<xValueError>(kErrArrayBinaryForm));
    }

    I_Value_Ptr const null = NullValue(kTypeArray);
    PutBytes(null, Word(kTypeLong) + Word(0xFFFFFFF0));
    EXPECT_TRUE(null->get_IsNull());
    // While the array is null its huge size does no harm. Making it non-null would need that many
    // items, so the size is refused at this point.
    EXPECT_THAT([&] { null->put_IsNull(false); }, ThrowsCode<xValueError>(kErrArrayBinaryForm));
}

TEST(Arrays, RefuseToPrintEndlessNesting) {
    I_Value_Ptr nested = Long(1);
    for (int depth = 1; depth <= 100; ++depth) {
        nested = ArrayOf(kTypeVariant, {nested});
        // Shallow nesting must still print, so a limit on the depth has to lie somewhere between 3
        // and 100.
        if (depth == 3) {
            EXPECT_EQ(Listed(nested), "[[[LONG'1']]]");
        }
    }
    EXPECT_THAT([&] { Listed(nested); }, ThrowsCode<xValueError>(kErrArrayBinaryForm));
}

TEST(Arrays, TravelWholeOrItemByItem) {
    for (I_Converter* const converter : {GetConverter_UTF8(), static_cast<I_Converter*>(nullptr)}) {
        MemoryPacket packet;
        packet.converter = converter;
        I_Value_Ptr const sent = ArrayOf(kTypeText, {Text("a€"), nullptr, Text("")});
        I_Value_Ptr const received = ArrayOf(kTypeLong, {Long(1)});
        Send(sent, packet);
        // The first entry tells the receiver how to read the rest: true for the packed form in one
        // piece, used without a converter, and false for separate items, whose text can then be
        // converted.
        EXPECT_EQ(std::get<bool>(packet.items.front()), converter == nullptr);
        EXPECT_EQ(packet.get_ValueCount(), 1U);
        Receive(received, packet);
        // The receiver held one long and now has three texts: unlike Assign, a transfer replaces
        // its item type and size.
        EXPECT_EQ(Listed(received), "['a€',NULL,'']");

        sent->put_IsNull(true);
        Transfer(sent, received, packet);
        EXPECT_TRUE(received->get_IsNull());
        // A null still carries the size, so the receiver keeps three positions.
        EXPECT_EQ(query<I_ValueArray>(received)->get_DimSize(), 3U);
    }
}

TEST(Arrays, TakeOnlyTextItemByItem) {
    MemoryPacket packet;
    // Announces separate items of a date type. That way of sending exists for text, so the
    // receiver must refuse it.
    packet.items = {false, unsigned{kTypeDate}, 1U, 0U, true};
    EXPECT_THAT([&] { Receive(PlainValue(kTypeArray), packet); }, ThrowsCode<xValueError>(kErrArrayBinaryForm));
}

}  // namespace
}  // namespace qmx::test
