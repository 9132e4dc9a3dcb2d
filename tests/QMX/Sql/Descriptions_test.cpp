/*
 * Checks the small descriptive objects around SQL: how a data source description is written to a
 * packet, how a sort order finds its fields, how enum values and names convert into each other,
 * and what export properties contain. A stub database stands behind the description, and
 * MemoryPacket records the items written, so the exact sequence can be compared. The tests share
 * no state.
 */
#include "QMX/publ/Sql/DataSourceDesc.h"
#include "QMX/publ/Sql/EnumNames.h"
#include "QMX/publ/Sql/ExportProperties.h"
#include "QMX/publ/Sql/Results/QueryResult.h"
#include "QMX/publ/Sql/SortOrder.h"
#include "qmx_engine_interfaces/I_RemoteProxy.h"
#include "qmx_engine_interfaces/ksql/I_SqlStatement.h"
#include "tests/support/qmx/MemoryPacket.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

using namespace ksql;
using Item = MemoryPacket::Item;

/// The client's side of a database: all that a description asks of it is its handle.
struct RemoteDatabase : Implements<I_SqlDatabase, I_RemoteProxy> {
    // The number comes back as 77ull in the expected packet; the remaining methods return null or
    // 0 just to satisfy the interface.
    unsigned long long get_Handle() const override { return 77; }

    smart_ptr<I_SqlStatement> createStatement(String const&) override { return nullptr; }
    smart_ptr<I_Cursor> sqlSelect(String const&, ECursorLocation, ELockType, ECursorDirection,
                                  smart_ptr<ArrayOfValues>) override {
        return nullptr;
    }
    unsigned sqlExecute(String const&, smart_ptr<ArrayOfValues>) override { return 0; }
    smart_ptr<QueryResult> sqlQuery(String const&, ECursorLocation, ELockType, ECursorDirection,
                                    smart_ptr<ArrayOfValues>) override {
        return nullptr;
    }
    unsigned cursorCount() const override { return 0; }
    I_Cursor* cursor(unsigned) const override { return nullptr; }
    smart_ptr<I_Database> get_BaseDatabase() override { return nullptr; }
};

TEST(DataSourceDesc, TravelsAsOneValueWithItsHandleAndParameters) {
    auto const description =
        CreateDataSource_Kestrimor(make_smart<RemoteDatabase>(), kServerSideBulk, kReadOnly, kForwardOnly);
    EXPECT_EQ(description->get_ParamValue("ELockType")->get_UShort(), 2);
    // Names are matched with their case, and a position past the three parameters yields nothing
    // rather than failing.
    EXPECT_FALSE(description->get_ParamValue("elocktype") || description->get_ParamValue(4u));

    // The packet opens with the kind, the database handle and the number of parameters. The kind
    // is cast because it is written as an unsigned short.
    std::deque<Item> expected{static_cast<unsigned short>(1), 77ull, 3u};
    // Six items follow for each parameter, the last being its value. `number` counts down, giving
    // 3 for the location, 2 for the lock type and 1 for the direction.
    for (unsigned short number = 3; char const* name : {"ECursorLocation", "ELockType", "ECursorDirection"})
        expected.insert(expected.end(), {String(name), 5u, 1u, true, false, number--});
    MemoryPacket packet;
    description->To(&packet, false);
    EXPECT_EQ(packet.items, expected);
    // The 3 + 3 * 6 = 21 items count as one value of the packet.
    EXPECT_EQ(packet.get_ValueCount(), 1u);
}

TEST(DataSourceDesc, NeedsADatabaseOnlyForTheEnginesOwnKind) {
    MemoryPacket packet;
    // A description of this kind cannot be written without a database. The packet is used again
    // below and compared as a whole, so the failed call must leave nothing in it.
    EXPECT_THAT([&] { DataSourceDesc(kDataSource_Kestrimor).To(&packet, true); },
                ThrowsCode<xInternalError>(kErrInternal));

    DataSourceDesc foreign(EDataSourceType{2});
    I_Value_Ptr const null = NullValue(kTypeLong);
    foreign.put_Param("p", null);
    foreign.To(&packet, true);
    // For another kind no handle is written: the parameter count follows the kind directly. A null
    // parameter ends with its flags, the last one true where it was false above, and no value
    // comes after them.
    EXPECT_EQ(packet.items,
              (std::deque<Item>{static_cast<unsigned short>(2), 1u, String("p"), 8u, null->get_Length(), true, true}));
}

