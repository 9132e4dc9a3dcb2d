#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "QMX/publ/Util_classes/Conversions/I_Converter.h"
#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// The engine's order of texts; only ever handed back to it through `pku_strcoll_uu`.
class I_Collator {
public:
    virtual ~I_Collator() = default;
};

/// The engine's locale; only ever handed through.
class I_Locale {
public:
    virtual ~I_Locale() = default;
};

/// How an engine object stores, orders and exchanges text. Collator and converters stay its own.
class I_Localizable : public I_Unknown {
public:
    /// The name of the encoding in which text is stored, such as "UTF-16".
    virtual String get_StorageEncoding() const = 0;
    virtual I_Collator const* get_Collator() const = 0;
    /// The converter for text in index keys.
    virtual I_Converter* get_IndexConverter() const = 0;
    /// The converter for 8-bit text that comes from or goes to the user. May be null, except on the
    /// system's localizable objects.
    virtual I_Converter* get_IOConverter() const = 0;

    /// Converts as much of the text as fits into `capacity` and returns the end of what was written;
    /// the caller adds any terminator. A null converter stands for the input/output converter.
    virtual UChar* ConvertToUnicode(char const* source, int length, UChar* target, int capacity,
                                    I_Converter const* converter) const = 0;
    virtual char* ConvertFromUnicode(UChar const* source, int length, char* target, int capacity,
                                     I_Converter const* converter) const = 0;
};

}  // namespace qmx
