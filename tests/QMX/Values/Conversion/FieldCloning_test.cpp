/*
 * Clones the current value of one field into another of the same type with Clone_Current_Value,
 * then reads the target back. The fixture adds nullable fields to a table of a test database;
 * plain values are compared by text and null state, blobs by their bytes. Null is treated
 * differently for the two: a plain target becomes null, a blob target keeps its data.
 */
#include "QMX/publ/Values/Conversion/FieldCloning.h"

#include <string>

#include "QMX/publ/Properties/I_Property.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

class FieldCloning : public testing::Test {
protected:
    smart_ptr<I_Field> MakeField(char const* name, unsigned type) {
        return table->CreateField(name, type, kNullableValueFlag, nullptr);
    }

    TestDatabase const database{"CREATE TABLE t (id INTEGER)"};
    smart_ptr<I_Table> const table = database->table("t");
};

std::string DataOf(smart_ptr<I_Field> const& field) {
    I_FldBlob const& blob = *query<I_FldBlob>(field);
    std::string data(blob.get_DataLength(), '?');
    blob.ReadData(data.data(), data.size());
    return data;
}

TEST_F(FieldCloning, CopiesAValueOrItsNullState) {
    auto const source = MakeField("source", kTypeLLong);
    auto const target = MakeField("target", kTypeLLong);
    // The null comes second, so it has to displace the 42 already in the target.
    for (I_Value_Ptr const& value : {ValueOf(kTypeLLong, "42"), NullValue(kTypeLLong)}) {
        source->SetValue(value);
        Clone_Current_Value(kTypeLLong, source, target);
        EXPECT_EQ(TextOf(target->get_Value()), TextOf(value));
        EXPECT_EQ(target->IsNull(), value->get_IsNull());
    }
}

TEST_F(FieldCloning, CopiesBlobDataUnlessItIsNull) {
    auto const source = MakeField("source", kTypeBLOB);
    auto const target = MakeField("target", kTypeBLOB);
    query<I_FldBlob>(target)->WriteData("old", 3);
    source->SetValue(NullValue(kTypeBLOB));
    Clone_Current_Value(kTypeBLOB, source, target);
    EXPECT_EQ(DataOf(target), "old");

    // The explicit length 3 keeps the byte after the zero. The empty string follows 300 bytes, so
    // the target must also be able to shrink.
    for (std::string const& data : {std::string("a\0b", 3), std::string(300, 'x'), std::string()}) {
        query<I_FldBlob>(source)->WriteData(data.data(), data.size());
        Clone_Current_Value(kTypeBLOB, source, target);
        EXPECT_EQ(DataOf(target), data);
    }
}

}  // namespace
}  // namespace qmx::test
