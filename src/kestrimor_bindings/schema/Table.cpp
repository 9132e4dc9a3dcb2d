#include "kestrimor_bindings/schema/Table.h"

#include "kestrimor_bindings/database/Database.h"
#include "kestrimor_bindings/database/Location.h"
#include "kestrimor_bindings/frame/diagnose.h"
#include "kestrimor_bindings/frame/dump.h"
#include "kestrimor_bindings/frame/engine_member.h"
#include "kestrimor_bindings/frame/sequences.h"
#include "kestrimor_bindings/schema/Field.h"
#include "kestrimor_bindings/schema/KeyValue.h"
#include "kestrimor_bindings/schema/Link.h"
#include "kestrimor_bindings/sets/RowSet.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor::kestrimor {
namespace {

using qmx::I_Field;
using qmx::I_KeyValue;
using qmx::I_Link;
using qmx::I_Table;

template <auto Member>
constexpr auto engine = engine_member<&Table::getTablePtr, Member>;
template <auto Member>
constexpr auto record = engine_member<&Table::atRecord, Member>;

/// Some records, or None for all of them.
struct Selection : Option<RowSet> {
    using Union::Union;

    /// A weak reference whose set is gone would pass for None, and so for the whole table.
    static bool accept(Any const& value, Any& out) {
        Any const given = internal::evaluate_result(value);
        out = RowSet::cast(given);
        return out || given.is(internal::object_kind::none);
    }

    /// Coercion to the union would take an empty text for None as well.
    static Class_Generic const& coercion_class() { return RowSet::coercion_class(); }
};

struct Table_Impl {
    /// None when the table has no such object.
    template <class Interface, class Key, qmx::smart_ptr<Interface> (I_Table::*Lookup)(Key)>
    static Option<handle_of<Interface>> find(Table const& self, Key key) {
        qmx::smart_ptr<Interface> found = (self.pointer().get()->*Lookup)(key);
        if (!found) return {};
        return handle_of<Interface>(std::move(found));
    }

    template <auto Operation>
    static void forRecords(Table const& self, Selection const& selection) {
        auto const records = selection ? selection.unwrap().forEngine() : nullptr;
        (self.atRecord().get()->*Operation)(records);
    }

