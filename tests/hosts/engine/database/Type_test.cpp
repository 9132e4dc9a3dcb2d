#include "qmx_engine_interfaces/I_Type.h"
#include "qmx_engine_interfaces/I_Type_Enumerated.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

TEST(Type, KeepsItsDefinitionAndEnumerators) {
    TestDatabase const db;
    auto const type = db->createType("Colour", vcEnumeratedType);
    unsigned const created = type->get_Timestamp();
    auto* const enumerated = query<I_Type_Enumerated>(type);
    enumerated->put_MaxValue(2);
    enumerated->AddValue("red");
    EXPECT_THAT([&] { enumerated->AddValue("red"); }, FailsWith("of its own"));
    enumerated->AddValue("green");
    EXPECT_THAT([&] { enumerated->AddValue("blue"); }, FailsWith("no room"));
    type->put_DefaultValue("green");
    type->put_Name("Color");
    EXPECT_GT(type->get_Timestamp(), created);
    db->close();
    db->open();

    auto const reopened = db->type("color");
    EXPECT_EQ(reopened->get_Id(), type->get_Id());
    EXPECT_EQ(reopened->get_DefaultValue(), "green");
    EXPECT_EQ(reopened->get_MaxChars(), 5u);
    EXPECT_EQ(query<I_Type_Enumerated>(reopened)->get_ValueByName("green"), 2);
    EXPECT_EQ(query<I_Type_Enumerated>(reopened)->get_ValueName(3), "");
    EXPECT_FALSE(query<I_Type_Enumerated>(db->createType("Plain", vcScalarType)));
    EXPECT_THAT([&] { db->createType("PLAIN", vcScalarType); }, FailsWith("UNIQUE"));
}

TEST(Type, ShowsWhatARollbackLeaves) {
    TestDatabase const db;
    auto const type = db->createType("Colour", vcEnumeratedType);
    auto* const enumerated = query<I_Type_Enumerated>(type);
    enumerated->AddValue("red");
    db.Run("BEGIN");
    enumerated->AddValue("green");
    db.Run("ROLLBACK");
    EXPECT_EQ(enumerated->get_ValueByName("red"), 1);
    EXPECT_EQ(enumerated->get_ValueByName("green"), 0);

    // SQLite's version of the schema changes with the first of them only.
    db.Run("BEGIN");
    enumerated->AddValue("green");
    db.Run("SAVEPOINT s");
    enumerated->AddValue("blue");
    db.Run("ROLLBACK TO s");
    enumerated->AddValue("black");
    EXPECT_EQ(enumerated->get_ValueByName("black"), 3);
}

TEST(Type, FormsAHierarchyWithoutCircles) {
    TestDatabase const db;
    auto const base = db->createType("Base", vcCompositeType);
    auto const derived = db->createType("Derived", vcCompositeType);
    base->registerDerivedType(derived);
    EXPECT_EQ(derived->get_BaseType(), base);
    EXPECT_EQ(base->get_DerivedType(0), derived);
    EXPECT_FALSE(base->get_DerivedType(1));
    EXPECT_THAT([&] { base->registerBaseType(derived); }, FailsWith("itself"));
    EXPECT_THAT([&] { db->dropType(base); }, FailsWith("derive"));
    EXPECT_THAT([&] { TestDatabase()->dropType(derived); }, FailsWith("does not belong"));

    base->unregisterDerivedType(derived);
    db->dropType(base);
    EXPECT_EQ(db->typeCount(), 1u);
}

}  // namespace
}  // namespace qmx::test
