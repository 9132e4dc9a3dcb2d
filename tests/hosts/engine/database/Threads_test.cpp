#include <chrono>
#include <future>
#include <thread>

#include "QMX/publ/Sql/Registries/DatabaseManager.h"
#include "QMX/publ/Sql/Registries/PointerChecks.h"
#include "QMX/publ/Threads/LentArrays.h"
#include "QMX/publ/Util_classes/Streams/String_Stream.h"
#include "hosts/engine/database/Database.h"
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

TEST(Threads, ReadAResultWhileItsDatabaseIsBusy) {
    TestDatabase const db;
    auto const rows = db.Select("SELECT 1 UNION SELECT 2");
    auto work = static_cast<kestrimor::engine::Database&>(*db.base).Locked();
    auto const text = std::async(std::launch::async, [&] { return RecordsOf(*rows); });
    EXPECT_EQ(text.wait_for(std::chrono::seconds(20)), std::future_status::ready);
    work.unlock();
}

TEST(Threads, ChangeALentArrayOnceNobodyCopiesIt) {
    TestDatabase const db("CREATE TABLE t (a)");
    ArrayOfTables const* const tables = db->tables();
    std::unique_lock copying(LockOfLent(tables));
    auto const change = std::async(
        std::launch::async, [&] { return db->createTable("u", kTblPermanent, kStorage_Default, kTable_Separate); });
    EXPECT_EQ(change.wait_for(std::chrono::milliseconds(100)), std::future_status::timeout);
    EXPECT_EQ(tables->get_Count(), 1u);
    copying.unlock();
    change.wait();
    EXPECT_EQ(tables->get_Count(), 2u);
}

TEST(Threads, CheckAPointerWhileOthersChangeTheirTables) {
    TestDatabase const other, db("CREATE TABLE t (a)");
    auto const table = db->table("t");
    std::jthread const changer([&](std::stop_token const& stop) {
        while (!stop.stop_requested()) {
            std::vector<smart_ptr<I_Table>> made;
            for (char const* name : {"a", "b", "c", "d", "e", "f", "g", "h", "i"})
                made.push_back(other->createTable(name, kTblPermanent, kStorage_Default, kTable_Separate));
            for (auto const& each : made) other->dropTable(each);
        }
    });
    for (int round = 0; round < 50; ++round) {
        EXPECT_TRUE(IsValidTablePointer(table.get()));
        EXPECT_TRUE(ksql::IsValidFieldPointer(table->Field(1).get()));
    }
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
