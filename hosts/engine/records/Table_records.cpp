#include "hosts/engine/records/Selections.h"
#include "hosts/engine/records/Table.h"
#include "hosts/engine/sqlite/ReadLock.h"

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

bool Table::IsFull() const {
    constexpr unsigned kMostColumns = 2000;
    return mFields.Count() >= kMostColumns;
}

std::string const& Table::FetchCommand(Seek seek) {
    std::string& command = mKnownCommands.fetch.at(static_cast<std::size_t>(seek));
    if (!command.empty()) return command;
    std::string const rowid = mShape.Rowid();
    std::vector<std::string> columns;
    if (!IsFull() || seek != Seek::kAt) columns.push_back(rowid);
    if (!IsFull() || seek == Seek::kAt) {
        // Unqualified, the name of a column that another connection has dropped would be taken for a text.
        for (engine::Field const& field : mFields.All()) columns.push_back("t." + Quoted(field.Name()));
    }
    return command = "SELECT " + Joined(columns, ", ", std::identity()) + " FROM " + mShape.Sql() + " AS t" +
                     SeekClause(seek, rowid);
}

std::optional<std::int64_t> Table::Fetch(Seek seek, std::int64_t from) {
    // Until the record is read, no other connection can change the columns.
    Access const begun = mDatabase.Use();
    std::optional<ReadLock> readLock;
    if (!get_IsTemporary()) readLock.emplace(*begun);
    Lock const lock = LockedAndCurrent();
    Access const connection = Use();
    Command command(*connection, FetchCommand(seek));
    Cell const start[] = {from};
    command.Bind(std::span(start, command.ParameterCount()));
    if (!command.Step()) return std::nullopt;
    if (IsFull() && seek != Seek::kAt) return Fetch(Seek::kAt, IntegerOf(command.CellAt(0)));
    int column = IsFull() ? 0 : 1;
    for (engine::Field const& field : mFields.All()) field.Datum().Prepare(command.ViewAt(column++));
    return seek == Seek::kAt ? from : IntegerOf(command.CellAt(0));
}

bool Table::put_OID(long long oid) {
    Lock const lock = mDatabase.Locked();
    if (Records::put_OID(oid)) return true;
    StandNowhere(Place());
    return false;
}

unsigned Table::get_RecordCount() const {
    Access const connection = Use();
    return static_cast<unsigned>(connection->Integer("SELECT count(*) FROM " + mShape.Sql()));
}

bool Table::HasRowid(std::int64_t rowid) const {
    Access const connection = Use();
    return connection->Integer("SELECT 1 FROM " + mShape.Sql() + WhereRowid(), {rowid}) != 0;
}

bool Table::IsRecordExists(unsigned recId) { return HasRowid(recId); }

std::int64_t Table::RowidFor(unsigned recId) const {
    std::optional<std::int64_t> const rowid = recId != 0 ? recId : CurrentRowid();
    if (!rowid) Fail(Name() + " has no current record");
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
    Lock const lock = LockedAndCurrent();
    Access const connection = Use();
    for (engine::Field const& field : mFields.All()) field.Datum().Prepare(ViewOf(field.Default()));
    ShowPrepared(true);
}

void Table::FailAsMissing(std::int64_t rowid) const { Fail(Name() + " has no record " + std::to_string(rowid)); }

void Table::FailByRule() const { Fail("a rule of " + Name() + " has prevented the change"); }

void Table::ChangeRecord(Connection& connection, std::string const& sql, Row const& values) {
    if (connection.Execute(sql, values) != 0) return;
    std::int64_t const rowid = IntegerOf(values.back());
    if (!HasRowid(rowid)) FailAsMissing(rowid);
    FailByRule();
}

template <class Change>
void Table::ChangeAndRead(Change const& change) {
    Access const connection = Use();
    std::optional<std::int64_t> rowid;
    std::optional<std::int64_t> found;
    auto const work = [&] {
        rowid = change();
        found = rowid ? Fetch(Seek::kAt, *rowid) : std::nullopt;
    };
    connection->Atomically(std::ref(work));
    if (Arrive(found)) return;
    if (rowid) return StandNowhere(rowid);
    for (engine::Field const& field : mFields.All()) field.Datum().SetChanged(false);
}

Table::Insertion Table::InsertionOfBuffer() const {
    // The rowid comes first, so that a table without fields has something to insert.
    std::string names = mShape.Rowid();
    std::string places = "?";
    Row values{Null()};
    for (engine::Field const& field : mFields.All()) {
        if (field.get_IsMethod() || !field.Datum().IsGiven()) continue;
        if (!field.get_Identity()) {
            names += ", " + Quoted(field.Name());
            places += ", ?";
            values.push_back(CellOf(&field.Datum()));
        } else if (field.get_IsDirty()) {
            // An identity that was merely read with the last record is left to SQLite.
            values.front() = CellOf(&field.Datum());
        }
    }

    return {"INSERT INTO " + mShape.Sql() + " (" + names + ") VALUES (" + places + ")", std::move(values)};
}

