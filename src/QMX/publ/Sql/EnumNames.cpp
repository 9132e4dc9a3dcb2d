#include "QMX/publ/Sql/EnumNames.h"

#include <algorithm>
#include <array>
#include <span>

#include "QMX/publ/Util_classes/Strings/AsciiLower.h"

namespace qmx {
namespace {

struct Name {
    int value;
    char const* text;
};

/// The names of consecutive values from `first` on.
template <class... Texts>
constexpr auto Counted(int first, Texts... texts) {
    return std::array{Name{first++, texts}...};
}

constexpr auto kTypeCategories =
    Counted(vcUnknownType, "vcUnknownType", "vcIntegerType", "vcUIntegerType", "vcRealType", "vcStringType",
            "vcDateType", "vcTimeType", "vcDateTimeType", "vcBinaryType", "vcScalarType", "vcCompositeType",
            "vcEnumeratedType", "vcMoneyType", "vcCollectionType");
constexpr auto kDatabaseModes =
    Counted(kDscDatBlbInd, "kDscDatBlbInd", "kDsc_DatBlbInd", "kDsc_DatBlb_Ind", "kDsc_Dat_Blb_Ind", "kDscDatBlb_Ind",
            "kDscDat_Blb_Ind", "kDscDatInd_Blb", "kDsc_DatInd_Blb");
constexpr auto kStorageTypes = Counted(kStorage_Default, "kStorage_Default", "kStorage_Disk", "kStorage_RAM");
constexpr auto kDateFormats = Counted(kMDY, "kMDY", "kDMY", "kYMD", "kMYD", "kDYM", "kYDM");
constexpr auto kTableKinds = Counted(kTblPermanent, "kTblPermanent", "kTblTemporary", "kTblSystem", "kTblResultTable");
constexpr auto kLinkTypes = Counted(0, "Many", "One");
constexpr auto kLinkRules = Counted(kOnDelete_SetNull, "SetNull", "Cascade", "Restrict", "Default");
constexpr auto kLinkKinds = Counted(kLink_ObjectPtr, "ObjectPtr", "ObjectsPtr", "BinaryLink", "RdbLink",
                                    "PredicateLink", "BinaryWithOrderLink");
constexpr auto kClientKinds =
    Counted(kClientHandler_Unknown, "Unknown", "Kestrimor", "Fake", "REST", "kSqlite", "kDuckDB");
constexpr auto kObjectKinds = Counted(kObject_KMB, "KMB", "KPF", "SQLITE", "DUCKDB");
constexpr auto kLanguages = Counted(kLanguage_SQL, "SQL", "kestrimor_python", "kestrimor_JS", "extension", "builtin");
constexpr Name kCollationValues[] = {
    {kCollation_Default, "kDefault"},
    {kCollation_Primary, "kPrimary"},
    {kCollation_Secondary, "kSecondary"},
    {kCollation_Tertiary, "kTertiary"},
    {kCollation_Quaternary, "kQuaternary"},
    {kCollation_Identical, "kIdentical"},
    {kCollation_Off, "kOff"},
    {kCollation_On, "kOn"},
    {kCollation_Shifted, "kShifted"},
    {kCollation_NonIgnorable, "kNonIgnorable"},
    {kCollation_LowerFirst, "kLowerFirst"},
    {kCollation_UpperFirst, "kUpperFirst"},
};

char const* NameOf(std::span<Name const> names, int value) {
    auto const found = std::ranges::find(names, value, &Name::value);
    return found == names.end() ? nullptr : found->text;
}

template <class Enum>
Enum ValueOf(std::span<Name const> names, char const* text, Enum fallback) {
    if (!text) return fallback;
    auto const found =
        std::ranges::find(names, AsciiLower(text), [](Name const& name) { return AsciiLower(name.text); });
    return found == names.end() ? fallback : static_cast<Enum>(found->value);
}

}  // namespace

char const* TypeCategory2String(TYPE_CATEGORY category) { return NameOf(kTypeCategories, category); }
char const* DatabaseMode2String(DbMode mode) { return NameOf(kDatabaseModes, mode); }
char const* Bool2String(bool value) { return value ? "true" : "false"; }
char const* StorageType2String(EStorageType storage) { return NameOf(kStorageTypes, storage); }
char const* DateFormat2String(EDateFormat format) { return NameOf(kDateFormats, format); }
char const* TableKind2String(ETableKind kind) { return NameOf(kTableKinds, kind); }
char const* LinkType2String(unsigned short type) { return NameOf(kLinkTypes, type); }
char const* OnDelete2String(EOnDeletion rule) { return NameOf(kLinkRules, rule); }
char const* OnUpdate2String(EOnUpdate rule) { return NameOf(kLinkRules, rule); }
char const* LinkKind2String(ELinkKind kind) { return NameOf(kLinkKinds, kind); }
char const* GetClientInfoKindAsString(EKClientHandlerKind kind) { return NameOf(kClientKinds, kind); }
char const* GetKObjectKindAsString(EkObjectKind kind) { return NameOf(kObjectKinds, kind); }
char const* SP_Language2String(SP_Language language) { return NameOf(kLanguages, language); }
char const* ColAttribValue2String(UColAttributeValue value) { return NameOf(kCollationValues, value); }

TYPE_CATEGORY String2TypeCategory(char const* name) { return ValueOf(kTypeCategories, name, vcUnknownType); }
DbMode String2DatabaseMode(char const* name) { return ValueOf(kDatabaseModes, name, static_cast<DbMode>(-1)); }
EDateFormat String2DateFormat(char const* name) { return ValueOf(kDateFormats, name, static_cast<EDateFormat>(-1)); }
UColAttributeValue String2ColAttribValue(char const* name) {
    return ValueOf(kCollationValues, name, kCollation_Default);
}
EStorageType String2StorageType(char const* name) { return ValueOf(kStorageTypes, name, kStorage_Default); }
SP_Language String2SP_Language(char const* name) { return ValueOf(kLanguages, name, kLanguage_SQL); }

}  // namespace qmx
