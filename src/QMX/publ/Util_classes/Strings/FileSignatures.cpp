#include "QMX/publ/Util_classes/Strings/FileSignatures.h"

#include <string_view>

namespace qmx {
namespace {

using namespace std::string_view_literals;

char const* Signature(std::string_view bytes, unsigned* length) {
    *length = static_cast<unsigned>(bytes.size());
    return bytes.data();
}

}  // namespace

char const* Get_FileSignature_UTF_7(unsigned* length) { return Signature("\x2B\x2F\x76\x38"sv, length); }
char const* Get_FileSignature_UTF_8(unsigned* length) { return Signature("\xEF\xBB\xBF"sv, length); }
char const* Get_FileSignature_UTF_16(unsigned* length) { return Signature("\xFF\xFE"sv, length); }
char const* Get_FileSignature_UTF_32(unsigned* length) { return Signature("\xFF\xFE\x00\x00"sv, length); }
char const* Get_FileSignature_UTF_SCCU(unsigned* length) { return Signature("\x0E\xFE\xFF"sv, length); }
char const* Get_FileSignature_UTF_BOCU_1(unsigned* length) { return Signature("\xFB\xEE\x28"sv, length); }
char const* Get_FileSignature_UTF_EBCDIC(unsigned* length) { return Signature("\xDD\x73\x66\x73"sv, length); }

}  // namespace qmx
