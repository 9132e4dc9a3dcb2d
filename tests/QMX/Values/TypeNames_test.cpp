#include "QMX/publ/Values/TypeNames.h"

#include "tests/support/qmx/values.h"

namespace qmx::test {
namespace {

TEST(TypeNames, LeadBackToTheirTypes) {
    for (unsigned type = kTypeEmpty; type <= kTypeJSONB; ++type) {
        EXPECT_EQ(String2Type(Type2String(type).toUpper()), type);

        bool const hasDisplayName = type != kTypeMovie && type != kTypeSerial32 && type != kTypeSerial64;
        EXPECT_EQ(String2TypeCode(TypeCode2String(type).c_str()), hasDisplayName ? type : kUnknownTypeCode);
    }
}

TEST(TypeNames, DifferBetweenTheThreeForms) {
    EXPECT_EQ(Type2String(kTypeUShort), "UShort");
    EXPECT_EQ(TypeCode2String(kTypeUShort), "Unsigned Short");
    EXPECT_STREQ(GetInternalTypeCodeString(kTypeUShort), "USHORT");
    EXPECT_EQ(String2Type("Unsigned Short"), kTypeEmpty);
    EXPECT_EQ(String2Type("compound"), kTypeCompound);
    EXPECT_EQ(TypeCode2String(kTypeCompound), "Compound");
}

TEST(TypeNames, AreMissingWithoutAnError) {
    EXPECT_EQ(Type2String(98), "");
    EXPECT_EQ(TypeCode2String(kTypeMovie), "27");
    for (UChar const* name : {"UShort"_u, "Compound"_u, "long"_u, ""_u, static_cast<UChar const*>(nullptr)})
        EXPECT_EQ(String2TypeCode(name), kUnknownTypeCode);
    for (unsigned const type : {0, 35, 36, 98, 99}) EXPECT_EQ(GetInternalTypeCodeString(type), nullptr) << type;
}

TEST(SqliteAffinity, FollowsTheFirstRuleThatMatches) {
    using Row = std::pair<char const*, char const*>;
    for (auto [declared, affinity] : {Row{"POINT", "integer"}, Row{"CharBlob", "blob"}, Row{"VARCHAR(20)", "text"},
                                      Row{"DOUBLE PRECISION", "real"}, Row{"DECIMAL(10,2)", "numeric"}})
        EXPECT_EQ(GetSqliteAffinityTypeByName(declared), affinity) << declared;
    EXPECT_EQ(GetSqliteAffinityTypeByName(nullptr), "numeric");
}

}  // namespace
}  // namespace qmx::test
