#include "QMX/publ/Util_classes/Encodings/BinString.h"

#include <climits>
#include <memory>
#include <span>
#include <string>

#include "QMX/publ/Util_classes/Encodings/WidenBytes.h"

namespace qmx {
namespace {

template <class Char>
void WriteBits(std::span<unsigned char const> bytes, Char* out) {
    for (unsigned char const byte : bytes) {
        for (int bit = CHAR_BIT - 1; bit >= 0; --bit) *out++ = (byte >> bit & 1) != 0 ? '1' : '0';
    }
}

template <class Char>
void ReadBits(Char const* text, unsigned char* out, uint32_t& length) {
    length /= CHAR_BIT;
    for (unsigned char& byte : std::span(out, length)) {
        byte = 0;
        for (int bit = 0; bit < CHAR_BIT; ++bit) byte = byte << 1 | (*text++ == '1' ? 1 : 0);
    }
}

template <class Char>
unsigned char* ReadBitsIntoNewArray(Char const* text, uint32_t& length) {
    if (!text) return nullptr;
    auto bytes = std::make_unique<unsigned char[]>(length / CHAR_BIT);
    ReadBits(text, bytes.get(), length);
    return bytes.release();
}

}  // namespace

String DataToBinString(unsigned char const* data, uint32_t length) {
    if (!data) return String();
    std::string text(size_t{length} * CHAR_BIT, '0');
    WriteBits({data, length}, text.data());
    return internal::WidenBytes(text);
}

void DataToBinString(unsigned char const* data, UChar* out, uint32_t& length) {
    if (!data || !out) return;
    WriteBits({data, length}, out);
    length *= CHAR_BIT;
}

void DataFromBinString(UChar const* text, unsigned char* out, uint32_t& length) {
    if (text && out) ReadBits(text, out, length);
}

unsigned char* DataFromBinString(UChar const* text, uint32_t& length) { return ReadBitsIntoNewArray(text, length); }

unsigned char* DataFromBinString(char const* text, uint32_t& length) { return ReadBitsIntoNewArray(text, length); }

}  // namespace qmx
