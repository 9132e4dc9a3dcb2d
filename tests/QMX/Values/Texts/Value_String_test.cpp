/*
 * Checks string and text values: cutting to a length, buffer sizes, encodings, comparison, index
 * keys and travel between client and server. A string has a fixed number of characters, while a
 * text value grows and shrinks its buffer. Content is held as UTF-16 units or as 8-bit text, and a
 * mark on the value tells which, so anything that stores must set both together. Keys have a
 * length byte and limited room, so long values are compared by the part that a key keeps. Send,
 * Receive and Transfer pass values through a MemoryPacket, whose flag and converter stand for the
 * peer's encoding.
 */
#include <climits>

#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "QMX/publ/Values/Texts/Value_Text.h"
#include "hosts/engine/text/Localizable.h"
#include "tests/QMX/Values/samples.h"

namespace qmx::test {
namespace {

using testing::ElementsAre;
using testing::VariantWith;

smart_ptr<Value_string> StringOf(int maxChars, String const& text, COMPARE_TYPE order = NatureCompare) {
    smart_ptr<Value_string> value = make_smart<Value_string_null>(maxChars, nullptr, order);
    value->put_String(text);
    return value;
}

/// A client's value, which keeps 8-bit text as it comes.
smart_ptr<Value_string> Remote(char const* text, int maxChars = 20) {
    auto value = make_smart<Value_string>(maxChars);
    // The flag must be set before the text, because it decides whether 8-bit text is kept or
    // converted.
    value->put_IsRemote(true);
    value->put_String(text);
    return value;
}

String Letters(std::size_t count) { return std::string(count, 'x').c_str(); }

TEST(Strings, CutWhatExceedsTheirLength) {
    I_Value_Ptr const value = ValueOf(kTypeString, "0123456789012345678901234");
    EXPECT_EQ(TextOf(value), "01234567890123456789");
    EXPECT_EQ(TextOf(value, 3), "012");
    // Twenty characters take 40 bytes in UTF-16, and the allocation adds 2 for the terminator,
    // which does not count towards the storage size.
    EXPECT_EQ(value->get_ByteLength(), 40U);
    EXPECT_EQ(value->get_Allocated(), 42U);
    EXPECT_EQ(value->get_StorageSize(), 40U);
    EXPECT_EQ(PlainValue(kTypeVarChar)->get_MaxChars(), 2044U);

    // Four characters and the terminator.
    char narrow[5];
    UChar wide[5];
    EXPECT_EQ(value->get_String(narrow, 4), narrow + 4);
    EXPECT_STREQ(narrow, "0123");
    EXPECT_EQ(value->get_String(wide, 4), wide + 4);
    EXPECT_EQ(String(wide), "0123");
}

TEST(Strings, KeepNoHalfOfACharacterThatTheyCut) {
    std::string const smile = "\U0001F600";
    // The smile takes two units. Three units would hold "ab" and its first half, so the half is
    // dropped as well and two units remain.
    EXPECT_EQ(TextOf(StringOf(3, ("ab" + smile).c_str())), "ab");
    EXPECT_EQ(TextOf(StringOf(4, ("ab" + smile).c_str())), "ab" + smile);
    // A lone half that arrives as such is kept, since the rule concerns what cutting leaves behind
    // and not the content.
    String const half(String(smile.c_str()).c_str(), 1);
    EXPECT_EQ(StringOf(1, half)->get_Length(), 1U) << "nothing was cut";

    // A key has room for 127 units.
    I_Value_Ptr const value = StringOf(200, "");
    // 126 letters and the smile make 128 units, one too many for a key. Cutting at 127 would split
    // the pair, so 126 are left.
    value->CopyFromIndex(KeyOf(Text((std::string(126, 'x') + smile).c_str())).data(), false);
    EXPECT_EQ(value->get_Length(), 126U);
}

TEST(Strings, PrintAndParseNumbers) {
    auto const printed = [](int maxChars, auto put, auto number) {
        I_Value_Ptr const value = StringOf(maxChars, "old");
        (*value.*put)(number);
        return TextOf(value);
    };
    EXPECT_EQ(printed(5, &I_Value::put_Long, INT_MIN), "-2147");
    EXPECT_EQ(printed(20, &I_Value::put_Double, 1234567.0), "1.23457E+06");
    EXPECT_EQ(printed(2, &I_Value::put_Boolean, true), "1");
    // A boolean is not cut like a number: with room for one character it writes nothing at all,
    // and the old text is gone too.
    EXPECT_EQ(printed(1, &I_Value::put_Boolean, true), "");

    EXPECT_EQ(Text("trueX")->get_Double(), 1.0);
    EXPECT_EQ(Text("true")->get_Byte(), 0);
    // Twelve digits: wide text is read for 11 units, all of them zeros, while the 8-bit text of a
    // remote value is read through to the 1.
    EXPECT_EQ(Text("000000000001")->get_Long(), 0);
    EXPECT_EQ(Remote("000000000001")->get_Long(), 1);
    EXPECT_EQ(Remote("none")->get_ULLong(), 0U);
}

TEST(Strings, WithoutABufferStayEmpty) {
    // A string made without a length has no buffer, so each way of storing has to cope with having
    // nowhere to write.
    I_Value_Ptr const value = make_smart<Value_string>();
    value->put_String("12");
    value->put_Long(12);
    value->Assign(*ValueOf(kTypeDate, "01/02/2020"));
    value->CopyFromIndex(KeyOf(Text("12")).data(), false);
    value->Init();
    value->Increment();
    EXPECT_EQ(TextOf(value), "");
    EXPECT_EQ(value->get_Long(), 0);
}

TEST(Strings, RefuseSizesBeyond32Bits) {
    // INT_MAX characters need 2 * (2^31 - 1) + 2 = 2^32 bytes with the terminator, which would
    // wrap to 0 in 32 bits.
    for (int const maxChars : {INT_MAX, -2})
        EXPECT_THAT([&] { make_smart<Value_string>(maxChars); }, ThrowsCode<xFeatureError>(kErrFeatureNotSupported));

    for (bool const remote : {false, true}) {
        I_Value_Ptr const value = Text("kept");
        value->put_IsRemote(remote);
        MemoryPacket packet;
        // The packet announces a length and whether the text is 8-bit, but holds no text. The size
        // must be refused before the old content is given up, hence "kept" below.
        packet.items = {0xFFFFFFFFU, remote};
        EXPECT_THAT([&] { Receive(value, packet); }, ThrowsCode<xFeatureError>(kErrFeatureNotSupported));
        EXPECT_EQ(TextOf(value), "kept");
    }

    char const* const bytes = "too long";
    for (unsigned const type : {kTypeString, kTypeText, kTypeJSON})
        EXPECT_THROW(NullValue(type)->put_String(bytes, bytes + INT_MAX + 1), std::length_error) << type;
}

TEST(Strings, StayTerminated) {
    auto const value = StringOf(5, "12345");
    value->CopyFromIndex(KeyOf(Text("7")).data(), false);
    // Reading through the bare pointer finds the end by its terminator, so this fails if the
    // shorter key leaves "2345" standing behind the 7.
    EXPECT_EQ(String(reinterpret_cast<UChar const*>(value->begin())), "7");
    value->CopyFromIndex(KeyOf(Text("12345678")).data(), false);
    EXPECT_EQ(TextOf(value), "12345");
    // A byte length beyond the buffer is held to the 5 characters that fit.
    value->put_ByteLength(100);
    EXPECT_EQ(value->get_Length(), 5U);

    reinterpret_cast<UChar*>(value->begin())[2] = 0;
    // LocateEnd looks for the first zero unit and takes it as the new end. begin() counts in
    // bytes, so two units are 4 bytes.
    EXPECT_EQ(value->LocateEnd(), value->begin() + 4);
    EXPECT_EQ(TextOf(value), "12");
}

TEST(Strings, MarkSingleByteTextAsLongAsTheyHoldIt) {
    EXPECT_EQ(Stored(Remote("ab")), "ab");
    // Starts with two single bytes and then stores something else. If the mark for 8-bit text
    // outlived that, the new units would be read as bytes.
    auto const after = [](auto store) {
        auto const value = Remote("ab");
        store(*value);
        return TextOf(value);
    };
    EXPECT_EQ(after([](I_Value& value) { value.put_String(u"Ωx"_u); }), "Ωx");
    EXPECT_EQ(after([](I_Value& value) { value.put_Long(42); }), "42");
    EXPECT_EQ(after([](I_Value& value) { value.Assign(*Text("wide")); }), "wide");
    EXPECT_EQ(after([](I_Value& value) { value.Assign(*Long(42)); }), "42");
    EXPECT_EQ(after([](I_Value& value) { value.Assign(*ValueOf(kTypeDate, "01/02/2020")); }), "01/02/2020");

    for (unsigned const type : {kTypeString, kTypeText, kTypeDate}) {
        I_Value_Ptr const local = NullValue(type);
        // The source holds 8-bit text and the target does not, so the text must be converted and
        // not copied byte by byte.
        local->Assign(*Remote("01/02/2020"));
        EXPECT_EQ(TextOf(local), "01/02/2020") << type;
    }
    EXPECT_EQ(Remote("ab")->Compare(*Text("ab")), 0);
}

TEST(Strings, KeepTheirZerosInEitherEncoding) {
    constexpr UChar kText[] = {'a', 0, 'b'};
    smart_ptr<Value_string> const value = StringOf(9, "");
    // The array has no terminator, so the length comes from the two pointers and the zero in the
    // middle counts as text.
    value->put_String(kText, std::end(kText));
    value->Recode(true);
    EXPECT_EQ(Stored(value), std::string("a\0b", 3));
    value->Recode(false);
    EXPECT_EQ(value->get_Length(), 3U);
}

TEST(Strings, CompareByCollationOrByLengthAndBytes) {
    EXPECT_EQ(Text("abc")->Compare(*Text("ABC")), 0);
    EXPECT_GT(Text("b")->Compare(*Text("aa")), 0);
    // The binary order looks at the length first: "b" is shorter than "aa" and therefore less,
    // although its letter is greater. Two remote values are ordered this way without asking for
    // it.
    EXPECT_LT(Text("b")->Compare(*Text("aa"), BinaryCompare), 0);
    EXPECT_LT(Remote("b")->Compare(*Remote("aa")), 0);

    auto const binary = StringOf(9, "b", BinaryCompare);
    EXPECT_LT(binary->Compare(*Text("aa")), 0);
    EXPECT_LT(binary->CompareIndexValues(KeyOf(binary).data(), KeyOf(Text("aa")).data(), false), 0);
    for (I_Value_Ptr const judge : {binary, StringOf(9, "")}) {
        // The number limits the comparison to that many characters: "ab" equals "ab", but the
        // third character puts c before d.
        EXPECT_EQ(judge->CompareToIndexValue(Text("abc").get(), KeyOf(Text("abde")).data(), 2, false), 0);
        EXPECT_LT(judge->CompareToIndexValue(Text("abc").get(), KeyOf(Text("abde")).data(), 3, false), 0);
    }
}

TEST(Strings, CutLongKeys) {
    // The first byte holds the length in bytes, here 4 for two units, with the low byte of a unit
    // first.
    EXPECT_EQ(KeyOf(Text("ab")), std::string("\4a\0b\0", 5));
    EXPECT_EQ(KeyOf(Text(Letters(200))).size(), 256U);
    EXPECT_EQ(KeyOf(Remote(std::string(300, 'x').c_str(), 300)).size(), 128U);

    for (I_Value_Ptr const& value : {Text(Letters(200)), I_Value_Ptr(Remote(std::string(250, 'x').c_str(), 300))})
        EXPECT_EQ(value->CompareToIndexValue(value.get(), KeyOf(value).data(), 0, false), 0);
}

TEST(Strings, ReadKeysInTheStorageEncoding) {
    auto const utf8 = make_smart<kestrimor::engine::Localizable>("UTF-8", GetConverter_UTF8());
    for (COMPARE_TYPE const order : {NatureCompare, BinaryCompare}) {
        Value_string judge(9, utf8, order);
        judge.SetupConversionFlag();
        // The key counts bytes in the storage encoding: é takes two in UTF-8, so "aé" has the
        // length byte 3 although it is two units long.
        EXPECT_EQ(judge.CompareToIndexValue(Text("aé").get(), "\3aé", 0, false), 0);
        EXPECT_LT(judge.CompareIndexValues("\2ab", "\2ac", false), 0);
    }
}

TEST(Strings, EqualTheirOwnKeyInAnyStorageEncoding) {
    auto const utf8 = make_smart<kestrimor::engine::Localizable>("UTF-8", GetConverter_UTF8());
    for (COMPARE_TYPE const order : {NatureCompare, BinaryCompare}) {
        // The euro sign takes one unit but three UTF-8 bytes, so its row is cut at another
        // character than a row of plain letters.
        for (String const& text : {String("abc"), Letters(200), Letters(300), String("€") += Letters(200)}) {
            auto const judge = make_smart<Value_string>(400, utf8, order);
            judge->SetupConversionFlag();
            judge->put_String(text);
            std::string const key = KeyOf(judge);
            EXPECT_EQ(judge->CompareToIndexValue(Text(text).get(), key.data(), 0, false), 0) << Utf8(text);
            EXPECT_LT(judge->CompareToIndexValue(Text(text.left(2)).get(), key.data(), 0, false), 0);

            auto const encoded = make_smart<Value_string>(400);
            // Text that was converted to UTF-8 beforehand must give the same key as text that is
            // converted while the key is made.
            encoded->DoAssignFromUTF16(judge.get(), GetConverter_UTF8());
            EXPECT_EQ(KeyOf(encoded), key);
            // A cut key read back and written again must not shrink or change any further.
            judge->CopyFromIndex(key.data(), false);
            EXPECT_EQ(KeyOf(judge), key);
        }
    }
}

TEST(Strings, RunThroughTheAlphabet) {
    auto const value = StringOf(10, "");
    value->Init();
    EXPECT_EQ(TextOf(value), "aaaaa");
    value->Increment();
    EXPECT_EQ(TextOf(value), "bbbbb");
    // The first letter decides: z is followed by a, and the whole text is filled with the result
    // while its length stays at 2.
    value->put_String("zb");
    value->Increment();
    EXPECT_EQ(TextOf(value), "aa");
}

TEST(Strings, TravelInThePeersEncoding) {
    for (bool const singleByte : {true, false}) {
        MemoryPacket packet;
        packet.isSingleByte = singleByte;
        packet.converter = GetConverter_UTF8();
        Send(Text("€€€"), packet);
        // A string travels as its length in bytes, the 8-bit flag and the encoded bytes: three
        // euro signs of three bytes make 9. The three items still count as one value.
        EXPECT_THAT(packet.items, ElementsAre(VariantWith<unsigned>(9), VariantWith<bool>(singleByte),
                                              VariantWith<std::string>("€€€")));
        EXPECT_EQ(packet.get_ValueCount(), 1U);

        // The receiver is made for one character and has to take all three, so an arriving text is
        // not cut to the declared length.
        auto const received = StringOf(1, "");
        Receive(received, packet);
        EXPECT_EQ(TextOf(received), "€€€");
    }

    auto const server = StringOf(1, "");
    Transfer(Remote("größer"), server);
    EXPECT_EQ(TextOf(server), "größer");
    auto const client = Remote("x", 1);
    Transfer(server, client);
    EXPECT_EQ(TextOf(client), "größer");
}

TEST(Strings, ArriveAsTheyWereSetOnTheClient) {
    for (bool const singleByte : {true, false}) {
        MemoryPacket packet;
        packet.isSingleByte = singleByte;
        packet.converter = GetConverter_UTF8();
        I_Value_Ptr const client = Remote("");
        I_Value_Ptr const server = StringOf(1, "");
        client->put_String(String("größer"));
        Transfer(client, server, packet);
        // The sender is remote and the receiver is not, and the way back swaps the roles, so both
        // conversions run in either encoding of the packet.
        EXPECT_EQ(TextOf(server), "größer");
        Transfer(server, client, packet);
        EXPECT_EQ(TextOf(client), "größer");
    }
}

TEST(Strings, TravelWithoutTheirNullState) {
    I_Value_Ptr const received = NullValue(kTypeString);
    Transfer(Text("x"), received);
    // The receiver does not mirror the sender's state: arriving text leaves it null, while the
    // empty text of a null sender ends its null state.
    EXPECT_TRUE(received->get_IsNull());
    Transfer(NullValue(kTypeString), received);
    EXPECT_FALSE(received->get_IsNull());
    EXPECT_EQ(TextOf(received), "");
}

TEST(Strings, ReportAFailingPacketConverter) {
    // Reports the failure both as its result and through status, so either way of checking it
    // finds the error.
    struct Failing : I_Converter {
        unsigned char get_MaxCharSize() const override { return 1; }
        int FromUnicode(char*, int, UChar const*, int, int& status) const override {
            return status = kConversionFailed;
        }
        int ToUnicode(UChar*, int, char const*, int, int& status) const override { return status = kConversionFailed; }
    } failing;
    MemoryPacket packet;
    packet.converter = &failing;
    EXPECT_THAT([&] { Send(Text("x"), packet); }, ThrowsCode<xInternalError>(kErrInternal));
    // The value has already been counted when the conversion fails.
    EXPECT_EQ(packet.get_ValueCount(), 1U);
    packet.items = {2U, false, std::string("xx")};
    EXPECT_THAT([&] { Receive(Text("x"), packet); }, ThrowsCode<xInternalError>(kErrInternal));

    // 8-bit text is for the value's own converter.
    packet.items = {2U, true, std::string("é")};
    I_Value_Ptr const received = Text("x");
    Receive(received, packet);
    EXPECT_EQ(TextOf(received), "é");
}

TEST(Texts, KeepABufferThatIsAtLeastHalfUsed) {
    I_Value_Ptr const text = PlainValue(kTypeText);
    EXPECT_EQ(text->get_Allocated(), 258U);
    // A buffer of 2002 bytes still serves 600 letters, which need 1202. 400 letters need 802, less
    // than half, so a new buffer of exactly that size replaces it.
    for (auto const& [length, allocated] : {std::pair{1000U, 2002U}, {600, 2002}, {400, 802}, {0, 2}}) {
        text->put_String(Letters(length));
        EXPECT_EQ(text->get_Length(), length);
        EXPECT_EQ(text->get_Allocated(), allocated);
    }
    text->put_Long(INT_MIN);
    EXPECT_EQ(TextOf(text), "-2147483648");
    // Eleven characters and the terminator take 24 bytes.
    EXPECT_EQ(text->get_Allocated(), 24U);
    text->put_Double(1);
    text->put_LLong(1);
    EXPECT_EQ(text->get_Allocated(), 82U);
}

TEST(Texts, MakeRoomForAKeyWhereAStringKeepsItsBound) {
    auto const utf8 = make_smart<kestrimor::engine::Localizable>("UTF-8", GetConverter_UTF8());
    auto const encoded = make_smart<Value_text_null>(utf8);
    encoded->SetupConversionFlag();
    // The texts are all digits because a JSON value must accept them too.
    for (auto const& [kept, text] : {std::pair{ValueOf(kTypeText, ""), "267713406112"},
                                     {ValueOf(kTypeJSON, "26"), "267713406112"},
                                     {I_Value_Ptr(encoded), "267713406112"},
                                     {I_Value_Ptr(StringOf(2, "")), "26"}}) {
        // Storing the short text first leaves a buffer too small for the key, so the growing types
        // have to make room. The string of two characters cuts the key instead.
        kept->put_String("26");
        std::string const key = KeyOf(Text("267713406112"));
        // \014 is octal for 12, the byte length of the digits in UTF-8; the other keys hold two
        // bytes per digit.
        kept->CopyFromIndex(kept == encoded ? "\014267713406112" : key.data(), false);
        EXPECT_EQ(TextOf(kept), text) << kept->get_Type();
    }
}

TEST(Texts, TakeTheWholeOfAnySource) {
    // 300 letters exceed the 128 characters that a new text value has room for, so taking them
    // over means growing the buffer.
    String const letters = Letters(300);
    for (I_Value_Ptr const& source : {Text(letters), Binary(letters.getBufferA()), VariantOf(Text(letters))}) {
        I_Value_Ptr const text = PlainValue(kTypeText);
        text->Assign(*source);
        EXPECT_EQ(text->get_String(), letters) << source->get_Type();
    }
}

TEST(Texts, TakeAPartOfTheirOwnText) {
    I_Value_Ptr const text = toValue_text(Letters(100) += "tail");
    auto const* const units = reinterpret_cast<UChar const*>(text->begin());
    // The source lies in the value's own buffer, and 4 of 104 units are few enough to replace that
    // buffer. The old one must stay alive until the units are copied.
    text->put_String(units + 100, units + 104);
    EXPECT_EQ(TextOf(text), "tail");
}

TEST(Texts, HoldAllThatAConverterMakesOfASource) {
    Value_text_null text;
    // Three units become 9 bytes, so the length of the source is no measure of the room that the
    // result needs.
    text.DoAssignFromUTF16(StringOf(3, "€€€").get(), GetConverter_UTF8());
    EXPECT_EQ(std::string(text.begin(), text.end()), "€€€");
    EXPECT_FALSE(text.get_IsNull());
}

}  // namespace
}  // namespace qmx::test
