#include "hosts/engine/records/Selections.h"
#include "hosts/engine/records/Table.h"
#include "hosts/engine/sqlite/Command.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

std::string SeekClause(Seek seek, std::string const& rowid) {
    switch (seek) {
        case Seek::kFirst: return " ORDER BY 1 LIMIT 1";
        case Seek::kLast: return " ORDER BY 1 DESC LIMIT 1";
        case Seek::kAfter: return " WHERE " + rowid + " > ? ORDER BY 1 LIMIT 1";
        case Seek::kBefore: return " WHERE " + rowid + " < ? ORDER BY 1 DESC LIMIT 1";
        case Seek::kAt: break;
    }
    return " WHERE " + rowid + " = ?";
}

}  // namespace

std::optional<std::int64_t> Table::Fetch(Seek seek, std::int64_t from) {
    // A transaction that begins to read will see the newest schema, and needs the fields of that one.
    if (Access const begun = mDatabase.Use(); begun->HasYetToRead()) begun->Integer("PRAGMA schema_version");
    Lock const lock = LockedAndCurrent();
    Access const connection = Use();
    std::string const rowid = mShape.Rowid();
    std::string sql = "SELECT " + rowid;
    // Unqualified, the name of a column that another connection has dropped would be taken for a text.
    for (engine::Field const& field : mFields.All()) sql += ", t." + Quoted(field.Name());
    sql += " FROM " + mShape.Sql() + " AS t" + SeekClause(seek, rowid);

    Command command(*connection, sql);
    Cell const start[] = {from};
    command.Bind(std::span(start, command.ParameterCount()));
    if (!command.Step()) return std::nullopt;
    int column = 0;
    for (engine::Field& field : mFields.All()) field.Load(command.ViewAt(++column));
    return IntegerOf(command.CellAt(0));
}

bool Table::put_OID(long long oid) {
    Lock const lock = mDatabase.Locked();
    if (Records::put_OID(oid)) return true;
    StandAt(Place());
    return false;
}

unsigned Table::get_RecordCount() const {
    Access const connection = Use();
    return static_cast<unsigned>(connection->Integer("SELECT count(*) FROM " + mShape.Sql()));
}

bool Table::HasRowid(std::int64_t rowid) {
    Access const connection = Use();
    return connection->Integer("SELECT 1 FROM " + mShape.Sql() + WhereRowid(), {rowid}) != 0;
}

bool Table::IsRecordExists(unsigned recId) { return HasRowid(recId); }

std::int64_t Table::ExistingRowid(unsigned recId) {
    std::optional<std::int64_t> const rowid = recId != 0 ? recId : CurrentRowid();
    if (!rowid) Fail(Name() + " has no current record");
    if (!HasRowid(*rowid)) Fail(Name() + " has no record " + std::to_string(*rowid));
    return *rowid;
}

smart_ptr<I_RowSet> Table::Selection(std::vector<Row> const& rowids) const {
    Access const connection = Use();
    return SelectionOf(rowids, connection->Integer("SELECT max(" + mShape.Rowid() + ") FROM " + mShape.Sql()));
}

smart_ptr<I_RowSet> Table::SelectAllRecords() const {
    Access const connection = Use();
    return Selection(connection->Rows("SELECT " + mShape.Rowid() + " FROM " + mShape.Sql()));
}

void Table::SetBlank(EValueAccess) {
    Access const connection = Use();
    for (engine::Field& field : mFields.All()) field.Load(ViewOf(field.Default()));
}

unsigned Table::AddRecord() {
    Access const connection = Use();
    // The rowid comes first, so that a table without fields has something to insert.
    std::string names = mShape.Rowid();
    std::string places = "?";
    Row values{Null()};
    for (engine::Field const& field : mFields.All()) {
        if (field.get_IsMethod()) continue;
        Cell cell = field.Buffered();
        if (!field.get_Identity()) {
            names += ", " + Quoted(field.Name());
            places += ", ?";
            values.push_back(std::move(cell));
        } else if (field.get_IsDirty()) {
            // An identity that was merely read with the last record is left to SQLite.
            values.front() = std::move(cell);
        }
    }

    if (connection->Execute("INSERT INTO " + mShape.Sql() + " (" + names + ") VALUES (" + places + ")", values) == 0)
        Fail("a rule of " + Name() + " has dropped the record");
    std::int64_t const rowid = connection->LastInsertedRowid();
    put_OID(rowid);
    return RecIDOf(rowid);
}

Table::Changes Table::DirtyFields() const {
    Changes changes;
    for (engine::Field const& field : mFields.All()) {
        if (!field.get_IsDirty()) continue;
        changes.assignments += (changes.values.empty() ? " SET " : ", ") + Quoted(field.Name()) + " = ?";
        changes.values.push_back(field.Buffered());
    }
    return changes;
}

void Table::UpdateRecord(unsigned recId) {
    Access const connection = Use();
    std::int64_t const rowid = ExistingRowid(recId);
    auto [assignments, values] = DirtyFields();
    if (values.empty()) return;

    values.emplace_back(rowid);
    // Changing the identity field moves the record.
    std::vector<Row> const moved = connection->Rows(
        "UPDATE " + mShape.Sql() + assignments + WhereRowid() + " RETURNING " + mShape.Rowid(), values);
    if (!moved.empty() && rowid == CurrentRowid()) put_OID(IntegerOf(moved[0][0]));
    Reread();
}

void Table::DeleteRecord(unsigned recId) {
    Access const connection = Use();
    connection->Execute("DELETE FROM " + mShape.Sql() + WhereRowid(), {ExistingRowid(recId)});
    LeaveIfDeleted();
}

void Table::UpdateAllRecords(smart_ptr<I_RowSet> selection) {
    Access const connection = Use();
    auto [assignments, values] = DirtyFields();
    if (values.empty()) return;
    ApplyTo(selection.get(), "UPDATE " + mShape.Sql() + assignments, std::move(values));
    Reread();
}

void Table::DeleteAllRecords(smart_ptr<I_RowSet> selection) {
    Access const connection = Use();
    ApplyTo(selection.get(), "DELETE FROM " + mShape.Sql(), {});
    LeaveIfDeleted();
}

void Table::Truncate() { DeleteAllRecords(nullptr); }

void Table::ApplyTo(I_RowSet const* selection, std::string const& sql, Row values) {
    Access const connection = Use();
    if (!selection) {
        connection->Execute(sql, values);
        return;
    }
    // One command for all, so that links between the selected records are checked only at its end.
    values.emplace_back(RowidList(*selection));
    connection->Execute(sql + " WHERE " + mShape.Rowid() + " IN " + kRowidsOfList, values);
}

void Table::Reread() {
    for (engine::Field& field : mFields.All()) field.put_IsDirty(false);
    if (auto const rowid = CurrentRowid()) put_OID(*rowid);
}

void Table::LeaveIfDeleted() {
    if (auto const rowid = CurrentRowid(); rowid && !HasRowid(*rowid)) StandAt(rowid);
}

}  // namespace kestrimor::engine
