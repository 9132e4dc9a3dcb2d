#include "QMX/publ/Util_classes/Streams/Text_Stream_OnFile.h"

#include "QMX/publ/Util_classes/Strings/FileSignatures.h"

namespace qmx {

Text_Stream_OnFile::Text_Stream_OnFile(smart_ptr<I_File> file) : File_Stream_T(std::move(file)) {
    uint32_t length = 0;
    auto const* const signature = Get_FileSignature_UTF_16(&length);
    mSignatureLength = File_Stream_T::DoPut(signature, length);
    File_Stream_T::Flush();
}

unsigned long long Text_Stream_OnFile::get_ByteSize() const {
    unsigned long long const length = File_Stream_T::get_ByteSize();
    return length < mSignatureLength ? length : length - mSignatureLength;
}

unsigned long long Text_Stream_OnFile::Seek(unsigned long long offset, ESeekMode mode) {
    return File_Stream_T::Seek(mode == kFromStart ? offset + mSignatureLength : offset, mode);
}

}  // namespace qmx