TEST(SortOrder, ResolvesTheFieldsThatTheTableHas) {
    auto const table = TestDatabase("CREATE TABLE t (a, b)")->table("t");
    auto const order = makeNewSortOrder();
    // Fields 12 down to 3 do not exist in the table, and the one that does is added last.
    // Resolving must get past ten misses to reach it.
    for (unsigned short index = 12; index >= 2; --index) order->AddItem({.fieldIndex = index});
    // Until it is resolved, the order knows its items by number only and recognises no field.
    EXPECT_FALSE(order->Include(table->Field(2)));
    order->ResolveFieldsByIndex(table.get());
    EXPECT_TRUE(order->Include(table->Field(2)));
    EXPECT_FALSE(order->Include(table->Field(1)) || order->Include(nullptr));
}

TEST(EnumNames, NameTheValuesOfEachTableAndNoOthers) {
    // A value without a name gives a null pointer, which EXPECT_STREQ accepts only against another
    // null. The tables may have gaps and negative values: -1 and 25 have names here, while 4 has
    // none.
    for (auto [actual, expected] : std::initializer_list<std::pair<char const*, char const*>>{
             {TypeCategory2String(vcCollectionType), "vcCollectionType"},
             {DatabaseMode2String(DbMode{8}), "kDsc_DatInd_Blb"},
             {DatabaseMode2String(DbMode{0}), nullptr},
             {TableKind2String(ETableKind{4}), nullptr},
             {LinkType2String(1), "One"},
             {OnUpdate2String(kOnUpdate_Restrict), "Restrict"},
             {LinkKind2String(kLink_RdbRelation), "RdbLink"},
             {GetClientInfoKindAsString(EKClientHandlerKind{5}), "kDuckDB"},
             {GetKObjectKindAsString(EkObjectKind{1}), "KPF"},
             {ColAttribValue2String(UColAttributeValue{-1}), "kDefault"},
             {ColAttribValue2String(UColAttributeValue{4}), nullptr},
             {ColAttribValue2String(UColAttributeValue{25}), "kUpperFirst"},
         })
        EXPECT_STREQ(actual, expected);
}

// Unknown, empty and null names do not throw but return a fallback, which is -1 in the last three
// checks.
TEST(EnumNames, ReadNamesInAnyCaseAndFallBack) {
    EXPECT_EQ(String2StorageType("KSTORAGE_RAM"), 2);
    EXPECT_EQ(String2StorageType("Disk"), 0);
    EXPECT_EQ(String2TypeCategory("vcmoneytype"), 12);
    EXPECT_EQ(String2SP_Language("kestrimor_js"), 2);
    EXPECT_EQ(String2ColAttribValue("kOnn"), -1);
    EXPECT_EQ(static_cast<int>(String2DateFormat(nullptr)), -1);
    EXPECT_EQ(String2DatabaseMode(""), -1);
}

TEST(ExportProperties, HoldTheFourSettingsInOrder) {
    auto const properties = Create_Export_PropertiesA("\t", "", true, "UTF-8");
    std::string all;
    // Positions start at 1, and the loop ends only because the position after the last property
    // gives null.
    for (unsigned position = 1; auto const property = properties->get_Property(position); ++position)
        all += Utf8(property->get_Name()) + '=' + Utf8(property->get_String()) + ' ';
    // An empty delimiter still takes its place in the list, and the flag reads as 1.
    EXPECT_EQ(all, "FieldDelimiter=\t RecordDelimiter= HasColumnHeader=1 Encoding=UTF-8 ");
    EXPECT_EQ(Prop_MaxRecordsToImport(5).get_Name(), "MaxRecordsToImport");
}

}  // namespace
}  // namespace qmx::test
