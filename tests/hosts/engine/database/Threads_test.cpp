#include <chrono>
#include <future>
#include <thread>

#include "QMX/publ/Sql/Registries/DatabaseManager.h"
#include "QMX/publ/Util_classes/Streams/String_Stream.h"
#include "qmx_engine_interfaces/I_KeyValue.h"
#include "qmx_engine_interfaces/I_Link.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

TEST(Threads, ShareOneDatabaseWhileOthersComeAndGo) {
    constexpr unsigned kThreads = 4;
    constexpr unsigned kRounds = 25;
    TestDatabase const db("CREATE TABLE t (a)");
    auto const store = db->createKeyValue("pairs", 0);
    {
        std::vector<std::jthread> threads;
        for (unsigned thread = 0; thread < kThreads; ++thread) {
            threads.emplace_back([&, thread] {
                for (unsigned round = 0; round < kRounds; ++round) {
                    String const name(std::to_string(thread * kRounds + round));
                    db.Run("INSERT INTO t VALUES (1)");
                    store->Insert(name, db.Select("SELECT count(*) FROM t")->Field(1)->get_Value());
                    db->dropTable(db->createTable(name, kTblPermanent, kStorage_Default, kTable_Separate));
                    TestDatabase const own;
                    EXPECT_FALSE(DatabaseManager::get_DatabaseManager()->get_NotProjectDatabase("nowhere"_u));
                }
            });
        }
    }
    EXPECT_EQ(db->table("t")->get_RecordCount(), kThreads * kRounds);
    EXPECT_EQ(store->get_PairCount(), kThreads * kRounds);
    EXPECT_EQ(DatabaseManager::get_DatabaseManager()->get_DatabaseCount(), 1u);
}

TEST(Threads, TakeAndDropOneFieldWithoutLosingCountOfItsOwners) {
    TestDatabase const db("CREATE TABLE t (a)");
    unsigned const databaseCount = db->get_RefsCount();
    {
        std::vector<std::jthread> threads;
        for (int thread = 0; thread < 4; ++thread) {
            threads.emplace_back([&] {
                for (int round = 0; round < 500; ++round) {
                    auto const field = db->table("t")->Field(1);
                    EXPECT_GT(db->get_RefsCount(), databaseCount);
                }
            });
        }
    }
    EXPECT_EQ(db->get_RefsCount(), databaseCount);
}

/// A report that another thread shows, which uses the database before it takes the next text.
class ShownReport : public String_Stream {
public:
    explicit ShownReport(I_Database& database) : String_Stream(nullptr), mDatabase(database) {}

    using String_Stream::put;
    I_OStream& put(UChar const*, int) override {
        mShowing = std::async(std::launch::async, [this] { mDatabase.tableCount(); });
        EXPECT_EQ(mShowing.wait_for(std::chrono::seconds(10)), std::future_status::ready);
        return *this;
    }

private:
    I_Database& mDatabase;
    std::future<void> mShowing;
};

TEST(Threads, UseADatabaseWhileItReportsItsDiagnosis) {
    TestDatabase const db("CREATE TABLE p (id INTEGER PRIMARY KEY); CREATE TABLE c (p REFERENCES p)");
    auto const report = [&] { return make_smart<ShownReport>(*db.base); };
    EXPECT_TRUE(db->diagnose(report(), kVerbose_Normal));
    EXPECT_TRUE(db->table("p")->Diagnose(report(), kVerbose_Normal));
    EXPECT_TRUE(db->link("c_p")->Diagnose(report(), kVerbose_Normal));
    EXPECT_TRUE(db->createKeyValue("pairs", 0)->Diagnose(report(), kVerbose_Normal));
}

}  // namespace
}  // namespace qmx::test
