/*
 * Exercises the process-wide database and project managers and the pointer checks that search
 * through them. Creating a database puts it on the manager's list, and a project enters its
 * manager from its constructor. The tests share these managers, so counts and positions hold only
 * while earlier tests leave nothing registered. Lookups go by one-based position or by name, and
 * the pointer checks ask the registered databases whether an object is theirs.
 */
#include <chrono>
#include <future>

#include "QMX/publ/Sql/Registries/DatabaseManager.h"
#include "QMX/publ/Sql/Registries/PointerChecks.h"
#include "QMX/publ/Sql/Registries/ProjectManager.h"
#include "QMX/publ/Threads/GlobalLocks.h"
#include "qmx_engine_interfaces/I_KeyValue.h"
#include "qmx_engine_interfaces/I_Link.h"
#include "qmx_engine_interfaces/I_Type.h"
#include "tests/QMX/Sql/StandIns.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

using namespace ksql;

TestDatabase Created(std::string const& path) {
    auto database = TestDatabase::At(path);
    database->create();
    return database;
}

TEST(DatabaseManager, FindsOpenDatabasesByPositionAndName) {
    TempFolder const folder;
    DatabaseManager& manager = *DatabaseManager::get_DatabaseManager();
    auto const project = Created(folder / "Sales.KPF");
    auto const sales = Created(folder / "sales.2020.kmb");
    auto const wrongCase = Created(folder / "Master.kmb");
    // create() has already registered this database, so the second registration must be ignored:
    // the count stays at 3.
    manager.RegisterDatabase(sales.base.get());

    EXPECT_EQ(manager.get_DatabaseCount(), 3u);
    // Positions follow the order of creation and start at 1, so 0 and 4 lie just outside a list of
    // three and give null.
    EXPECT_EQ(manager.get_Database(2u), sales.base.get());
    EXPECT_FALSE(manager.get_Database(0u) || manager.get_Database(4u));
    // Case is ignored and the name ends at the first dot, so "SALES" fits both Sales.KPF and
    // sales.2020.kmb. The plain search returns the project, which was created first; the other
    // search skips it. "sales.2020" contains a dot and finds nothing.
    EXPECT_EQ(manager.get_Database("SALES"_u), project.base.get());
    EXPECT_EQ(manager.get_NotProjectDatabase("SALES"_u), sales.base.get());
    EXPECT_FALSE(manager.get_Database("sales.2020"_u));
    // Unlike the lookup by name, the search for the master database respects case, so Master.kmb
    // does not count.
    EXPECT_FALSE(manager.get_MasterDb());
    auto const master = Created(folder / "master.kmb");
    EXPECT_EQ(manager.get_MasterDb(), master.base.get());
    EXPECT_FALSE(IsProject(String("kpf")));
}

TEST(DatabaseManager, KeepsTheDumbDatabaseApartAndClosesOneKindAtTheEnd) {
    TempFolder const folder;
    DatabaseManager& manager = *DatabaseManager::get_DatabaseManager();
    auto const dumb = TestDatabase::At(folder / "dumb.kmb");
    // Comes before create(), which then leaves this database off the numbered list: FindIndex()
    // gives 0, yet the lookup by name still finds it.
    manager.RegisterDumbDatabase(dumb.base);
    dumb->create();
    EXPECT_EQ(manager.FindIndex(dumb.base.get()), 0u);
    EXPECT_EQ(manager.get_Database("Dumb"_u), dumb.base.get());

    TestDatabase const spared;
    // With true the dumb database is closed and forgotten while the ordinary one stays open;
    // false, below, closes the ordinary ones.
    manager.Destroy_Databases(true);
    EXPECT_FALSE(dumb->isOpen() || manager.IsDumbDatabase(dumb.base.get()));
    EXPECT_TRUE(spared->isOpen());

    // Three in a row, because a loop that skips entries while closing shrinks the list would leave
    // one of them open.
    TestDatabase const databases[3];
    manager.Destroy_Databases(false);
    for (auto const& database : databases) EXPECT_FALSE(database->isOpen());
    EXPECT_EQ(manager.get_DatabaseCount(), 0u);
}

