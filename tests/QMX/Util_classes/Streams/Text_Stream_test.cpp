/*
 * Writes and reads text through streams on files and through a stream that appends to a string.
 * The fixture keeps one stream on a temporary file, and its helpers replace the content, read it
 * back whole, or parse one value at the current position. Text in a file is stored as two-byte
 * units behind a two-byte signature, so offsets are in bytes and the first character is at 2.
 * Since writing and reading share one position, the helpers seek to the start between the two.
 */
#include <limits>

#include "QMX/publ/Files/FileFactories.h"
#include "QMX/publ/Files/File_RAM.h"
#include "QMX/publ/Files/Locations/Location.h"
#include "QMX/publ/Util_classes/Streams/String_Stream.h"
#include "QMX/publ/Util_classes/Streams/Text_Stream_OnFile.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

using namespace std::string_literals;

// Any other pointer would be written as a `bool`.
template <class Text>
constexpr bool is_written = requires(I_OStream& stream, Text text) { stream.put(text); };
static_assert(is_written<char*> && is_written<UChar*> && !is_written<char16_t const*> && !is_written<void*>);

class TextStream : public testing::Test {
protected:
    // The body runs before the members are destroyed, so the stream is closed while its file and
    // folder still exist.
    ~TextStream() override { stream.Close(); }

    // Reads from the first character on and leaves the position behind what was read. A zero unit
    // in the text would cut the result short, because it is converted as a terminated string.
    std::string Written() {
        UString units(stream.get_ByteSize() / sizeof(UChar), 0);
        stream.Seek(0, kFromStart);
        stream.get(units.data(), units.size());
        return Utf8(units.c_str());
    }

    void Give(char const* text) {
        // Two bytes keep the signature and drop the text. The file is cut behind the stream's
        // back, so the seek that follows is needed before writing.
        file->put_Length(2);
        stream.Seek(0, kFromStart);
        stream.put(text).Seek(0, kFromStart);
    }

    template <class T>
    T Next() {
        T value{};
        stream.get(value);
        return value;
    }

    template <class... Types>
    void ExpectRoundTrip(Types... values) {
        Give("");
        (stream.put('\n').put(values), ...);
        stream.Seek(0, kFromStart);
        // The braces matter: a braced list is evaluated from left to right, so the values are read
        // in the order they were written. Function-call parentheses would leave that order open.
        EXPECT_EQ(std::tuple{Next<Types>()...}, std::tuple(values...));
    }

    template <class... Types>
    void ExpectExtremesRoundTrip() {
        // The two packs expand one after the other, all minima before all maxima. This suits
        // integers only, since min() of a floating type is its smallest positive normal value.
        ExpectRoundTrip(std::numeric_limits<Types>::min()..., std::numeric_limits<Types>::max()...);
    }

    // The order of these three members counts: the file is created inside the folder and the
    // stream is built on the file, and they are destroyed in reverse.
    TempFolder const folder;
    smart_ptr<I_File> const file = CreateTextFile(CreateDiskLocation((folder / "text").c_str()));
    Text_Stream_OnFile stream{file};
};

TEST_F(TextStream, StoresUtf16AfterASignatureWithCarriageReturnsForLineFeeds) {
    smart_ptr<I_IStream> const created = CreateTextStream(CreateDiskLocation((folder / "new").c_str()));
    query<I_OStream>(created)->put("a\nä\r\n").put('\n').put("xy"_u, 1).put(static_cast<void const*>("raw"), 3).Close();
    // A line feed becomes a carriage return even after another one, so "\r\n" is stored as two.
    // The count of 1 keeps only the x, and the three raw bytes add nothing.
    EXPECT_EQ(folder.Read("new"),
              "\xFF\xFE"
              "a\0\r\0\xE4\0\r\0\r\0\r\0x\0"s);
    EXPECT_EQ(created->QueryInterface(kIID_Unknown), static_cast<I_Unknown*>(created.get()));
}

