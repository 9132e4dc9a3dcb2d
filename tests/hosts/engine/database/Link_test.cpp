#include "QMX/publ/Util_classes/Streams/I_OStream.h"
#include "qmx_engine_interfaces/I_KeyValue.h"
#include "qmx_engine_interfaces/I_Link.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

using testing::ElementsAre;

constexpr auto kDown = kFromParentToChild;
constexpr auto kUp = kFromChildToParent;

/// The key is not the rowid: parents 1, 2, 3 have the codes c, b, a.
struct Family {
    explicit Family(std::string const& rule = "")
        : db(("CREATE TABLE parent (code TEXT PRIMARY KEY);"
              "CREATE TABLE child (code DEFAULT 'a' REFERENCES parent " +
              rule +
              ");"
              "INSERT INTO parent VALUES ('c'), ('b'), ('a');"
              "INSERT INTO child VALUES ('c'), ('b'), ('c'), (NULL)")
                 .c_str()) {}

    std::string Children() const { return db.Rows("SELECT code FROM child"); }

    TestDatabase db;
    smart_ptr<I_Table> parent = db->table("parent");
    smart_ptr<I_Table> child = db->table("child");
    smart_ptr<I_Link> link = db->link("child_code");
};

TEST(Link, FindsWhatTheJoinFinds) {
    auto const [db, parent, child, link] = Family();
    EXPECT_EQ(link->Table(1), parent);
    EXPECT_EQ(parent->Link(1), link);
    EXPECT_EQ(link->get_Count(), 3u);
    EXPECT_EQ(link->CountLinked(1, parent, child, kDown), 2u);
    EXPECT_THAT(IdsOf(link->FindLinked(1, parent, child, kDown)), ElementsAre(1, 3));
    EXPECT_THAT(IdsOf(link->FindLinked(2, child, parent, kDown)), ElementsAre(2));
    EXPECT_THAT(IdsOf(link->FindAllLinked(child, parent, kDown)), ElementsAre(1, 2));
    for (unsigned const sibling : {1, 3})
        EXPECT_THAT(IdsOf(link->FindExclusivelyLinked(sibling, child, parent, kDown)), ElementsAre()) << sibling;
    EXPECT_THAT(IdsOf(link->FindExclusivelyLinked(2, child, parent, kDown)), ElementsAre(2));
    EXPECT_THAT(IdsOf(link->FindLinkedAsBitSet(parent->SelectAllRecords(), parent, child, kDown)),
                ElementsAre(1, 2, 3));
}

TEST(Link, LinksAndUnlinksByRecord) {
    Family const family;
    unsigned const pair[] = {3, 4};
    family.link->LinkRecords(pair);
    EXPECT_TRUE(family.link->IsLinked(pair));
    unsigned const strangers[] = {2, 4};
    family.link->UnlinkRecords(strangers);
    family.link->UnlinkRecords(1, family.parent, kDown);
    EXPECT_EQ(family.Children(), "NULL;b;NULL;a");

    unsigned const absent[] = {9, 1};
    EXPECT_THAT([&] { family.link->LinkRecords(absent); }, FailsWith("no key"));
    EXPECT_THAT([&] { family.link->FindLinked(1, family.parent, family.parent, kDown); }, FailsWith("not those"));
    EXPECT_THAT([&] { family.link->put_OnDelete(kOnDelete_Cascade); }, IsRefused());
}

