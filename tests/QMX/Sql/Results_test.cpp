/*
 * Checks the result objects that carry the outcome of queries and dumps, and the replaceable
 * functions through which a host supplies databases, backup locations and an SQLite extension.
 * Storing a value in a result also records its kind, and results of several kinds add up. Options
 * decide which lists a result creates for itself; a copy takes the values but starts without
 * options and lists.
 */
#include "QMX/publ/Sql/Results/QueryResult.h"
#include "QMX/publ/Sql/Results/SqliteQueryResult.h"
#include "QMX/publ/Sql/Results/TransferResults.h"
#include "tests/support/qmx/ScopedHook.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

using namespace ksql;

TEST(QueryResult, RemembersEveryKindAndTheLastOne) {
    QueryResult result;
    result.put_AsBoolean(true);
    result.put_AsULong(7);
    EXPECT_EQ(result.get_Type(), 3u);
    // Each kind has its bit at position kind - 1: Boolean, kind 2, gives 2 and ULong, kind 3,
    // gives 4, together 6. The loop below also tries 0 and kinds above 32, which must not wrap
    // round to a bit that is set.
    EXPECT_EQ(result.get_TypeEx(), 6u);
    EXPECT_TRUE(result.get_AsBoolean());
    for (unsigned kind = 0; kind < 40; ++kind)
        EXPECT_EQ(result.hasType(EQueryResult{kind}), kind == 2 || kind == 3) << kind;

    result.SetFlags(DatabaseWasChanged);
    result.SetFlags(SchemaWasModified);
    EXPECT_EQ(result.get_Flags(), 3u);
    // Flags accumulate, 1 and 2 making 3, but setting the empty value clears them instead of
    // adding nothing.
    result.SetFlags(NoQueryFlags);
    EXPECT_EQ(result.get_Flags(), 0u);
}

TEST(QueryResult, KeepsTheListsThatItsOptionsAskForAndCopiesNone) {
    auto const result = make_smart<QueryResult>(kKeepTunes | kKeepOutputs);
    EXPECT_TRUE(result->get_Tunes() && result->get_Outputs() && !result->get_Warnings());
    result->put_Warnings(make_smart<ArrayOfStrings>());
    // Storing a list switches on its option as well, so the two options from the constructor
    // become three bits, 7.
    EXPECT_EQ(result->get_Options(), 7);
    result->put_AsCursor(TestDatabase().Select("SELECT 1"));
    result->put_Explanation("scan");

    QueryResult const copy(*result);
    EXPECT_EQ(copy.get_AsCursor(), result->get_AsCursor());
    EXPECT_EQ(copy.get_Explanation(), "scan");
    // The count belongs to the object and not to its value: the source is held by a smart pointer,
    // the copy by none.
    EXPECT_EQ(copy.get_RefsCount(), 0u);
    EXPECT_FALSE(copy.get_Options() || copy.get_Tunes() || copy.get_Outputs() || copy.get_Warnings());
    EXPECT_TRUE(query<I_ForeignPlugin>(&copy));
}

TEST(Results, OfDumpsAndSqliteQueries) {
    DumpResult dump(kKeepOutputs);
    dump.put_FailedCount(2);
    EXPECT_TRUE(dump.get_Outputs() && !dump.get_Warnings());
    EXPECT_EQ(DumpResult(dump).get_FailedCount(), 2u);
    EXPECT_FALSE(DumpResult(dump).get_Outputs());

    SqliteQueryResult result;
    // A null cursor still marks its kind, because the call counts and not the value.
    result.put_Cursor(nullptr);
    result.put_AffectedRecords(5);
    for (unsigned kind = 0; kind < 9; ++kind)
        EXPECT_EQ(result.hasType(ESqliteQueryResult{kind}), kind == 1 || kind == 2) << kind;
}

TEST(SqlHooks, AnswerEmptyUntilTheyAreSet) {
    ScopedHook const noCreator(gpCreateSqlDatabase, nullptr);
    EXPECT_FALSE(CreateLocalSQLDatabase(kStorage_RAM, false));
    OnKestrimorShutDown();
    auto const location = LocationOf("/a");
    EXPECT_EQ(gCreateBackupLocation(location), location);

    auto const extension = make_smart<Implements<I_SqliteExtension>>();
    SetSqliteExtension(extension);
    EXPECT_EQ(GetSqliteExtension(), extension);
    SetSqliteExtension(nullptr);
    // Replacing the extension by null has to give back its reference, which leaves the one held by
    // the test.
    EXPECT_EQ(extension->get_RefsCount(), 1u);
}

}  // namespace
}  // namespace qmx::test