TEST_F(TextStream, CopiesAsMuchAsItIsTold) {
    stream.put("abc", 2).put("de"_u);
    EXPECT_EQ(Written(), "abde");
    UChar units[] = {'x', 'x', 'x', 0};
    stream.Seek(0, kFromStart);
    // For an untyped pointer the count is in bytes: four bytes fill two units and leave the third
    // 'x' alone.
    stream.get(static_cast<void*>(units), 2 * sizeof(UChar));
    EXPECT_EQ(String(units), "abx");
}

TEST_F(TextStream, WritesNumbersInDecimalWithNothingBetween) {
    // The bool comes out as 1 right behind -12, the double is cut to six significant digits, and
    // the uint8_t is written as a number, not as a character.
    stream.put(-12).put(true).put(' ').put(1.5).put(' ').put(0.1F).put(' ').put(1234567.0).put(uint8_t{200});
    EXPECT_EQ(Written(), "-121 1.5 0.1 1.23457e+06200");
}

TEST_F(TextStream, NumbersReadBackTheLastOneIncluded) {
    ExpectExtremesRoundTrip<bool, unsigned char, short, unsigned short, int, unsigned, unsigned long, long long,
                            unsigned long long>();
    ExpectRoundTrip(-0.25F, 1e-300);
}

TEST_F(TextStream, NumberAtTheEndOfAPageInMemoryReadsBack) {
    auto const memory = make_smart<File_RAM>();
    memory->Create();
    Text_Stream_OnFile inMemory(memory);
    // Offsets start after the two signature bytes, so the four bytes of "42" end exactly where the
    // page and the file end.
    inMemory.Seek(File_RAM::kPageSize - 6, kFromStart);
    inMemory.put(42).Seek(4, kBackward);
    int number = 0;
    inMemory.get(number);
    EXPECT_EQ(number, 42);
}

TEST_F(TextStream, ReadsNothingWrongAfterAReadWithoutMemory) {
    struct FailingFile : File_RAM {
        uint32_t DoRead(char* buffer, uint64_t position, uint32_t count) const override {
            // The exchange clears the flag while testing it, so just the first read throws. The
            // test relies on construction and writing not reading the file, or the failure would
            // be spent before the get.
            if (std::exchange(fails, false)) throw std::bad_alloc();
            return File_RAM::DoRead(buffer, position, count);
        }
        mutable bool fails = true;
    };
    auto const file = make_smart<FailingFile>();
    file->Create();
    Text_Stream_OnFile failing(file);
    failing.put(42).put(' ').Seek(0, kFromStart);
    int number = 0;
    EXPECT_THROW(failing.get(number), std::bad_alloc);
    failing.get(number);
    EXPECT_EQ(number, 42);
}

TEST_F(TextStream, ReadsAheadUntilItSeeksFromTheStartOrTheEnd) {
    struct CountingFile : File_RAM {
        uint32_t DoRead(char* buffer, uint64_t position, uint32_t count) const override {
            ++reads;
            return File_RAM::DoRead(buffer, position, count);
        }
        mutable int reads = 0;
    };
    auto const counted = make_smart<CountingFile>();
    counted->Create();
    Text_Stream_OnFile reader(counted), writer(counted);
    // The numbers and spaces make 3890 units or 7780 bytes, so fewer than ten reads are possible
    // only in large blocks.
    for (int i = 0; i < 1000; ++i) writer.put(i).put(' ');

    int number = -1;
    for (int i = 0; i < 1000; ++i) {
        reader.get(number);
        ASSERT_EQ(number, i);
    }
    EXPECT_LT(counted->reads, 10);

    writer.Seek(0, kFromStart);
    // Replaces the leading 0 with 7 after the reader has buffered it. The reader sees the 7 only
    // if its seek from the start drops what it had read ahead.
    writer.put(7);
    reader.Seek(0, kFromStart);
    reader.get(number);
    EXPECT_EQ(number, 7);
}

