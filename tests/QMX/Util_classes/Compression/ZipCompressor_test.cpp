/*
 * Runs whole zlib jobs through one small buffer and compares the results with Python's zlib and
 * with known sizes and codes. Compressed() and Expanded() keep the order of calls the compressor
 * needs: prepare, steps with a buffer reset between them, finalize. The buffer carries output
 * while compressing and input while expanding, and the flag of ResetBuffer() differs accordingly.
 * Two of the tests use one object for jobs in both directions, in one case after a job that threw.
 */
#include "QMX/publ/Util_classes/Compression/ZipCompressor.h"

#include <random>

#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

std::string Compressed(I_Compressor& compressor, std::string const& data) {
    std::string result;
    compressor.PrepareCompress(data.data(), data.size());
    // A full buffer may mean that more output is waiting, so only a short chunk ends the loop: 128
    // bytes of output through a 64-byte buffer take a third call. The chunk is copied out before
    // the loop header resets the buffer.
    for (bool isFull = true; isFull; compressor.ResetBuffer(true)) {
        uint32_t const bytes = compressor.Compress();
        result.append(compressor.get_Buffer(), compressor.get_Buffer() + bytes);
        isFull = bytes == compressor.get_BufferSize();
    }
    compressor.FinalizeCompress();
    return result;
}

std::string Expanded(I_Compressor& compressor, std::string_view compressed, size_t room) {
    std::string result(room, '?');
    size_t produced = 0;
    compressor.PrepareUncompress(result.data(), room);
    while (!compressed.empty()) {
        size_t const bytes =
            compressed.copy(reinterpret_cast<char*>(compressor.get_Buffer()), compressor.get_BufferSize());
        compressed.remove_prefix(bytes);
        compressor.ResetBuffer(false);
        produced += compressor.Uncompress(bytes);
    }
    compressor.FinalizeUncompress();
    return result.substr(0, produced);
}

auto ThrowsZlibResult(char const* result) { return ThrowsCode<xCompressorError>(kErrCompression, result); }

TEST(ZipCompressor, ExchangesAMegabyteWithPythonThroughASmallBuffer) {
    std::string data(1'000'000, '\0');
    std::minstd_rand random;
    // The sixteen values 0, 17, ... 255 carry four bits each, so about half the size is attainable
    // and two thirds leaves a margin.
    for (char& byte : data) byte = static_cast<char>(random() % 16 * 17);

    TempFolder const folder;
    auto const throughPython = [&](std::string const& function, std::string const& input) {
        return OutputOf(
            Python("import sys, zlib; sys.stdout.buffer.write(zlib." + function + "(open(sys.argv[1], 'rb').read()))",
                   {folder.Write("input", input)}));
    };
    ZipCompressor compressor(6, 64);
    std::string const compressed = Compressed(compressor, data);
    EXPECT_LT(compressed.size(), data.size() * 2 / 3);
    EXPECT_TRUE(throughPython("decompress", compressed) == data);
    EXPECT_TRUE(Expanded(compressor, throughPython("compress", data), data.size() + 10) == data);
}

TEST(ZipCompressor, ReportsDamagedDataAndMisuseAndStaysUsable) {
    ZipCompressor compressor(-1, 4);
    std::string damaged = Compressed(compressor, "some text");
    // The last byte belongs to the Adler-32 checksum that ends a zlib stream, hence zlib's data
    // error, -3. The exception skips FinalizeUncompress(), so the calls below meet a compressor
    // whose job was never finalized.
    damaged.back() ^= 1;
    EXPECT_THAT([&] { Expanded(compressor, damaged, 100); }, ThrowsZlibResult("-3"));
    EXPECT_THAT([&] { compressor.Uncompress(5); }, ThrowsZlibResult("-2"));
    EXPECT_THAT([&] { compressor.Compress(); }, ThrowsZlibResult("-2"));
    EXPECT_EQ(Expanded(compressor, Compressed(compressor, "some text"), 100), "some text");

    compressor.put_Level(10);
    EXPECT_THAT([&] { Compressed(compressor, ""); }, ThrowsZlibResult("-2"));
}

TEST(ZipCompressor, BufferOnlyGrowsEvenDuringAJob) {
    ZipCompressor compressor(0, 8);
    unsigned char const* const buffer = compressor.get_Buffer();
    compressor.put_BufferSize(4);
    EXPECT_EQ(compressor.get_Buffer(), buffer);

    compressor.PrepareCompress("0123456789", 10);
    compressor.put_BufferSize(100);
    // Level 0 stores the text: 2 bytes of stream header, 5 of block header, 10 of data and 4 of
    // checksum. The first 8-byte buffer could not have held these 21 bytes in one step.
    EXPECT_EQ(compressor.Compress(), 21U);
}

TEST(ZipCompressor, EstimateSaturates) {
    ZipCompressor const compressor(-1, 0);
    EXPECT_EQ(compressor.EstimateMaxCompressedBytesFor(0), 12U);
    EXPECT_EQ(compressor.EstimateMaxCompressedBytesFor(1000), 2013U);
    // The two results above fit 2n + n/1000 + 12, which here would be about six billion and so
    // beyond 32 bits.
    EXPECT_EQ(compressor.EstimateMaxCompressedBytesFor(3'000'000'000), 0xFFFFFFFFU);
}

}  // namespace
}  // namespace qmx::test
