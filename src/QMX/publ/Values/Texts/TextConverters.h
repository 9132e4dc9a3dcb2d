#pragma once

#include <type_traits>

#include "QMX/publ/Values/I_Value.h"
#include "QMX/publ/Values/Numbers/NumberForms.h"

// The converters of the conversion matrix that read or write text values.

namespace qmx {

/// The text that a number leaves in a text value. A boolean needs room for two characters, or leaves none.
template <class T>
ShortText PrintFor(I_Value const& target, T number) {
    if (std::is_same_v<T, bool> && target.get_MaxChars() < 2) return {};
    return PrintNumber(number);
}

/// Writes as much of a printed number or date as fits into a text value, leaving its NULL state alone.
void StoreConvertedText(ShortText const& text, I_Value* target);

/// Copies the source's storage, as UTF-16, up to its first zero; leaves the target's NULL state alone.
void Convert_str_str(I_Value const* source, I_Value* target);
/// The target looks the name up.
void Convert_str_enum(I_Value const* source, I_Value* target);
/// Text that is a JSON document is taken as it is; any other becomes a JSON string.
void Convert_str_json(I_Value const* source, I_Value* target);
/// Decodes the bytes with the target's input/output converter; without one, takes them as UTF-16.
void Convert_bin_str(I_Value const* source, I_Value* target);

/// The characters that a text value needs to take the source whole, or the bytes that a binary value needs.
unsigned int ConvertedLength(I_Value const& source);

}  // namespace qmx
