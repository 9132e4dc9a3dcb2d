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
    // A column that holds the rowids tells the records apart.
    if (!rowid || Version() == VersionByOthers(connection) || mShape.HasIdentity()) return rowid;
    return Fetch(Seek::kAt, *rowid) && IsAsFetched() ? rowid : std::nullopt;
}

void Table::FollowRollback(bool hadChanges, std::uint64_t transaction, bool canRead) noexcept {
    if (IsEdited()) mPastEdits.lostBy = kByRollback;
    if (!hadChanges) return TakeBackEdits(kByRollback);
    bool const hadOwnChanges = mPastEdits.storedIn == transaction;
    // The number that the table has given it is gone with the whole transaction, and may be that of another one.
    bool const isRemoved = mPastEdits.numberedIn == transaction && mDatabase.Transaction() != transaction;
    std::optional<std::int64_t> const current = CurrentRowid();
    std::optional<Found> found;
    bool isSame = false;
    bool isUnchanged = false;
    try {
        // A record that the table has deleted may be back.
        bool const mayBeBack = hadOwnChanges && !IsEdited();
        std::optional<std::int64_t> const rowid = current || mayBeBack ? Place() : std::nullopt;
        if (rowid && canRead) found = Fetch(Seek::kAt, *rowid);
        isUnchanged = found && IsAsFetched();
        bool const isNumberEnough =
            found && current && !isRemoved && (mShape.HasIdentity() || found->version == Version());
        isSame = isUnchanged || isNumberEnough;
    } catch (...) {
        found.reset();
        isSame = false;
    }
    if (hadOwnChanges) mPastEdits.lostBy = kByRollback;
    mPastEdits.wereAdded &= hadOwnChanges;
    // Where the table's own change of the record is gone, so is what was set after it: all is to be set again.
    bool const isUndone = hadOwnChanges && !isUnchanged;
    if (current && HoldsNewRecord() && !(isSame && isUndone)) return StandAt(current, isSame);
    if (!isSame) {
        if (current && mPastEdits.wereAdded) {
            for (engine::Field const& field : mFields.All()) field.Datum().ShowAdded();
        }
        return LeaveRecord(Place(), kByRollback);
    }
    // A rollback to a savepoint may have left all as it is.
    if (current && isUnchanged && !IsEdited()) return StandOn(*found);
    ShowCurrent(found, isUndone ? Showing::kRead : Showing::kRolledBack);
    if (isUndone) mPastEdits.missing = Missing::kInBoth;
    mPastEdits.haveFailed = mPastEdits.wereAdded = false;
}

void Table::LeaveRecord(std::optional<std::int64_t> place, char const* reason) noexcept {
    StandAt(place);
    if (HoldsNewRecord()) return;
    if (IsEdited()) mPastEdits.lostBy = reason;
    for (engine::Field const& field : mFields.All()) {
        mPastEdits.hadNumber |= field.get_Identity() && field.get_IsDirty();
        field.Datum().SetChanged(false);
    }
    HoldNewRecord();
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
    // After `SetBlank` the number names a record that was not read.
    if (recId != 0 && (recId != current || HoldsNewRecord())) return recId;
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
    ShowPrepared(true);
    // After a rollback, an update of the old record that is tried again must not get the fields of the new one.
    mPastEdits = {.numberedIn = std::max(mPastEdits.numberedIn, mPastEdits.storedIn)};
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
void Table::ChangeAndRead(Change const& change, Showing how) {
    Lock const lock = mDatabase.Locked();
    std::optional<std::int64_t> rowid;
    std::optional<Found> found;
    auto const work = [&](Connection& connection) {
        rowid = change(connection);
        found = rowid ? Fetch(Seek::kAt, *rowid) : std::nullopt;
    };
    bool const hasEdits = how == Showing::kAdded || IsEdited();
    Modify(std::ref(work));
    if (hasEdits) {
        mPastEdits = {
            .storedIn = mPastEdits.storedIn, .numberedIn = mPastEdits.numberedIn, .hadNumber = mPastEdits.hadNumber};
    }
    mPastEdits.wereAdded = how == Showing::kAdded;
    if (ShowCurrent(found, how)) return;
    for (engine::Field const& field : mFields.All()) field.Datum().SetChanged(false);
    if (rowid) LeaveRecord(rowid, nullptr);
}

std::int64_t Table::InsertBuffer(Connection& connection) {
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
        } else if (field.get_IsDirty() || mPastEdits.hadNumber) {
            // An identity that was merely read with the last record is left to SQLite.
            values.front() = CellOf(&field.Datum());
        }
    }
    mPastEdits.hadNumber = !std::holds_alternative<Null>(values.front());
    if (connection.Execute("INSERT INTO " + mShape.Sql() + " (" + names + ") VALUES (" + places + ")", values) == 0)
        FailByRule();
    return connection.LastInsertedRowid();
}

