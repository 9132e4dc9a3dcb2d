#pragma once

#include "QMX/publ/Base/UChar.h"

namespace qmx {

/// The statuses that a converter reports. Any value up to 0 is a success, any other a failure.
enum ConversionStatus : int {
    kConversionDone = 0,
    kConversionFailed = 1,
    kConversionTargetTooSmall = 15,
};

/// The engine's converter between UTF-16 and one 8-bit encoding. It keeps no state between calls,
/// so threads may share it.
///
/// A conversion returns the length that it wrote, or the length needed when the target is too small,
/// and terminates the target when there is room.
class I_Converter {
public:
    virtual ~I_Converter() = default;

    /// The most bytes that one UTF-16 unit can need.
    virtual unsigned char get_MaxCharSize() const = 0;

    virtual int FromUnicode(char* target, int capacity, UChar const* source, int length, int& status) const = 0;
    virtual int ToUnicode(UChar* target, int capacity, char const* source, int length, int& status) const = 0;
};

}  // namespace qmx