TEST_F(TextStream, ReadingANumberSkipsSpaceAndConsumesWhatEndsIt) {
    // The space ends 42 and the line feed ends 5. An unsigned char takes at most three digits, so
    // 123 is read and the 4 is consumed as its end. The failed read at 'x' consumes it too, which
    // is why the next one reports the end of the file.
    Give(" \t42 +5\n1234;x");
    EXPECT_EQ(Next<int>(), 42);
    EXPECT_EQ(Next<int>(), 5);
    EXPECT_EQ(Next<unsigned char>(), 123);
    EXPECT_EQ(Next<char>(), ';');
    EXPECT_THAT([&] { Next<int>(); }, ThrowsCode<xExternalError>(kErrStreamNotANumber));
    EXPECT_THAT([&] { Next<int>(); }, ThrowsCode<xOSFileError>(kErrEndOfFile));
}

TEST_F(TextStream, SeeksFromAfterTheSignatureAndNeverBeforeTheFile) {
    Give("a\nc");
    EXPECT_EQ(stream.Tell(), 2U);
    EXPECT_EQ(stream.Seek(2, kForward), 4U);
    EXPECT_EQ(stream.GetChar(), '\n');
    // The file has 2 + 3 * 2 = 8 bytes, so two from the end is 6. Going back 9 from there, or 9
    // from the end, would land before byte 0, and 4 is no known mode; a refused seek keeps the
    // position, so 'c' comes next.
    EXPECT_EQ(stream.Seek(2, kFromEnd), 6U);
    for (ESeekMode const mode : {kBackward, kFromEnd, ESeekMode{4}}) {
        EXPECT_EQ(stream.Seek(9, mode), I_Stream::kSeekRefused) << mode;
    }
    EXPECT_EQ(stream.GetChar(), 'c');
}

TEST_F(TextStream, NewStreamOnAnOldFileStartsAtItsFirstCharacter) {
    Give("17");
    stream.Close();
    smart_ptr<I_IStream> const again = CreateTextStreamOnFile(CreateOrOpenTextFile(file->get_Location()));
    int number = 0;
    again->get(number).Close();
    EXPECT_EQ(number, 17);
}

TEST_F(TextStream, IndentationStaysBetweenNoneAndSixtyThreeTabs) {
    String text;
    String_Stream inString(&text);
    for (I_OStream* out : std::initializer_list<I_OStream*>{&stream, &inString}) {
        // Without any indentation this must do nothing. The steps then add up to 0, 3 and 70, and
        // the last is held at 63.
        out->IndentLeft();
        for (int const deeper : {0, 3, 67}) {
            for (int i = 0; i < deeper; ++i) out->IndentRight();
            out->WriteIndent();
            out->put('|');
        }
    }
    EXPECT_EQ(Written(), "|\t\t\t|" + std::string(63, '\t') + '|');
    EXPECT_EQ(Utf8(text), Written());
}

TEST(StringStream, AppendsTextAndReadsNothing) {
    String text = ">";
    {
        smart_ptr<I_OStream> const out = make_smart<String_Stream>(&text);
        out->put(true)
            .put(uint8_t{255})
            .put(short{-3})
            .put('\n')
            .put(~0UL)
            .put(' ')
            .put(1.5F)
            .put("ä\n")
            .put("xy"_u, 1);
        // The size of this stream counts units, not bytes, and includes the '>' that was there
        // before.
        EXPECT_EQ(out->get_ByteSize(), static_cast<unsigned>(text.length()));
        int untouched = 9;
        EXPECT_FALSE(query<I_IStream>(out)->get(untouched).CanRead());
        EXPECT_EQ(untouched, 9);
    }
    // A single '\n' character turns into '\r', while the one inside a text stays as it is.
    EXPECT_EQ(text, ">1255-3\r18446744073709551615 1.5ä\nx");
}

}  // namespace
}  // namespace qmx::test
