/*
 * Gives the text hooks their storage and initializes each from MissingRoutine, so that a call made
 * before the engine has set them ends in an exception rather than a jump through a null pointer.
 */
#include "QMX/publ/Util_classes/Strings/TextHooks.h"

#include "QMX/publ/Util_classes/Strings/MissingEngine.h"

namespace qmx {

decltype(pku_strlen) pku_strlen = MissingRoutine;
decltype(pku_a2u) pku_a2u = MissingRoutine;
decltype(pku_u2a) pku_u2a = MissingRoutine;
decltype(pku_strncpy) pku_strncpy = MissingRoutine;
decltype(pku_strcmp_ua) pku_strcmp_ua = MissingRoutine;
decltype(pku_stricmp_uu) pku_stricmp_uu = MissingRoutine;
decltype(pku_strcoll_uu) pku_strcoll_uu = MissingRoutine;
decltype(pku_isdigit) pku_isdigit = MissingRoutine;
decltype(pFromDefaultCPToUnicode) pFromDefaultCPToUnicode = MissingRoutine;
decltype(pFromUnicodeToDefaultCP) pFromUnicodeToDefaultCP = MissingRoutine;

}  // namespace qmx
