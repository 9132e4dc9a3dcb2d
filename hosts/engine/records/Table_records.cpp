#include <algorithm>

#include "hosts/engine/records/Selections.h"
#include "hosts/engine/records/Table.h"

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

std::optional<Found> Table::Fetch(Seek seek, std::int64_t from) {
    Reading const connection(*this);
    Command command(*connection, FetchCommand(seek));
    Cell const start[] = {from};
    command.Bind(std::span(start, command.ParameterCount()));
    if (!command.Step()) return std::nullopt;
    if (IsFull() && seek != Seek::kAt) return Fetch(Seek::kAt, IntegerOf(command.CellAt(0)));
    int column = IsFull() ? 0 : 1;
    for (engine::Field const& field : mFields.All()) field.Datum().Prepare(command.ViewAt(column++));
    return Found{seek == Seek::kAt ? from : IntegerOf(command.CellAt(0)), VersionByOthers(*connection)};
}

bool Table::IsAsFetched() const {
    return std::ranges::all_of(mFields.All(), [](engine::Field const& field) { return field.Datum().IsAsPrepared(); });
}

std::optional<std::int64_t> Table::RowidAsRead(Connection& connection) {
    std::optional<std::int64_t> const rowid = CurrentRowid();
    if (!rowid || !mVersion) return std::nullopt;
    // A column that holds the rowids tells the records apart.
    if (mVersion == VersionByOthers(connection) || mShape.HasIdentity()) return rowid;
    return Fetch(Seek::kAt, *rowid) && IsAsFetched() ? rowid : std::nullopt;
}

void Table::FollowRollback(std::uint64_t since) noexcept {
    bool const hasEdits = mHolding == Holding::kRecord && IsEdited();
    if (StandsSince() < since && !hasEdits) return;
    mHolding = Holding::kOutdated;
    mVersion.reset();
    // `recID` goes on telling which record it was, but not a number that another one may get now.
    bool const isNumberUndone = mNumbered.first == Place() && mNumbered.second >= since;
    if (isNumberUndone) StandAt(Place());
}

unsigned Table::get_RecordCount() const {
    Access const connection = Use();
    return static_cast<unsigned>(connection->Integer("SELECT count(*) FROM " + mShape.Sql()));
}

bool Table::HasRowid(std::int64_t rowid) const {
    Access const connection = Use();
    return connection->Integer("SELECT 1 FROM " + mShape.Sql() + WhereRowid(), {rowid}) != 0;
}

bool Table::IsRecordExists(unsigned recId) {
    Reading const connection(*this);
    return HasRowid(recId);
}

std::int64_t Table::RowidFor(unsigned recId, std::optional<std::int64_t> asRead) const {
    std::optional<std::int64_t> const current = CurrentRowid();
    // After `SetBlank` or a rollback, the number names a record that was not read.
    if (recId != 0 && (recId != current || mHolding != Holding::kRecord)) return recId;
    if (mHolding == Holding::kOutdated || (current && !mVersion))
        Fail("after a rollback, find the record of " + Name() + " again" +
             (current ? ", as by recID = " + std::to_string(*current) : ""));
    if (!current) Fail(Name() + " has no current record");
    if (!asRead)
        Fail("record " + std::to_string(*current) + " of " + Name() +
             " is not as it was read any more: read it again, or give the table an INTEGER PRIMARY KEY");
    return *current;
}

smart_ptr<I_RowSet> Table::Selection(std::vector<Row> const& rowids) const {
    Access const connection = Use();
    return SelectionOf(rowids, connection->Integer("SELECT max(" + mShape.Rowid() + ") FROM " + mShape.Sql()));
}

smart_ptr<I_RowSet> Table::SelectAllRecords() const {
    Reading const connection(*this);
    return Selection(connection->Rows("SELECT " + mShape.Rowid() + " FROM " + mShape.Sql()));
}

void Table::SetBlank(EValueAccess) {
    Lock const lock = LockedAndCurrent();
    Access const connection = Use();
    for (engine::Field const& field : mFields.All()) field.Datum().Prepare(ViewOf(field.Default()));
    StandAt(Place(), CurrentRowid().has_value());
    ShowPrepared(Holding::kNewRecord);
}

void Table::CheckHasRowid(std::int64_t rowid) const {
    if (!HasRowid(rowid)) Fail(Name() + " has no record " + std::to_string(rowid));
}

void Table::FailByRule() const { Fail("a rule of " + Name() + " has prevented the change"); }

void Table::ChangeRecord(Connection& connection, std::string const& sql, Row const& values) {
    if (connection.Execute(sql, values) != 0) return;
    CheckHasRowid(IntegerOf(values.back()));
    FailByRule();
}

template <class Change>
void Table::ChangeAndRead(Change const& change, bool isAddition) {
    Lock const lock = mDatabase.Locked();
    std::optional<std::int64_t> rowid;
    std::optional<Found> found;
    auto const work = [&](Connection& connection) {
        rowid = change(connection);
        found = rowid ? Fetch(Seek::kAt, *rowid) : std::nullopt;
    };
    Modify(std::ref(work));
    if (isAddition || rowid != CurrentRowid()) mNumbered = {rowid, mDatabase.Moment()};
    if (Arrive(found)) return;
    // What was stored is no new record any more.
    mHolding = Holding::kRecord;
    LeaveRecord();
}

void Table::LeaveRecord() noexcept {
    StandAt(Place());
    if (mHolding == Holding::kNewRecord) return;
    for (engine::Field const& field : mFields.Ever()) field.Datum().SetChanged(false);
}

