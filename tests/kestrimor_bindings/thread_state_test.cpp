#include <thread>

#include "tests/support/script_database.h"

namespace quor::test {
namespace {

using kestrimor::Database;

void on_another_thread(std::function<void()> const& body) { std::thread(body).join(); }

TEST(ThreadState, ServerModeRefusesTheLocalMembersOnItsThreadOnly) {
    Database const db = memory_database(), target = memory_database();
    on_another_thread([&] {
        Database::setServerMode(true);
        std::pair<char const*, Any> const refused[] = {
            {"constructor", call_kestrimor("Database")},
            {"create", call(db, "create")},
            {"open", call(db, "open")},
            {"close", call(db, "close")},
            {"clone to a database", call(db, "cloneDB", target, true)},
            {"clone to a location", call(db, "cloneDB", "/no/such/copy.kmb"_string, true)},
            {"location", db.setPropertyValue("location", "/no/such")},
            {"mode", db.setPropertyValue("mode", 1)},
            {"rbJournalFolder", db.setPropertyValue("rbJournalFolder", "/no/such")}};
        for (auto const& [member, result] : refused)
            EXPECT_EQ(error_of(result), "Unable to use this method on a server.") << member;

        EXPECT_TRUE(BadArgument::cast(db.setPropertyValue("location", list({}))));
        EXPECT_TRUE(kestrimor::DB_MODE::cast(db.propertyValue("mode")));
        EXPECT_FALSE(call(db, "compact"));
        EXPECT_EQ(selected(db, "SELECT 1"), "1");

        on_another_thread([&] { EXPECT_FALSE(call(db, "close")); });
    });
    EXPECT_FALSE(Database::isServerMode());
}

TEST(ThreadState, TheCurrentDatabaseBelongsToOneThreadAndIsHeldWeakly) {
    auto const current = [] { return kestrimor_member("database"); };
    EXPECT_FALSE(current());
    {
        Any const db = memory_database();
        Database::setCurrentDatabase(Database::cast(db));
        EXPECT_EQ(current().get(), db.get());
        on_another_thread([&] { EXPECT_FALSE(current()); });

        Database::setCurrentDatabase(None());
        EXPECT_FALSE(current());
        Database::setCurrentDatabase(Database::cast(db));
    }
    EXPECT_FALSE(current());
}

}  // namespace
}  // namespace quor::test
