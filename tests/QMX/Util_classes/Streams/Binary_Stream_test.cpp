/*
 * Puts values into an in-memory pipe, compares its raw bytes with the expected ones, and reads
 * them back from the same pipe. Later cases look at bytes put back in front of the source, a
 * source that is not ready, a write that falls short, and reads that reach the end of a file on
 * disk or in memory. The expected bytes are little-endian and assume an eight-byte unsigned long.
 */
#include "QMX/publ/Util_classes/Streams/Binary_Stream.h"

#include <algorithm>
#include <cstring>

#include "QMX/publ/Files/FileFactories.h"
#include "QMX/publ/Files/File_RAM.h"
#include "QMX/publ/Files/Locations/Location.h"
#include "QMX/publ/Util_classes/Streams/File_Stream_T.h"
#include "tests/support/qmx/Pipe.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

using namespace std::string_literals;

template <class T>
void ExpectForm(T value, std::string const& bytes) {
    Pipe pipe;
    pipe.put(value);
    EXPECT_EQ(pipe.bytes, bytes) << value;
    T read{};
    EXPECT_EQ(pipe.get(read).get_LastCount(), bytes.size());
    EXPECT_EQ(read, value);
}

TEST(BinaryStream, ValuesAreTheirBytesInMemory) {
    ExpectForm(true, "\1");
    ExpectForm('a', "a");
    ExpectForm(short{-2}, "\xFE\xFF");
    ExpectForm(1, "\1\0\0\0"s);
    ExpectForm(1UL << 56, "\0\0\0\0\0\0\0\1"s);
    ExpectForm(1.0F, "\0\0\x80\x3F"s);
    ExpectForm(-2.0, "\0\0\0\0\0\0\0\xC0"s);
}

TEST(BinaryStream, AnyByteButZeroReadsAsTrue) {
    Pipe pipe;
    pipe.bytes = "\x42";
    bool flag = false;
    // The second get finds the pipe empty and has to leave the flag true. The put then stores 1
    // instead of the 0x42 that was read.
    pipe.get(flag).get(flag);
    pipe.put(flag);
    EXPECT_EQ(pipe.bytes, "\1");
}

TEST(BinaryStream, TextsHaveNoLengthAndNoTerminator) {
    Pipe pipe;
    // Counts are in characters, so one wide unit adds two bytes, one narrow character adds one,
    // and a count of 0 adds nothing.
    pipe.put("ab"_u).put("cd").put("ef"_u, 1).put("gh", 1).put("ij"_u, 0).put("kl", 0);
    EXPECT_EQ(pipe.bytes, "a\0b\0cde\0g"s);
    UChar units[3] = {};
    pipe.get(units, 2);
    EXPECT_EQ(String(units), "ab");
}

TEST(BinaryStream, BytesPutBackComeFirstAndReadsStopWhenTheSourceIsNotReady) {
    Pipe pipe;
    pipe.bytes = "source";
    std::memcpy(pipe.AllocSpaceWBack(3), "xyz", 3);
    EXPECT_EQ(pipe.Take(1), "x");
    // These go in front of the "yz" still waiting, so a Take of 5 gives "12", then "yz", then one
    // byte of the source.
    std::memcpy(pipe.AllocSpaceWBack(2), "12", 2);
    EXPECT_EQ(pipe.Take(5), "12yzs");

    pipe.isReady = false;
    EXPECT_EQ(pipe.Take(9), "our");
    pipe.isReady = true;
    EXPECT_EQ(pipe.Take(9), "ce");
}

TEST(BinaryStream, CopiesWholeStreamsAndRemembersAShortWrite) {
    Pipe source, target;
    source.bytes.assign(10'001, 'x');
    target.put(source);
    EXPECT_EQ(target.bytes, std::string(10'001, 'x'));
    EXPECT_EQ(target.get_LastError(), 0U);

    // Copying goes in blocks of 4096. The first fits into 5000 and the second only in part, yet
    // both have left the target, so 10001 - 8192 = 1809 bytes remain there.
    source.capacity = 5000;
    target.get(source);
    EXPECT_EQ(target.bytes.size(), 10'001U - 2 * 4096) << "copying stops at the short write";
    source.Take(10);
    EXPECT_EQ(source.put(1).get_LastError(), kErrStreamShortWrite);
    source.Reset();
    EXPECT_EQ(source.get_LastError(), 0U);
}

TEST(BinaryStream, OnAFileEndsWithAShortCount) {
    std::string const content(10'000, 'x');
    TempFolder const folder;
    smart_ptr<I_File> const onDisk = CreateOrOpenTextFile(CreateDiskLocation(folder.Write("data", content).c_str()));
    smart_ptr<I_File> const inMemory = make_smart<File_RAM>();
    inMemory->Create();
    inMemory->Write(content.data(), 0, content.size());
    for (smart_ptr<I_File> const& file : {onDisk, inMemory}) {
        File_Stream_T<Binary_Stream> source(file);
        Pipe target;
        source.get(target);
        EXPECT_TRUE(target.bytes == content) << target.bytes.size();

        int number = 0;
        // Two bytes before the end, a four-byte int gets a count of 2, and the next read gets 0.
        source.Seek(2, kFromEnd);
        EXPECT_EQ(source.get(number).get_LastCount(), 2U);
        EXPECT_EQ(source.get(number).get_LastCount(), 0U);
        file->Close();
    }
}

}  // namespace
}  // namespace qmx::test
