/*
 * Pins the results of the hash functions and of the random generator to fixed values or to
 * Python's hashlib. Several tests feed the same data whole and in pieces, because callers may cut
 * their input anywhere. Others show what remains in an object after it has given its result, such
 * as a cleared MD5 context or a hash ready for new data.
 */
#include "QMX/publ/Util_classes/Encodings/Hexadecimal.h"
#include "QMX/publ/Util_classes/Hashes/CRC32.h"
#include "QMX/publ/Util_classes/Hashes/MD5.h"
#include "QMX/publ/Util_classes/Hashes/MurMurHash.h"
#include "QMX/publ/Util_classes/Hashes/Random.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

unsigned char const* Bytes(char const* text) { return reinterpret_cast<unsigned char const*>(text); }

TEST(MD5, AgreesWithPythonOverAsManyBytesAsTheTextHasUnits) {
    ChildProcess python(Python(R"(
import hashlib
for data in b'', b'abc', b'a\0b', 'gr\xf6\xdfe'.encode()[:5]: print(hashlib.md5(data).hexdigest().upper()))"));
    // The last text has 5 units but 7 bytes in UTF-8, and just the first 5 bytes are hashed, which
    // the slice in the Python code reproduces.
    for (String const& text : {String(), String("abc"), String("a\0b", 3), String("größe")}) {
        std::string digest(32, '?');
        GetMD5(text, reinterpret_cast<unsigned char*>(digest.data()));
        EXPECT_EQ(digest, python.ReadLine());
    }
}

TEST(MD5, ContextCarriesADigestAcrossBlocksAndIsClearedAtTheEnd) {
    KESTRIMOR_MD5 context;
    // Eighty bytes exceed the 64-byte block of MD5, so one block is processed during the updates
    // and 16 bytes wait for the final call.
    for (int i = 0; i < 8; ++i) my_MD5Update(&context, Bytes("1234567890"), 10);
    unsigned char digest[16];
    my_MD5Final(digest, &context);
    EXPECT_EQ(DataToHexString_Simple(digest, 16), "57 ED F4 A2 2B E3 C9 55 AC 49 DA 2E 21 07 B6 7A");
    EXPECT_THAT(context.state, testing::Each(0U));
    EXPECT_THAT(context.buffer, testing::Each(0));
}

TEST(CRC32, HasTheBzip2CheckValueInOneGoOrInPieces) {
    EXPECT_EQ(CRC32(nullptr, 0), 0U);
    EXPECT_EQ(CRC32(Bytes("123456789"), 9), 0xFC891918U);
    // The finished value of one call serves as the start value of the next, so the inner call
    // covers the first eight digits and the outer one the ninth.
    EXPECT_EQ(crc32B(Bytes("9"), 1, crc32DW(Bytes("12345678"), 8, 0)), 0xFC891918U);
}

TEST(MurMurHash, DoesNotDependOnHowTheBytesAreCut) {
    std::string const data = "hello, \xFF world!";
    int const size = data.size();
    MurMurHash hash;
    for (int piece = 1; piece <= size; ++piece) {
        // The same object serves all rounds, so Calculate() must also return it to its starting
        // state. Pieces whose size is not a multiple of four leave bytes over between calls.
        for (int done = 0; done < size; done += piece) hash.Add(Bytes(&data[done]), std::min(piece, size - done));
        EXPECT_EQ(hash.Calculate(), 0x02BFE233U) << piece;
    }
    EXPECT_EQ(GetMurMurHash("abcd"), 0x5C193C47U);
    EXPECT_EQ(GetMurMurHash("äö"), 0xD1545E4AU) << "the hash of the first two of its four bytes";
}

TEST(Random, RepeatsForTheSameSeedsAndWorksWithoutAny) {
    constexpr double kMax = 0x3FFFFFFF;
    Random random;
    EXPECT_EQ(random.Value(), 0);
    EXPECT_EQ(random.Value(), 33 / kMax);
    // The second seed is one modulus plus 2 and acts like 2. The results fit a = 3a + b, then b =
    // a + b + 33: 3 + 2 = 5, b = 40, and 15 + 40 = 55.
    random.Init(1, 0x3FFFFFFF + 2);
    EXPECT_EQ(random.Value(), 5 / kMax);
    EXPECT_EQ(random.Value(), 55 / kMax);

    // Without given seeds the values are not fixed, so just the range from 0 up to but not
    // including 1 is checked.
    random.Init();
    for (int i = 0; i < 1000; ++i) ASSERT_THAT(random.Value(), testing::AllOf(testing::Ge(0), testing::Lt(1)));
}

}  // namespace
}  // namespace qmx::test
