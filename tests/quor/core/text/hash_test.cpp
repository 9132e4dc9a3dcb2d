/*
 * Pins the byte hash and the text hash to fixed values, so that a changed algorithm is noticed
 * even where it would still be consistent with itself.
 */
#include "quor/core/bytes/hash_bytes.h"
#include "quor/core/text/hash_text.h"

#include <gtest/gtest.h>

#include <utility>
#include <vector>

namespace quor::internal {
namespace {

using namespace std::literals;

TEST(HashBytes, MatchesKnownValuesInEveryRangeOfLengths) {
    std::vector<std::pair<size_t, uint64_t>> const known{
        {0, 0x9ae16a3b2f90404f},  {3, 0x96ed071adf5d3c7f},  {4, 0xde9e05bb47300c0a},  {8, 0xd3f69f3145c4889c},
        {12, 0x64023da794c058a4}, {16, 0x5e93ec25142c48a6}, {24, 0x1f35b3fa8d924b10}, {32, 0x258d9d57dbbcbe01},
        {50, 0x8bca94eb35a4fac5}, {64, 0xfb8b98aa8e624707}, {65, 0x2d91b1b0fb30d5ca}, {128, 0x644eb4e2a68810af},
        {200, 0xbc34ce93c0f45a05}};
    for (auto const& [length, hash] : known) {
        std::vector<uint8_t> bytes(length);
        // The cast wraps modulo 256, giving 250, 145, 40 and so on.
        for (size_t i = 0; i < length; ++i) bytes[i] = static_cast<uint8_t>(i * 151 + 250);
        EXPECT_EQ(hash_bytes(bytes.data(), length), hash) << length;
    }
}

TEST(HashText, IsFnv1aOverTheBytesThatAreNotZero) {
    EXPECT_EQ(hash_text(u""sv), 0xcbf29ce484222325u);
    EXPECT_EQ(hash_text("foobar"sv), 0x85944171f73967e8u);
    EXPECT_EQ(hash_text(u"foo\0bar"sv), 0x85944171f73967e8u);
    // Low byte first, these units are the bytes 66 6F, 00 6F, 62 61, 72 00. With the zeros skipped
    // that is "foobar", so the ASCII text hashes alike in UTF-8 and in UTF-16.
    EXPECT_EQ(hash_text(u"\x6F66\x6F00\x6162r"sv), 0x85944171f73967e8u);
}

}  // namespace
}  // namespace quor::internal
