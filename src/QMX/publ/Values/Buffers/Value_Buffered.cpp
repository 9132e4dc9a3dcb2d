/*
 * Implements what values with a datum in a buffer of their own have in common: position and size
 * come from the buffer, swapping bytes changes nothing, and the flat form puts a length before the
 * datum.
 */
#include "QMX/publ/Values/Buffers/Value_Buffered.h"

#include "QMX/publ/Values/Buffers/ByteForms.h"

namespace qmx {

unsigned int Value_Buffered::get_Allocated() const { return mBuffer.capacity(); }

char* Value_Buffered::begin() const { return mBuffer.begin(); }

char* Value_Buffered::end() const { return mBuffer.end(); }

int Value_Buffered::CompareOnlyValueTo(char const*) const { return 0; }

void Value_Buffered::SwapBytes() {}

void Value_Buffered::SwapBytes(void*) const {}

void Value_Buffered::SwapBytes(void const*, void*) {}

// A datum of 5 bytes needs 4 + 5 = 9.
unsigned int Value_Buffered::get_BinaryRepresentationByteLength() const { return kFlatLengthSize + get_ByteLength(); }

void Value_Buffered::ToBinaryRepresentation(char* outData) const { WriteFlatForm(Datum(), outData); }

std::string_view Value_Buffered::Datum() const { return {mBuffer.begin(), get_ByteLength()}; }

// A negative limit means no limit, and one past the end gives the whole datum, because substr
// stops there.
String Value_Buffered::NarrowText(int inLimit) const {
    return String(inLimit < 0 ? Datum() : Datum().substr(0, static_cast<std::size_t>(inLimit)));
}

}  // namespace qmx
