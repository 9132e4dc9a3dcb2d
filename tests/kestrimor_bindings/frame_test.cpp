#include "QMX/publ/Util_classes/Streams/I_OStream.h"
#include "hosts/engine/database/Database.h"
#include "kestrimor_bindings/database/Database.h"
#include "quor/core/inspection/compare_objects.h"
#include "tests/support/bindings.h"

namespace quor::test {
namespace {

using internal::object_value_boxed_base;
using kestrimor::Database;

Database in_memory() {
    return Database::cast(call_kestrimor("Database", kestrimor_member("STORAGE_TYPE").propertyValue("RAM")));
}

/// Lasts as long as the instance keeps it.
object_value_boxed_base& box_of(Database const& db) {
    return Database::kField.raw(db).object<object_value_boxed_base>();
}

TEST(Frame, OnlyTheBoxesTellThatTwoInstancesShareAnEngineObject) {
    Database const db = in_memory(), twin(db.getDatabasePtr()), other = in_memory();
    EXPECT_NE(db.get(), twin.get());
    EXPECT_TRUE(box_of(db).is_same(&box_of(twin)));
    EXPECT_EQ(box_of(db).compare(&box_of(twin)), 0);
    EXPECT_FALSE(box_of(db).is_same(&box_of(other)));
    EXPECT_EQ(box_of(db).compare(&box_of(other)), kUnordered);
    EXPECT_EQ(box_of(db).to_bool(), true);
}

TEST(Frame, AnInstanceFollowsWhatIsAssignedToItsBox) {
    Database const db = in_memory(), hollow(qmx::smart_ptr<qmx::I_Database>{});
    EXPECT_EQ(box_of(hollow).to_bool(), false);
    Any const foreign = Boxed<qmx::smart_ptr<qmx::I_Table>>(qmx::smart_ptr<qmx::I_Table>{});
    EXPECT_EQ(error_of(box_of(db).assign(&foreign.object<object_value_boxed_base>())), "Types mismatch.");

    EXPECT_TRUE(is_none(box_of(db).swap(&box_of(hollow))));
    EXPECT_EQ(error_of(call(db, "create")), "Empty pointer.");
    EXPECT_TRUE(is_none(call(hollow, "create")));
    EXPECT_TRUE(is_none(box_of(db).assign(&box_of(hollow))));
    EXPECT_EQ(db.getDatabasePtr(), hollow.getDatabasePtr());
}

TEST(Frame, NoTextReachesTheEngineCutOrEmptied) {
    Database const db = in_memory();
    call(db, "create");
    String const invalid = String::fromUtf8("SELECT 'caf\xE9'");
    EXPECT_EQ(error_of(call(db, "sqlSelect", invalid)), "Invalid UTF-8 data.");
    EXPECT_EQ(error_of(call(db, "sqlExecute", "SELECT ?", list({invalid}))), "Invalid UTF-8 data.");
    EXPECT_EQ(error_of(call_kestrimor("Value", invalid)), "Invalid UTF-8 data.");
}

TEST(Frame, AnEngineMayKeepTheStreamOfADiagnosis) {
    struct SlowDatabase : ::kestrimor::engine::Database {
        SlowDatabase() : Database(qmx::kStorage_RAM) {}

        bool diagnose(qmx::smart_ptr<qmx::I_OStream> report, qmx::EVerboseLevel) override {
            stream = std::move(report);
            stream->put("early");
            return true;
        }

        qmx::smart_ptr<qmx::I_OStream> stream;
    };
    auto const engine = qmx::make_smart<SlowDatabase>();
    EXPECT_EQ(items_of(call(Database(qmx::smart_ptr<qmx::I_Database>(engine)), "diagnose")), "true,'early'");
    engine->stream->put(" and late");
    EXPECT_EQ(engine->stream->get_ByteSize(), 14U);
}

}  // namespace
}  // namespace quor::test