TEST(DatabaseManager, SearchesItsListOnlyUnderTheEngineLock) {
    TestDatabase const database;
    DatabaseManager& manager = *DatabaseManager::get_DatabaseManager();
    StEngineLock lock;
    auto position = std::async(std::launch::async, [&] { return manager.FindIndex(database.base.get()); });
    EXPECT_EQ(position.wait_for(std::chrono::milliseconds(50)), std::future_status::timeout);
    // Has to come before position.get(), which would otherwise wait for a thread that is itself
    // waiting for this lock.
    lock.Release();
    EXPECT_EQ(manager.get_Database(position.get()), database.base.get());
}

struct Project : Implements<I_KProject> {
    Project(char const* name, bool isRemote) : name(name), isRemote(isRemote) {
        // Hands over a bare pointer, so the manager has to forget the project before the object
        // goes out of scope; Destroy_Projects() sees to that in the test.
        ProjectManager::get_ProjectManager()->RegisterProject(this);
    }

    bool get_IsOpen() const override { return closings == 0; }
    bool get_IsRemote() const override { return isRemote; }
    String get_Name() const override { return name; }
    void Close() override {
        // Counted before the throw, so a failed closing still shows in closings and makes
        // get_IsOpen() false.
        ++closings;
        throw xException(kErrInternal);
    }

    String name;
    bool isRemote;
    int closings = 0;
};

TEST(ProjectManager, FindsProjectsAndForgetsAllEvenWhenClosingFails) {
    ProjectManager& manager = *ProjectManager::get_ProjectManager();
    Project first("report.kpf", false), remote("far", true), last("last", false);
    manager.RegisterProject(&first);
    EXPECT_EQ(manager.get_ProjectCount(), 3u);
    EXPECT_EQ(manager.get_Project("Report"_u), &first);
    EXPECT_FALSE(manager.get_Project("report.kpf"_u) || manager.get_Project(0u) || manager.get_Project(4u));
    EXPECT_TRUE(IsValidProjectPointer(&last));

    // With false the local projects are closed and the remote one is not, but all three are
    // forgotten. The exception from the first must not keep the last from being closed.
    manager.Destroy_Projects(false);
    EXPECT_THAT((std::array{first.closings, remote.closings, last.closings}), testing::ElementsAre(1, 0, 1));
    EXPECT_EQ(manager.get_ProjectCount(), 0u);
}

TEST(PointerChecks, KnowTheObjectsOfRegisteredDatabasesOnly) {
    // Registered ahead of db and owner of none of the objects, so each search has to go on past
    // it.
    TestDatabase const other;
    TestDatabase const db("CREATE TABLE t (id INTEGER PRIMARY KEY, up REFERENCES t)");
    auto const table = db->table("t");
    auto const cursor = db.Select("SELECT 1");
    auto const store = db->createKeyValue("pairs", 0);
    auto const type = db->createType("Kind", vcScalarType);
    auto const checks = [&] {
        return std::array{IsValidTablePointer(table.get()),           IsValidLinkPointer(table->Link(1).get()),
                          IsValidKeyValuePointer(store.get()),        IsValidTypePointer(type.get()),
                          IsValidCursorPointer(cursor.get()),         IsValidFieldPointer(table->Field(2).get()),
                          IsValidFieldPointer(cursor->Field(1).get())};
    };
    EXPECT_THAT(checks(), testing::Each(true));
    EXPECT_FALSE(IsValidTablePointer(cursor.get()) || IsValidIndexStylePointer(nullptr));
    // The smart pointers above keep the objects alive, so the answers change through the
    // registration alone.
    DatabaseManager::get_DatabaseManager()->UnRegisterDatabase(db.base.get());
    EXPECT_THAT(checks(), testing::Each(false));
}

TEST(PointerChecks, SearchOnPastADatabaseWithoutAnSqlSide) {
    auto const bare = make_smart<DatabaseWithoutSql>();
    bare->create();
    TestDatabase const db("CREATE TABLE t (id)");
    auto const cursor = db.Select("SELECT 1");
    DatabaseManager const& manager = *DatabaseManager::get_DatabaseManager();
    // The searches below prove something only if they meet the bare database just before db, hence
    // an assertion that ends the test.
    ASSERT_EQ(manager.get_Database(manager.FindIndex(db.base.get()) - 1), bare.get());

    EXPECT_TRUE(IsValidFieldPointer(db->table("t")->Field(1).get()));
    EXPECT_TRUE(IsValidFieldPointer(cursor->Field(1).get()));
    EXPECT_TRUE(IsValidCursorPointer(cursor.get()));
}

}  // namespace
}  // namespace qmx::test
