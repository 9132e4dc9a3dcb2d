#pragma once

#include <cstdint>

#include "QMX/publ/Util_classes/Streams/File_Stream_T.h"
#include "QMX/publ/Util_classes/Streams/Text_Stream.h"

namespace qmx {

/// A text stream on a file that begins with the UTF-16 signature.
class Text_Stream_OnFile : public File_Stream_T<Text_Stream> {
public:
    /// Writes the signature over the first bytes of the open `file`, flushes it and stands just after it.
    explicit Text_Stream_OnFile(smart_ptr<I_File> file);

    /// The size, and an offset from the start, leave the signature out. Positions that are returned count it.
    unsigned long long get_ByteSize() const override;
    unsigned long long Seek(unsigned long long offset, ESeekMode mode) override;

private:
    uint32_t mSignatureLength = 0;
};

}  // namespace qmx
