#include "kestrimor_bindings/schema/Link.h"

#include "hosts/engine/database/Database.h"
#include "hosts/engine/schema/Link.h"
#include "kestrimor_bindings/schema/Table.h"
#include "tests/support/bindings.h"
#include "tests/support/qmx/TestDatabase.h"

namespace quor::test {
namespace {

using kestrimor::Table;
using testing::ElementsAre;
using testing::HasSubstr;
namespace engine = ::kestrimor::engine;

/// A link of a kind that no name stands for, which takes every change and notes the arguments.
struct RecordingLink : engine::Link {
    using ConstTable = qmx::smart_ptr<qmx::I_Table const>;
    using Link::Link;

    qmx::ELinkKind get_Kind() const override { return qmx::ELinkKind{6}; }
    qmx::EOnDeletion get_OnDelete() const override { return rule; }
    void put_OnDelete(qmx::EOnDeletion newRule) override { rule = newRule; }
    void put_Owner(qmx::smart_ptr<qmx::I_Table> owner) override { Note("owner", *owner); }
    void DeleteLinkedRecords(unsigned id, ConstTable from, bool onDeletion, qmx::ERecursionDirection way) override {
        Note("delete", *from, id, onDeletion, way);
    }
    void UpdateLinkedRecords(unsigned id, qmx::smart_ptr<qmx::I_Table> from, bool noCheck,
                             qmx::ERecursionDirection way) override {
        Note("update", *from, id, noCheck, way);
    }

    void Note(std::string const& operation, qmx::I_Table const& table, auto... numbers) {
        calls.push_back(
            ((operation + ' ' + qmx::test::Utf8(table.get_Name())) + ... + (' ' + std::to_string(+numbers))));
    }

    qmx::EOnDeletion rule = qmx::kOnDelete_Cascade;
    std::vector<std::string> calls;
};

class LinkBinding : public testing::Test {
protected:
    std::string parents() const { return db.Rows("SELECT parent FROM child"); }

    qmx::test::TestDatabase const db{R"(
        CREATE TABLE parent (id INTEGER PRIMARY KEY);
        CREATE TABLE child (parent REFERENCES parent);
        INSERT INTO parent VALUES (1), (2), (3);
        INSERT INTO child VALUES (1), (2), (1), (NULL))"};
    Table const parent{db->table("parent")};
    Table const child{db->table("child")};
    Any const link = call(child, "link", 1);
};

TEST_F(LinkBinding, SearchesAgreeWithTheJoin) {
    EXPECT_EQ(items_of(call(link, "findLinked", 1, parent, child)),
              db.Rows("SELECT group_concat(child.rowid) FROM parent JOIN child ON parent = id WHERE id = 1"));
    EXPECT_EQ(items_of(call(link, "findLinked", 2, child, parent)), "2");
    EXPECT_EQ(items_of(call(link, "findAllLinked", child, parent)), "1,2");
    EXPECT_EQ(items_of(call(link, "findLinkedAsBitSet", call(parent, "selectAllRecords"), parent, child)), "1,2,3");
    EXPECT_EQ(shown(call(link, "countLinked", 1, parent, child)), "2");
    EXPECT_EQ(shown(call(link, "isLinked", 1, 3)), shown(true));
    EXPECT_EQ(shown(call(link, "isLinked", 3, 1)), shown(false));

    EXPECT_EQ(error_of(call(link, "findLinked", 1, parent, Table(nullptr))), "Empty pointer.");
    EXPECT_EQ(error_of(call(link, "keyValue", "absent").propertyValue("name")), "Empty pointer.");
    EXPECT_EQ(shown(call(parent.propertyValue("links"), "at", 0).propertyValue("name")), "'child_parent'");
}

TEST_F(LinkBinding, UnlinkingTakesTwoKeysOrARecordOfATable) {
    EXPECT_FALSE(call(link, "linkRecords", 3, 4));
    EXPECT_FALSE(call(link, "unlinkRecords", 1, 3));
    EXPECT_EQ(parents(), "1;2;NULL;3");
    EXPECT_FALSE(call(link, "unlinkRecords", 3, parent));
    EXPECT_EQ(error_of(call(link, "unlinkRecords", 1, parent, 7)), "Unhandled exception.");
    EXPECT_EQ(parents(), "1;2;NULL;NULL");
    EXPECT_THAT(error_of(call(link, "unlinkRecords", 3, list({}))), HasSubstr("Unable to find matched overload"));
}

TEST_F(LinkBinding, ArgumentsDefaultsAndEnumerationsReachTheEngineByNumber) {
    RecordingLink fake(dynamic_cast<engine::Database&>(*db.base), 9, "fake");
    kestrimor::Link const recorded(&fake);
    call(recorded, "deleteLinkedRecords", 7, parent);
    call(recorded, "updateLinkedRecords", 8, child, true, "FromChildToParent");
    recorded.setPropertyValue("owner", parent);
    EXPECT_THAT(fake.calls, ElementsAre("delete parent 7 0 0", "update child 8 1 1", "owner parent"));

    for (auto const& [given, read] : {std::pair{"restrict", "'NoAction'"}, {"NoCascade", "'SetNull'"}}) {
        recorded.setPropertyValue("onDelete", given);
        EXPECT_EQ(shown(recorded.propertyValue("onDelete").propertyValue("name")), read);
    }
    EXPECT_TRUE(Error::cast(recorded.setPropertyValue("onDelete", "Shrug")));
    EXPECT_EQ(fake.rule, qmx::kOnDelete_SetNull);
    EXPECT_EQ(kestrimor::LINK_KIND::cast(recorded.propertyValue("kind")).value(), 6);
}

}  // namespace
}  // namespace quor::test
