#pragma once

#include <string>

#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Util_classes/Conversions/I_Localizable.h"

namespace kestrimor::engine {

/// Text settings that never change, so that threads can share them. All 8-bit text is in one encoding,
/// and the collation ignores letter case.
class Localizable : public qmx::Implements<qmx::I_Localizable> {
public:
    /// The system's settings: text is stored as UTF-16 and exchanged as UTF-8.
    Localizable();
    /// `converter` is borrowed. Without one there is no input/output converter, and the
    /// conversions fall back on UTF-8.
    Localizable(std::string storageEncoding, qmx::I_Converter* converter);

    qmx::String get_StorageEncoding() const override { return mStorageEncoding.c_str(); }
    qmx::I_Collator const* get_Collator() const override { return &mCollator; }
    qmx::I_Converter* get_IndexConverter() const override;
    qmx::I_Converter* get_IOConverter() const override { return mConverter; }

    qmx::UChar* ConvertToUnicode(char const* source, int length, qmx::UChar* target, int capacity,
                                 qmx::I_Converter const* converter) const override;
    char* ConvertFromUnicode(qmx::UChar const* source, int length, char* target, int capacity,
                             qmx::I_Converter const* converter) const override;

private:
    std::string mStorageEncoding;
    qmx::I_Converter* mConverter;
    qmx::I_Collator mCollator;
};

}  // namespace kestrimor::engine