    static List<Field> fields(Table const& self) { return to_list(self.pointer()->get_Fields()); }
    static List<Link> links(Table const& self) { return to_list(self.pointer()->get_Links()); }
};

void define_methods(internal::class_builder& c) {
    using Impl = Table_Impl;
    using Name = qmx::String const&;
    constexpr auto& kStoreDoc = "Returns a KeyValue of this table by index or name, or None.";

    c.method<record<&I_Table::AddRecord>>("addRecord").doc("Adds a new record to the table.");
    c.method<engine<&I_Table::Compact>>("compact").doc("Compact the table.");
    c.method<engine<&I_Table::CreateKeyValue>>("createKeyValue", "self, name, options")
        .defaults(KEYVALUE_ATTRIBUTES(qmx::fKeyValue_None))
        .doc(kCreateOwnStoreDoc);
    c.method<engine<&I_Table::Defragment>>("defragment").doc("Swap segments of db volumes to remove fragmentation.");
    c.method<&Impl::forRecords<&I_Table::DeleteAllRecords>>("deleteAllRecords", "self, rowset")
        .defaults(None())
        .doc(
            "Delete all records of this table if rowset is none. Otherwise deletes only the specified selection of "
            "records.");
    c.method<record<&I_Table::DeleteRecord>>("deleteRecord", "self, recID")
        .defaults(0)
        .doc("Deletes the current record of Table if recID is 0.");
    declare_diagnose<Table, &I_Table::Diagnose>(c).doc("Performs diagnose of the Table.");
    c.method<engine<&I_Table::DropField>>("dropField", "self, field")
        .doc("Drop Field with all its info (e.g. indexes).");
    c.method<engine<&I_Table::DropKeyValue>>("dropKeyValue", "self, keyvalue").doc(kDropOwnStoreDoc);
    declare_dump<engine<&I_Table::Dump>>(c).doc(
        "Dumps the table to the specified disk location. The type is DUMP_TYPE.SQL or DUMP_TYPE.XML.");
    c.method<&Impl::find<I_Field, unsigned short, &I_Table::Field>>("field", "self, index")
        .doc("Returns a field by Index.");
    c.method<&Impl::find<I_Field, Name, &I_Table::Field>>("field", "self, name").doc("Returns a field by Name.");
    c.method<&Impl::find<I_Field, unsigned short, &I_Table::FieldByID>>("fieldByID", "self, id")
        .doc("Returns a field using its unique ID.");
    c.method<record<&I_Table::FirstRecord>>("firstRecord").doc("Make the first logical record of table current.");
    c.method<record<&I_Table::LastRecord>>("lastRecord").doc("Make the last logical record of table current.");
    c.method<record<&I_Table::NextRecord>>("nextRecord").doc("Make the next logical record of table current.");
    c.method<record<&I_Table::PrevRecord>>("prevRecord").doc("Make the prev logical record of table current.");
    c.method<engine<&I_Table::Flush>>("flush").doc("Flush to disk all changes of THIS table.");
    c.method<engine<&I_Table::IsRecordExists>>("isRecordExists", "self, recID")
        .doc("Returns TRUE if there is a record with this RecID.");
    c.method<&Impl::find<I_KeyValue, unsigned int, &I_Table::KeyValue>>("keyValue", "self, index").doc(kStoreDoc);
    c.method<&Impl::find<I_KeyValue, Name, &I_Table::KeyValue>>("keyValue", "self, name").doc(kStoreDoc);
    c.method<&Impl::find<I_KeyValue, int, &I_Table::KeyValueByID>>("keyValueByID", "self, id")
        .doc("Returns a KeyValue of this table by its ID, or None.");
    c.method<&Impl::find<I_Link, unsigned short, &I_Table::Link>>("link", "self, index")
        .doc("Returns a link by index.");
    c.method<&Impl::find<I_Link, Name, &I_Table::Link>>("link", "self, name").doc("Returns a link by name.");
    c.method<engine<&I_Table::LoadDump>>("loadDump", "self, dump_location, dump_type, encoding")
        .defaults(kDumpEncoding)
        .doc("Loads the specified dump file.");
    c.method<engine<&I_Table::Reindex>>("reindex").doc("Reindex the table.");
    c.method<engine<&I_Table::Repair>>("repair").doc("Repair the table.");
    c.method<engine<&I_Table::SelectAllRecords>>("selectAllRecords")
        .doc("Builds and returns BitSet that shows all existing records.");
    c.method<record<&I_Table::SetBlank>>("setBlank", "self, accessMode")
        .defaults(VALUE_ACCESS(qmx::kAccess_ForUpdate))
        .doc("Clears RAM-buffer of the current record.");
    c.method<record<&I_Table::Truncate>>("truncate").doc("Truncate all records");
    c.method<&Impl::forRecords<&I_Table::UpdateAllRecords>>("updateAllRecords", "self, rowset")
        .defaults(None())
        .doc(
            "Update all records of this table if rowset is none. Otherwise updates only the specified selection of "
            "records");
    c.method<record<&I_Table::UpdateRecord>>("updateRecord", "self, recId")
        .defaults(0)
        .doc("Updates the current record by new field values if inRecID is 0.");
}

void define_properties(internal::class_builder& c) {
    c.property<engine<&I_Table::get_Name>, engine<&I_Table::put_Name>>("name").overrides<I_HasName>();
    c.property<engine<&I_Table::get_Bof>>("bof").doc(
        "TRUE if we was on the first record and there was attempt to read the prev record.");
    c.property<engine<&I_Table::get_Database>>("database").doc("Database of this Table.");
    c.property<engine<&I_Table::get_Eof>>("eof").doc(
        "TRUE if we was on the last record and there was attempt to read the next record.");
    c.property<engine<&I_Table::get_FieldCount>>("fieldCount").doc("Number of fields in the table.");
    c.property<&Table_Impl::fields>("fields").doc(kListDoc);
    c.property<engine<&I_Table::get_ForceRead>, engine<&I_Table::put_ForceRead>>("forceRead")
        .doc(
            "When this parameter is TRUE then if during read() table meet some corrupted field, it continues to read "
            "the rest of record without exception.");
    c.property<engine<&I_Table::get_Id>>("id").doc("ID of table.");
    c.property<engine<&I_Table::get_IndexChanges>, engine<&I_Table::put_IndexChanges>>("indexChanges")
        .doc(
            "If inOnOff is FALSE then this function drop all indexes of this Table except UNIQUE indexes and put Table "
            "into the state when any future modifications will not be indexed (except UNIQUE indexes).");
    c.property<engine<&I_Table::get_IsSystem>>("isSystem").doc("TRUE if this is system table.");
    c.property<engine<&I_Table::get_IsTemporary>>("isTemporary").doc("TRUE if this table is temporary");
    c.property<engine<&I_Table::get_KeyValueCount>>("keyValueCount").doc(kOwnStoreCountDoc);
    c.property<engine<&I_Table::get_LinkCount>>("linkCount").doc("Number of links.");
    c.property<&Table_Impl::links>("links").doc(kListDoc);
    c.property<engine<&I_Table::get_MaxRecordCount>, engine<&I_Table::put_MaxRecordCount>>("maxRecordCount")
        .doc("This property allows you to optimize your database if you have some info about data it will keep.");
    c.property<record<&I_Table::get_OID>, record<&I_Table::put_OID>>("OID").doc(
        "Returns OID of the current record. Returns ZERO if current record is undefined.");
    c.property<engine<&I_Table::get_PhysicalRecordCount>>("physicalRecordCount")
        .doc("Number of physical records in this table.");
    c.property<record<&I_Table::get_RecID>, record<&I_Table::put_RecID>>("recID").doc(
        "Returns RecID of the current record. Returns ZERO if current record is undefined.");
    c.property<engine<&I_Table::get_RecordBufferSize>, engine<&I_Table::put_RecordBufferSize>>("recordBufferSize")
        .doc("Size of client record buffer.");
    c.property<engine<&I_Table::get_RecordCount>>("recordCount").doc("Number of logical records.");
    c.property<engine<&I_Table::get_Size>>("size").doc("Size of table in bytes on disk.");
}

void define_class(internal::class_builder& c) {
    c.abstract().parent_module(kModule).extends<I_HasName, I_RuntimeOnly>().fields(Table::$_table);
    c.abstract_method(Any::$__init__).doc("A database gives its tables, as in db.table(\"books\").");
    define_methods(c);
    define_properties(c);
}

internal::class_registration const registrations[] = {internal::class_registration(TABLE_KIND::definition),
                                                      internal::class_registration(Table::definition)};

}  // namespace

constinit internal::native_class Table::definition{kCast, {.name = "Table", .define = define_class}};

}  // namespace quor::kestrimor
