/*
 * Gives tests a local SQL database and turns its results into short strings to compare. Commands
 * and queries go through `sql`, while creation and location go through `base`, which is obtained
 * from it. The public constructor creates the database in memory and then runs the script; At sets
 * a location and leaves the rest to the caller, who reaches `base` through `->`. For Rows, Select
 * opens a cursor, RecordsOf walks it and RecordOf joins the fields of each record.
 */
#pragma once

#include <initializer_list>
#include <string>
#include <vector>

#include "QMX/publ/Files/Locations/Location.h"
#include "QMX/publ/Sets/I_RowSet.h"
#include "qmx_engine_interfaces/I_Database.h"
#include "qmx_engine_interfaces/I_Field.h"
#include "qmx_engine_interfaces/ksql/I_Cursor.h"
#include "qmx_engine_interfaces/ksql/hooks.h"
#include "tests/support/qmx/values.h"

namespace qmx::test {

inline smart_ptr<I_Location> LocationOf(std::string const& path) { return CreateDiskLocation(path.c_str()); }

inline smart_ptr<ArrayOfValues> Values(std::initializer_list<I_Value_Ptr> values) {
    auto list = make_smart<ArrayOfValues>();
    for (auto const& value : values) list->AddItem(value);
    return list;
}

inline std::vector<unsigned> IdsOf(smart_ptr<I_RowSet> const& records) {
    std::vector<unsigned> ids;
    auto const iterator = records->MakeNewIterator();
    // The result of First is tested before the iterator is read, so a set without a first record
    // gives no ids.
    for (bool more = iterator->First(); more; more = iterator->Next()) ids.push_back(**iterator);
    return ids;
}

/// The current record as "1,NULL,text".
inline std::string RecordOf(I_Table& table) {
    std::string text;
    // Each field brings its own comma in front, and the first is erased at the end. Text is not
    // quoted, so a field holding the text "NULL" looks the same as a null one.
    for (auto const& field : *table.get_Fields()) text += ',' + (field->IsNull() ? "NULL" : TextOf(field->get_Value()));
    return text.erase(0, 1);
}

/// All records as "1,a;2,b".
inline std::string RecordsOf(I_Table& table) {
    std::string text;
    // This moves the table's own position: the caller's current record is lost, and the walk ends
    // when NextRecord returns false.
    for (bool more = table.FirstRecord(); more; more = table.NextRecord()) text += ';' + RecordOf(table);
    return text.erase(0, 1);
}

/// Matches a callable that fails with an SQL error whose message holds `words`.
inline auto FailsWith(std::string const& words) {
    auto const message = [](xException const& error) { return Utf8(error.get_ErrorString()); };
    // The exception must be an xKSQLException or derive from it; another type fails the match even
    // if its message holds the words.
    return testing::Throws<ksql::xKSQLException>(testing::ResultOf(message, testing::HasSubstr(words)));
}

inline auto IsRefused() { return ThrowsCode<xFeatureError>(kErrFeatureNotSupported); }

/// A database of the embedded engine, with both of its sides.
struct TestDatabase {
    /// Open, in memory, after running `script`.
    explicit TestDatabase(char const* script = "") : TestDatabase(kStorage_RAM) {
        // The database has to be created before the script can run in it, since the delegated
        // constructor only makes the objects.
        base->create();
        Run(script);
    }

    /// On disk; neither created nor opened.
    static TestDatabase At(std::string const& path) {
        TestDatabase database(kStorage_Disk);
        // The location is set through `base`, before the caller creates or opens the database.
        database->setLocation(LocationOf(path));
        return database;
    }

    I_Database* operator->() const { return base.get(); }

    unsigned Run(String const& command, smart_ptr<ArrayOfValues> bindings = nullptr) const {
        return sql->sqlExecute(command, bindings);
    }

    smart_ptr<ksql::I_Cursor> Select(String const& query, smart_ptr<ArrayOfValues> bindings = nullptr) const {
        return sql->sqlSelect(query, ksql::kClientSide, ksql::kReadOnly, ksql::kRandom, bindings);
    }

    /// The query's records as "1,a;2,b".
    std::string Rows(String const& query, smart_ptr<ArrayOfValues> bindings = nullptr) const {
        // The cursor is a temporary that lives until the end of this expression, by which time
        // RecordsOf has copied the records into its string.
        return RecordsOf(*Select(query, bindings));
    }

    // `sql` must stay declared before `base`: members are initialized in this order, and `base` is
    // obtained from `sql`.
    smart_ptr<ksql::I_SqlDatabase> sql;
    smart_ptr<I_Database> base;

private:
    explicit TestDatabase(EStorageType storage)
        : sql(ksql::CreateLocalSQLDatabase(storage, false)), base(sql->get_BaseDatabase()) {}
};

}  // namespace qmx::test