unsigned Table::AddRecord() {
    Lock const lock = mDatabase.Locked();
    std::int64_t rowid = 0;
    auto const add = [&](Connection& connection) {
        std::optional<std::int64_t> const current = CurrentRowid();
        CheckHasAllEdits(mPastEdits.missing == Missing::kInReplacement && !(current && HasRowid(*current)));
        rowid = InsertBuffer(connection);
        if (!HasRecID(rowid) && HasRowid(kNoRecID))
            Fail(Name() + " has a record " + std::to_string(kNoRecID) + ", which stands for numbers above that");
        mPastEdits.storedIn = mPastEdits.numberedIn = mDatabase.Transaction();
        return rowid;
    };
    // Nobody means a copy of the record at which a search has ended without success.
    bool const hasFoundNothing = !HoldsNewRecord() && (get_Eof() || get_Bof());
    bool const areMissing = mPastEdits.missing == Missing::kInBoth || mPastEdits.missing == Missing::kInNewRecord;
    CheckHasAllEdits(areMissing || (hasFoundNothing && mPastEdits.lostBy));
    // A copy gets a number of its own, also when it is tried again.
    mPastEdits.hadNumber &= HoldsNewRecord();
    // If the addition fails, no rollback may take the new record for edits of the current one.
    HoldNewRecord();
    mPastEdits.haveFailed = IsEdited();
    ChangeAndRead(add, Showing::kAdded);
    return HasRecID(rowid) ? RecIDOf(rowid) : kNoRecID;
}

void Table::CheckHasEdits(bool areMissing) const {
    for (engine::Field const& field : mFields.Former()) {
        if (field.get_IsDirty()) Fail(Name() + " has no column " + field.Name() + " any more");
    }
    if (!areMissing || IsEdited()) return;
    if (!mPastEdits.lostBy) Fail("no field of " + Name() + " was set since the last update");
    Fail(std::string(mPastEdits.lostBy) + " has taken back the edits of " + Name() + ": set the fields again");
}

void Table::CheckHasAllEdits(bool areMissing) const {
    engine::Field const* const lost =
        mFields.FindIf([](engine::Field const& field) { return field.Datum().IsTakenBack(); });
    CheckHasEdits(areMissing || lost);
    if (lost)
        Fail("the edit of " + Name() + '.' + lost->Name() + " was taken back: set it again, or read the record again");
}

void Table::CheckEditsAreForOthers() const {
    std::optional<std::int64_t> const current = CurrentRowid();
    if (current && !HoldsNewRecord() && !HasRowid(*current))
        Fail("the edits are those of record " + std::to_string(*current) + " of " + Name() +
             ", which is gone: call setBlank first");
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
    bool isCurrent = false;
    auto const update = [&](Connection& connection) {
        std::optional<std::int64_t> const current = RowidAsRead(connection);
        std::int64_t const rowid = RowidFor(recId, current);
        isCurrent = rowid == CurrentRowid();
        bool const areMissing = mPastEdits.missing == Missing::kInUpdate || mPastEdits.missing == Missing::kInBoth;
        isCurrent ? CheckHasAllEdits(areMissing) : CheckHasEdits(true);
        Changes changes = DirtyFields();
        if (changes.values.empty()) {
            CheckHasRowid(rowid);
            return std::optional(rowid);
        }
        if (!isCurrent) CheckEditsAreForOthers();
        changes.values.emplace_back(rowid);
        ChangeRecord(connection, UpdateOneCommand(changes), changes.values);
        mPastEdits.storedIn = mDatabase.Transaction();
        if (!isCurrent) return current;
        mPastEdits.hadNumber |= changes.identity.has_value();
        std::optional<std::int64_t> const after = RowidAfter(changes);
        if (after != rowid) mPastEdits.numberedIn = mDatabase.Transaction();
        return after;
    };
    Lock const lock = mDatabase.Locked();
    mPastEdits.haveFailed = IsEdited();
    bool const heldNewRecord = HoldsNewRecord();
    ChangeAndRead(update, Showing::kRead);
    if (!isCurrent) MissEdits(heldNewRecord);
}

void Table::UpdateAllRecords(smart_ptr<I_RowSet> selection) {
    bool isCurrent = false;
    auto const update = [&](Connection& connection) {
        std::optional<std::int64_t> const current = RowidAsRead(connection);
        CheckHasEdits(true);
        if (mPastEdits.haveFailed)
            Fail("the edits are those of a record of " + Name() + " that could not be stored: call setBlank first");
        CheckEditsAreForOthers();
        Changes const changes = DirtyFields();
        ApplyTo(connection, selection.get(), UpdateCommand(changes), changes.values);
        mPastEdits.storedIn = mDatabase.Transaction();
        isCurrent = IsSelected(selection.get());
        return isCurrent ? RowidAfter(changes) : current;
    };
    Lock const lock = mDatabase.Locked();
    bool const heldNewRecord = HoldsNewRecord();
    ChangeAndRead(update, Showing::kRead);
    if (!isCurrent) MissEdits(heldNewRecord);
}

void Table::MissEdits(bool wereOfNewRecord) noexcept {
    // Where the fields show the current record again, nobody means to add a copy of that in place of the new one.
    mPastEdits.missing = wereOfNewRecord && !HoldsNewRecord() ? Missing::kInBoth : Missing::kInUpdate;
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
    std::uint64_t const transaction = mDatabase.Transaction();
    std::optional<std::int64_t> const current = CurrentRowid();
    bool isGone = false;
    Modify([&](Connection& connection) { isGone = remove(connection) || (current && !HasRowid(*current)); });
    if (!isGone) return;
    mPastEdits.hadNumber = false;
    LeaveRecord(current, "a deletion");
    mPastEdits.storedIn = transaction;
    mPastEdits.wereAdded = false;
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