unsigned Table::AddRecord() {
    Access const connection = Use();
    std::int64_t rowid = 0;
    ChangeAndRead([&] {
        // From here on no other connection can change the columns.
        connection->TakeTurn(mShape.schema);
        mDatabase.LatestSchema();
        auto const [command, values] = InsertionOfBuffer();
        if (connection->Execute(command, values) == 0) FailByRule();
        return rowid = connection->LastInsertedRowid();
    });
    return RecIDOf(rowid);
}

Table::Changes Table::DirtyFields() const {
    Changes changes;
    changes.fields.reserve(mFields.Count());
    changes.values.reserve(mFields.Count() + std::size_t{1});
    for (engine::Field const& field : mFields.All()) {
        if (!field.get_IsDirty()) continue;
        changes.fields.push_back(&field);
        changes.values.push_back(CellOf(&field.Datum()));
        if (field.get_Identity()) changes.identity = changes.values.back();
    }
    return changes;
}

std::string Table::UpdateCommand(Changes const& changes) const {
    auto const assignment = [](engine::Field const* field) { return Quoted(field->Name()) + " = ?"; };
    return "UPDATE " + mShape.Sql() + " SET " + Joined(changes.fields, ", ", assignment);
}

std::string const& Table::UpdateOneCommand(Changes const& changes) {
    KnownCommands& known = mKnownCommands;
    if (known.updatedFields != changes.fields) {
        known.updatedFields.clear();
        known.updateOne = UpdateCommand(changes) + WhereRowid();
        known.updatedFields = changes.fields;
    }
    return known.updateOne;
}

void Table::UpdateRecord(unsigned recId) {
    Access const connection = Use();
    std::int64_t const rowid = RowidFor(recId);
    Changes changes = DirtyFields();
    ChangeAndRead([&] {
        if (changes.values.empty()) {
            if (!HasRowid(rowid)) FailAsMissing(rowid);
            return CurrentRowid();
        }
        changes.values.emplace_back(rowid);
        ChangeRecord(*connection, UpdateOneCommand(changes), changes.values);
        return rowid == CurrentRowid() ? RowidAfter(changes) : CurrentRowid();
    });
}

void Table::UpdateAllRecords(smart_ptr<I_RowSet> selection) {
    Access const connection = Use();
    Changes const changes = DirtyFields();
    ChangeAndRead([&] {
        if (!changes.values.empty()) ApplyTo(selection.get(), UpdateCommand(changes), changes.values);
        return RowidAfter(changes);
    });
}

std::optional<std::int64_t> Table::RowidAfter(Changes const& changes) const {
    std::optional<std::int64_t> const rowid = CurrentRowid();
    if (!rowid || !changes.identity || HasRowid(*rowid)) return rowid;
    // SQLite converts the value as it did when it stored it.
    Row const moved =
        Use()->FirstRow("SELECT " + mShape.Rowid() + " FROM " + mShape.Sql() + WhereRowid(), {*changes.identity});
    return moved.empty() ? rowid : IntegerOf(moved.front());
}

void Table::DeleteRecord(unsigned recId) {
    std::int64_t const rowid = RowidFor(recId);
    Delete([&] { ChangeRecord(*Use(), "DELETE FROM " + mShape.Sql() + WhereRowid(), {rowid}); });
}

void Table::DeleteAllRecords(smart_ptr<I_RowSet> selection) {
    Delete([&] { ApplyTo(selection.get(), "DELETE FROM " + mShape.Sql(), {}); });
}

void Table::Delete(std::function<void()> const& remove) {
    Access const connection = Use();
    std::optional<std::int64_t> const rowid = CurrentRowid();
    bool isGone = false;
    connection->Atomically([&] {
        remove();
        isGone = rowid && !HasRowid(*rowid);
    });
    if (isGone) StandAt(rowid);
}

void Table::FollowRollback(bool hadChanges) noexcept {
    std::optional<std::int64_t> const rowid = CurrentRowid();
    if (!rowid && HoldsNewRecord()) return;
    try {
        if (HoldsNewRecord()) {
            if (!HasRowid(*rowid)) StandAt(rowid);
        } else if (rowid) {
            put_OID(*rowid);
        } else {
            // The fields, among them those that are back, may show a deleted record as the transaction had changed it.
            mDatabase.Schema();
            StandNowhere(Place());
        }
    } catch (...) {
        if (hadChanges || !rowid) return HoldsNewRecord() ? StandAt(rowid) : StandNowhere(Place());
        if (HoldsNewRecord()) return;
        // What was read is still true, and only edits are to be forgotten.
        for (engine::Field const& field : mFields.All()) field.Datum().Revert();
    }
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

}  // namespace kestrimor::engine