std::int64_t Table::InsertBuffer(Connection& connection) const {
    // The rowid comes first, so that a table without fields has something to insert.
    std::string names = mShape.Rowid();
    std::string places = "?";
    Row values{Null()};
    // At an end there is no record that a program would copy.
    bool const needsAll = mHolding == Holding::kRecord && (get_Eof() || get_Bof());
    for (engine::Field const& field : mFields.All()) {
        if (field.get_IsMethod() || !field.Datum().IsGiven()) continue;
        if (!field.get_Identity()) {
            if (needsAll && !field.get_IsDirty() && !field.IsNull())
                Fail(field.Name() + " still shows another record of " + Name() +
                     ": set it, or call setBlank before you fill a new one");
            names += ", " + Quoted(field.Name());
            places += ", ?";
            values.push_back(CellOf(&field.Datum()));
        } else if (field.get_IsDirty()) {
            // An identity that was merely read with the last record is left to SQLite.
            values.front() = CellOf(&field.Datum());
        }
    }
    if (connection.Execute("INSERT INTO " + mShape.Sql() + " (" + names + ") VALUES (" + places + ")", values) == 0)
        FailByRule();
    return connection.LastInsertedRowid();
}

unsigned Table::AddRecord() {
    std::int64_t rowid = 0;
    auto const add = [&](Connection& connection) {
        CheckCanStore(mHolding != Holding::kNewRecord);
        rowid = InsertBuffer(connection);
        if (!HasRecID(rowid) && HasRowid(kNoRecID))
            Fail(Name() + " has a record " + std::to_string(kNoRecID) + ", which stands for numbers above that");
        return rowid;
    };
    ChangeAndRead(add, true);
    return HasRecID(rowid) ? RecIDOf(rowid) : kNoRecID;
}

void Table::CheckCanStore(bool needsEdit) const {
    if (mHolding == Holding::kOutdated)
        Fail("after a rollback, find the record of " + Name() + " again, or call setBlank and fill a new one");
    for (engine::Field const& field : mFields.Former()) {
        if (field.get_IsDirty())
            Fail(Name() + " has no column " + field.Name() + " any more: read the record again, or call setBlank");
    }
    if (needsEdit && mHasLeftEdits)
        Fail("edits of the record on which " + Name() +
             " stands are not stored yet: call updateRecord for it, or drop them by setBlank");
    if (needsEdit && !IsEdited())
        Fail("no field of " + Name() +
             " was set since its record was read: set one, or call setBlank and fill a new record");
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
    ChangeAndRead([&](Connection& connection) {
        std::optional<std::int64_t> const current = RowidAsRead(connection);
        std::int64_t const rowid = RowidFor(recId, current);
        bool const isCurrent = rowid == CurrentRowid();
        CheckCanStore(!isCurrent || mHolding == Holding::kNewRecord);
        Changes changes = DirtyFields();
        if (changes.values.empty()) {
            CheckHasRowid(rowid);
            return std::optional(rowid);
        }
        changes.values.emplace_back(rowid);
        ChangeRecord(connection, UpdateOneCommand(changes), changes.values);
        return isCurrent ? RowidAfter(changes) : current;
    });
}

void Table::UpdateAllRecords(smart_ptr<I_RowSet> selection) {
    ChangeAndRead([&](Connection& connection) {
        std::optional<std::int64_t> const current = RowidAsRead(connection);
        CheckCanStore(true);
        Changes const changes = DirtyFields();
        ApplyTo(connection, selection.get(), UpdateCommand(changes), changes.values);
        return current && IsSelected(selection.get()) ? RowidAfter(changes) : current;
    });
}

bool Table::IsSelected(I_RowSet const* selection) const {
    std::optional<std::int64_t> const rowid = CurrentRowid();
    return rowid && (!selection || (HasRecID(*rowid) && selection->Include(RecIDOf(*rowid))));
}

std::optional<std::int64_t> Table::RowidAfter(Changes const& changes) const {
    std::optional<std::int64_t> const rowid = CurrentRowid();
    if (!changes.identity) return rowid;
    // SQLite converts the value as it did when it stored it.
    Row const moved =
        Use()->FirstRow("SELECT " + mShape.Rowid() + " FROM " + mShape.Sql() + WhereRowid(), {*changes.identity});
    return moved.empty() ? rowid : IntegerOf(moved.front());
}

void Table::DeleteRecord(unsigned recId) {
    Delete([&](Connection& connection) {
        std::int64_t const rowid = RowidFor(recId, RowidAsRead(connection));
        ChangeRecord(connection, "DELETE FROM " + mShape.Sql() + WhereRowid(), {rowid});
        return rowid == CurrentRowid();
    });
}

void Table::DeleteAllRecords(smart_ptr<I_RowSet> selection) {
    Delete([&](Connection& connection) {
        ApplyTo(connection, selection.get(), "DELETE FROM " + mShape.Sql(), {});
        // A rule may have kept it.
        return IsSelected(selection.get()) && !(Fetch(Seek::kAt, *CurrentRowid()) && IsAsFetched());
    });
}

void Table::Delete(std::function<bool(Connection&)> const& remove) {
    Lock const lock = mDatabase.Locked();
    std::optional<std::int64_t> const current = CurrentRowid();
    bool isGone = false;
    Modify([&](Connection& connection) { isGone = remove(connection) || (current && !HasRowid(*current)); });
    if (isGone) LeaveRecord();
}

void Table::Truncate() { DeleteAllRecords(nullptr); }

void Table::ApplyTo(Connection& connection, I_RowSet const* selection, std::string const& sql, Row values) {
    if (!selection) {
        connection.Execute(sql, values);
        return;
    }
    // One command for all, so that links between the selected records are checked only at its end.
    values.emplace_back(RowidList(*selection));
    connection.Execute(sql + " WHERE " + mShape.Rowid() + " IN " + kRowidsOfList, values);
}

}  // namespace kestrimor::engine