TEST(Link, AppliesItsDeletionRule) {
    struct Case {
        char const* sql;
        EOnDeletion rule;
        char const* children;
    };
    for (auto [sql, rule, children] : {Case{"ON DELETE CASCADE", kOnDelete_Cascade, "b;NULL"},
                                       Case{"ON DELETE SET NULL", kOnDelete_SetNull, "NULL;b;NULL;NULL"},
                                       Case{"ON DELETE SET DEFAULT", kOnDelete_Default, "a;b;a;NULL"}}) {
        Family const family(sql);
        EXPECT_EQ(family.link->get_OnDelete(), rule) << sql;
        family.link->DeleteLinkedRecords(1, family.parent, true, kDown);
        EXPECT_EQ(family.Children(), children) << sql;
    }

    Family const restricted;
    EXPECT_FALSE(restricted.link->IsDeletionAllowedFor(restricted.parent, 1, kDown));
    EXPECT_TRUE(restricted.link->IsDeletionAllowedFor(restricted.parent, 3, kDown));
    EXPECT_THAT([&] { restricted.link->DeleteLinkedRecords(1, restricted.parent, true, kDown); },
                FailsWith("FOREIGN KEY"));
    restricted.link->DeleteAllLinkedRecords(restricted.parent, false, kDown);
    EXPECT_EQ(restricted.Children(), "NULL");
}

TEST(Link, OnOneTableFollowsTheDirectionAndSparesTheRecordItself) {
    TestDatabase const db(R"(CREATE TABLE staff (id INTEGER PRIMARY KEY, boss REFERENCES staff ON DELETE CASCADE);
                             INSERT INTO staff VALUES (1, NULL), (2, 1), (3, 2))");
    auto const staff = db->table("staff");
    auto const link = staff->Link(1);
    EXPECT_THAT(IdsOf(link->FindLinked(2, staff, staff, kDown)), ElementsAre(3));
    EXPECT_THAT(IdsOf(link->FindLinked(2, staff, staff, kUp)), ElementsAre(1));
    link->DeleteLinkedRecords(2, staff, false, kUp);
    EXPECT_EQ(db.Rows("SELECT * FROM staff"), "2,NULL;3,2");
}

TEST(Link, TakesItsConstraintsNameAndLeavesTheRestOfTheTableWhenDropped) {
    TestDatabase const db(R"(
        CREATE TABLE p (id INTEGER PRIMARY KEY, x, UNIQUE (id, x));
        CREATE TABLE c (a DEFAULT 'REFERENCES' CONSTRAINT "by ""a""" REFERENCES p (id) ON DELETE SET NULL NOT NULL,
                        b /* REFERENCES p, */ CHECK (b <> 0), FOREIGN KEY (a, b) REFERENCES p (id, x) DEFERRABLE,
                        CONSTRAINT [last] FOREIGN KEY (b) REFERENCES p ON UPDATE NO ACTION);
        INSERT INTO p VALUES (1, 1); INSERT INTO c VALUES (1, 1))");
    EXPECT_EQ(db->link("c_a_b")->get_Count(), 1u);
    EXPECT_EQ(db->link("last")->CreateKeyValue("notes", 0)->get_Kind(), kKeyValue_ForLink);

    unsigned remaining = 3;
    for (char const* name : {"c_a_b", "by \"a\"", "last"}) {
        EXPECT_THAT([&] { db.Run("INSERT INTO c VALUES (7, 7)"); }, FailsWith("FOREIGN KEY")) << name;
        db->dropLink(db->link(name));
        EXPECT_EQ(db->linkCount(), --remaining) << name;
    }
    EXPECT_EQ(db.Run("INSERT INTO c VALUES (7, 7)"), 1u);
    EXPECT_THAT([&] { db.Run("INSERT INTO c VALUES (NULL, 7)"); }, FailsWith("NOT NULL"));
    EXPECT_EQ(db->keyValueCount(), 0u);
    EXPECT_TRUE(db->diagnose(nullptr, kVerbose_None));
}

TEST(Link, IsNotTheTemporaryOneThatHadItsName) {
    TestDatabase const db("CREATE TEMP TABLE t (id INTEGER PRIMARY KEY, up CONSTRAINT above REFERENCES t)");
    EXPECT_TRUE(db->link("above")->get_IsTemporary());
    db.Run("CREATE TABLE u (id INTEGER PRIMARY KEY, up CONSTRAINT above REFERENCES u)");
    EXPECT_FALSE(db->link("above")->get_IsTemporary());
}

}  // namespace
}  // namespace qmx::test
