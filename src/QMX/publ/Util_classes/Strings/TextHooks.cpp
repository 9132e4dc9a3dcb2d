#include "QMX/publ/Util_classes/Strings/TextHooks.h"

namespace qmx {

decltype(pku_strlen) pku_strlen = nullptr;
decltype(pku_a2u) pku_a2u = nullptr;
decltype(pku_u2a) pku_u2a = nullptr;
decltype(pku_strncpy) pku_strncpy = nullptr;
decltype(pku_strcmp_ua) pku_strcmp_ua = nullptr;
decltype(pku_stricmp_uu) pku_stricmp_uu = nullptr;
decltype(pku_strcoll_uu) pku_strcoll_uu = nullptr;
decltype(pku_isdigit) pku_isdigit = nullptr;
decltype(pFromDefaultCPToUnicode) pFromDefaultCPToUnicode = nullptr;
decltype(pFromUnicodeToDefaultCP) pFromUnicodeToDefaultCP = nullptr;

}  // namespace qmx
