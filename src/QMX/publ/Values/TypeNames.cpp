#include "QMX/publ/Values/TypeNames.h"

#include <string>
#include <string_view>

#include "QMX/publ/Base/Eternal.h"
#include "QMX/publ/Util_classes/Strings/AsciiLower.h"
#include "QMX/publ/Util_classes/Strings/TextHooks.h"
#include "QMX/publ/Values/TypeFacts.h"

namespace qmx {
namespace {

/// The engine's comparison may ignore letter case, but the initial of a display name counts as written,
/// except in two names.
bool MayStartWith(TypeFacts const& facts, UChar initial) {
    return facts.displayName[0] == initial || facts.type == kTypeRecID || facts.type == kTypePicture;
}

}  // namespace

String Type2String(unsigned int type) {
    char const* const name = FactsOf(type).name;
    return name ? String(name) : String();
}

unsigned int String2Type(String const& name) {
    for (TypeFacts const& facts : kTypeFacts)
        if (name.caseCompare(facts.name, -1, 0) == 0) return facts.type;
    return kTypeEmpty;
}

String TypeCode2String(unsigned int type, char const*) {
    char const* const name = FactsOf(type).displayName;
    return String(name ? name : std::to_string(type).c_str());
}

unsigned int String2TypeCode(UChar const* name, char const*) {
    if (!name) return kUnknownTypeCode;
    for (TypeFacts const& facts : kTypeFacts) {
        if (!facts.displayName || facts.type == kTypeCompound) continue;
        if (MayStartWith(facts, name[0]) && pku_strcmp_ua(name, facts.displayName) == 0) return facts.type;
    }
    return kUnknownTypeCode;
}

char const* GetInternalTypeCodeString(unsigned int type) { return FactsOf(type).literalName; }

String const& GetSqliteAffinityTypeByName(char const* declaredType) {
    struct Affinities {
        String text{"text"}, numeric{"numeric"}, integer{"integer"}, real{"real"}, blob{"blob"};
    };
    static Eternal<Affinities> const affinities;

    std::string const declared = AsciiLower(declaredType ? declaredType : "");
    auto const has = [&](std::string_view word) { return declared.find(word) != std::string::npos; };
    if (has("int")) return affinities->integer;
    if (has("blob")) return affinities->blob;
    if (has("char") || has("clob") || has("text")) return affinities->text;
    if (has("real") || has("floa") || has("doub")) return affinities->real;
    return affinities->numeric;
}

}  // namespace qmx
