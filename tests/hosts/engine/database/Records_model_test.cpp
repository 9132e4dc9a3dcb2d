// Random steps over the record interface of one table, each repeated in SQL on a twin of the database. After each, all
// that the table shows must be what a plain model of its record buffer says. A datum is its SQL literal here.

#include <algorithm>
#include <iterator>
#include <optional>
#include <random>

#include "QMX/publ/Sets/ArraySet.h"
#include "QMX/publ/Sets/RowSet.h"
#include "QMX/publ/Values/Binaries/I_ValueBinary.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

std::string LiteralOf(I_Value const& value) {
    if (value.get_IsNull()) return "NULL";
    switch (value.get_Category()) {
        case VALUE_CATEGORY::Integer: return std::to_string(value.get_LLong());
        case VALUE_CATEGORY::String: return "'" + Utf8(value.get_String(-1)) + "'";
        case VALUE_CATEGORY::Binary: {
            std::string text = "X'";
            for (char const* byte = value.begin(); byte != value.end(); ++byte) {
                char digits[3];
                std::snprintf(digits, sizeof digits, "%02X", static_cast<unsigned char>(*byte));
                text += digits;
            }
            return text + "'";
        }
        default: {
            char text[32];
            std::snprintf(text, sizeof text, "%.15g", value.get_Double());
            return std::string(text) +
                   (std::string_view(text).find_first_of(".e") == std::string_view::npos ? ".0" : "");
        }
    }
}

/// A way to set a value, and the datum that it leaves.
struct Setter {
    char const* literal;
    void (*set)(I_Value& value);
};

constexpr Setter kSetters[] = {
    {"NULL", [](I_Value& value) { value.put_IsNull(true); }},
    {"1", [](I_Value& value) { value.put_Boolean(true); }},
    {"3", [](I_Value& value) { value.put_Long(3); }},
    {"8589934593", [](I_Value& value) { value.put_LLong(8589934593); }},
    {"5.99", [](I_Value& value) { value.put_Double(5.99); }},
    {"12345678.91", [](I_Value& value) { value.Assign(*ValueOf(kTypeDouble, "12345678.91")); }},
    {"'01234'", [](I_Value& value) { value.put_String("01234"); }},
    {"'é'", [](I_Value& value) { value.Assign(*ValueOf(kTypeText, "é")); }},
    {"'2024-02-03'", [](I_Value& value) { value.Assign(*ValueOf(kTypeDate, "2/3/2024")); }},
    {"X'00FF'",
     [](I_Value& value) {
         query<I_ValueBinary>(&value)->put_Data(reinterpret_cast<unsigned char const*>("\0\xFF"), 2);
     }},
};

struct Shape {
    char const* script;
    /// Whether SQL can change the columns.
    bool canAlter = true;
};

constexpr Shape kShapes[] = {
    {"CREATE TABLE t (price REAL DEFAULT 0, id INTEGER PRIMARY KEY, n INTEGER DEFAULT (3 + 4), s TEXT DEFAULT 0,"
     " b BLOB DEFAULT '', d DECIMAL DEFAULT '5', any DEFAULT 'x', twice AS (n * 2))"},
    {"CREATE TABLE t (id INTEGER PRIMARY KEY, a UNIQUE ON CONFLICT IGNORE, b REAL NOT NULL DEFAULT 1, c TEXT UNIQUE);"
     "CREATE TRIGGER kept BEFORE DELETE ON t WHEN OLD.b = 5.99 BEGIN SELECT RAISE(IGNORE); END;"
     "CREATE TRIGGER same BEFORE UPDATE ON t WHEN OLD.b = 3 BEGIN SELECT RAISE(IGNORE); END"},
    {"CREATE TABLE t (a REAL, b TEXT, c ANY) STRICT"},
    {"CREATE VIRTUAL TABLE t USING fts5(a, b)", false},
};

class Twins {
public:
    Twins(Shape const& shape, unsigned seed)
        : mDatabase(shape.script), mTwin(shape.script), mTable(mDatabase->table("t")), mRandom(seed) {
        mCanAlter = shape.canAlter;
        ReadColumns();
    }

    /// Takes a step and says what it was.
    std::string Step() {
        static constexpr std::string (Twins::* kSteps[])() = {
            &Twins::Move, &Twins::Move,   &Twins::Edit,   &Twins::Edit,   &Twins::Edit,       &Twins::Edit,
            &Twins::Edit, &Twins::Blank,  &Twins::Add,    &Twins::Add,    &Twins::Update,     &Twins::Update,
            &Twins::Sql,  &Twins::Delete, &Twins::Update, &Twins::Change, &Twins::Transaction};
        return (this->*kSteps[Random(std::size(kSteps))])();
    }

    void Compare() {
        EXPECT_EQ(mTable->get_OID(), mCurrent.value_or(0));
        EXPECT_EQ(mTable->get_Eof(), mEof);
        EXPECT_EQ(mTable->get_Bof(), mBof);
        for (Column const& column : mColumns) {
            EXPECT_EQ(LiteralOf(*column.field->get_Value()), column.shown) << column.name;
            EXPECT_EQ(column.kept.get(), column.field->get_Value().get()) << column.name;
            EXPECT_EQ(column.field->IsNull(), column.shown == "NULL") << column.name;
            EXPECT_EQ(column.field->get_IsDirty(), column.isDirty) << column.name;
            EXPECT_EQ(column.field->get_Type(), column.type) << column.name;
        }
        std::string const all = Literals("ORDER BY rowid");
        EXPECT_EQ(mDatabase.Rows(all.c_str()), mTwin.Rows(all.c_str()));
    }

private:
    struct Column {
        std::string name;
        smart_ptr<I_Field> field;
        I_Value_Ptr kept;
        unsigned type;
        std::string shown = "NULL";
        /// What a dirty field showed before.
        std::string read = "NULL";
        /// What the field showed before the record was added.
        std::string added = "NULL";
        bool isDirty = false;
        /// Whether a rollback has taken back an edit.
        bool isTakenBack = false;
        /// Whether the record buffer has a datum for the column.
        bool isGiven = true;
    };

    std::size_t Random(std::size_t count) { return mRandom() % count; }
    Column& AnyColumn() { return mColumns[Random(mColumns.size())]; }

    void ReadColumns() {
        std::ranges::move(mColumns, std::back_inserter(mFormerColumns));
        mColumns.clear();
        for (auto const& field : *mTable->get_Fields()) {
            // A rollback brings the field of a renamed column back.
            auto const old = std::ranges::find(mFormerColumns, field, &Column::field);
            if (old != mFormerColumns.end()) {
                mColumns.push_back(*old);
                mFormerColumns.erase(old);
            } else {
                mColumns.push_back({{}, field, field->get_Value(), field->get_Type()});
                mColumns.back().isGiven = mLastName == 0;
            }
            mColumns.back().name = Utf8(field->get_Name());
        }
    }

    // The twin

    std::string Literals(std::string const& condition) const {
        std::string query = "SELECT rowid";
        for (Column const& column : mColumns) query += ", quote(" + column.name + ")";
        return query + " FROM t " + condition;
    }

    std::optional<long long> Find(std::string const& condition) const {
        auto const found = mTwin.Select(("SELECT rowid FROM t " + condition).c_str());
        return found->get_RecordCount() ? std::optional(found->Field(1)->get_Value()->get_LLong()) : std::nullopt;
    }

    std::optional<long long> Find(long long rowid) const { return Find("WHERE rowid = " + std::to_string(rowid)); }

    /// The number of records that a command changes in the twin; nothing when it fails there.
    std::optional<unsigned> Run(std::string const& command) const {
        try {
            return mTwin.Run(command.c_str());
        } catch (xException const&) {
            return std::nullopt;
        }
    }

    // The record buffer

    /// The buffer gets another record, so a column that a rollback brings back must not show its old datum.
    void ForgetFormerColumns() {
        for (Column& column : mFormerColumns) {
            column.shown = column.added = "NULL";
            column.isDirty = column.isGiven = false;
        }
    }

    std::vector<std::string> Read(long long rowid) const {
        auto const record = mTwin.Select(Literals("WHERE rowid = " + std::to_string(rowid)).c_str());
        std::vector<std::string> literals;
        for (unsigned short position = 2; position <= record->get_FieldCount() && record->get_RecordCount(); ++position)
            literals.push_back(Utf8(record->Field(position)->get_Value()->get_String(-1)));
        return literals;
    }

    /// The fields show a record of the table, or NULL where there is none.
    void Show(std::optional<long long> rowid, bool isRolledBack = false) {
        ForgetFormerColumns();
        mCurrent = rowid;
        if (rowid) mPlace = rowid, mEof = mBof = false;
        mHoldsNewRecord = !rowid;
        std::vector<std::string> const literals = Read(rowid.value_or(0));
        for (std::size_t position = 0; Column & column : mColumns) {
            column.shown = rowid ? literals.at(position++) : "NULL";
            column.isTakenBack = isRolledBack && (column.isDirty || column.isTakenBack);
            column.isDirty = false;
            column.isGiven = true;
        }
    }

    bool IsFormerColumnEdited() const { return std::ranges::any_of(mFormerColumns, &Column::isDirty); }
    bool IsEdited() const { return IsFormerColumnEdited() || std::ranges::any_of(mColumns, &Column::isDirty); }
    bool IsTakenBack() const { return std::ranges::any_of(mColumns, &Column::isTakenBack); }
    /// Whether the fields still show what a record that was read holds.
    bool IsShown(long long rowid) const {
        auto const isAsRead = [](Column const& column, std::string const& literal) {
            return !column.isGiven || (column.isDirty ? column.read : column.shown) == literal;
        };
        return std::ranges::equal(mColumns, Read(rowid), isAsRead);
    }

    void MoveTo(std::optional<long long> rowid) {
        bool const hadEdits = IsEdited() || IsTakenBack();
        mIsMissingInNewRecord &= !mIsMissingInUpdate;
        mIsMissingInNewRecord |= IsEdited() && mHoldsNewRecord && !mHasFailed && !mWereLostByRollback;
        mIsMissingInReplacement |= IsEdited() && mHoldsNewRecord && mHasFailed;
        mIsMissingInReplacement &= !mIsMissingInNewRecord;
        mHasLostEdits |= hadEdits;
        mWereLostByRollback &= !hadEdits;
        bool const hasNoneToCopy = !rowid && !mIsMissingInReplacement;
        mIsMissingInUpdate = hasNoneToCopy && !mIsMissingInNewRecord;
        mIsMissingInNewRecord |= hasNoneToCopy && mHasLostEdits;
        mHasFailed = mWasAdded = mHadNumber = false;
        mNumberedIn = 0;
        Show(rowid);
    }

    void TakeBackEdits(bool isRollback) {
        if (mHoldsNewRecord || !IsEdited()) return;
        for (auto* columns : {&mColumns, &mFormerColumns}) {
            for (Column& column : *columns) {
                if (!column.isDirty) continue;
                column.shown = column.read;
                column.isDirty = false;
                column.isTakenBack = true;
            }
        }
        mHasLostEdits = true;
        mWereLostByRollback = isRollback;
        mHasFailed = mWasAdded = false;
    }

    /// The current record is gone, and its data that of a new one.
    void Leave(bool isRollback = false) {
        mCurrent.reset();
        if (mHoldsNewRecord) return;
        mHoldsNewRecord = true;
        if (IsEdited()) mHasLostEdits = true, mWereLostByRollback = isRollback;
        for (Column& column : mColumns) {
            mHadNumber |= column.isDirty && column.field->get_Identity();
            column.isDirty = false;
        }
    }

    void FollowRollback(bool hadChanges, bool isWhole) {
        if (IsEdited()) mHasLostEdits = mWereLostByRollback = true;
        if (!hadChanges) return TakeBackEdits(true);
        bool const hadOwnChanges = mStoredIn == mTransaction;
        mWasAdded &= hadOwnChanges;
        if (hadOwnChanges) mHasLostEdits = mWereLostByRollback = true;
        bool const isRemoved = mNumberedIn == mTransaction && isWhole;
        bool const isThere = mCurrent && Find(*mCurrent) && (!isRemoved || IsShown(*mCurrent));
        bool const isUndone = isThere && hadOwnChanges && !IsShown(*mCurrent);
        if (mCurrent && mHoldsNewRecord && !isUndone) {
            if (!isThere) mCurrent.reset();
        } else if (isThere) {
            if (IsShown(*mCurrent) && !IsEdited()) {
                mEof = mBof = false;
                return;
            }
            mIsMissingInUpdate |= isUndone;
            mIsMissingInNewRecord |= isUndone;
            mIsMissingInReplacement &= !isUndone;
            mHasFailed = mWasAdded = false;
            Show(mCurrent, !isUndone);
        } else if (!mCurrent && hadOwnChanges && !IsEdited() && mPlace && Find(*mPlace) && IsShown(*mPlace)) {
            mHasFailed = mWasAdded = false;
            Show(mPlace, true);
        } else {
            for (Column& column : mColumns) {
                if (mCurrent && mWasAdded && !column.isDirty) column.shown = column.added;
            }
            Leave(true);
        }
    }

    /// Runs the operation, which must fail exactly when the model says so.
    template <class Operation>
    void Expect(bool success, Operation operation) {
        bool succeeded = true;
        try {
            operation();
        } catch (xException const&) {
            succeeded = false;
        }
        EXPECT_EQ(succeeded, success);
    }

    // Steps

    std::string Move() {
        std::size_t const kind = Random(5);
        std::string const place = std::to_string(mPlace.value_or(0));
        if (kind == 4) {
            auto const rowid = static_cast<unsigned>(Random(9) + 1);
            std::optional<long long> const found = Find(rowid);
            EXPECT_EQ(mTable->put_RecID(rowid), found.has_value());
            MoveTo(found);
            return "recID = " + std::to_string(rowid);
        }
        bool const forward = kind % 2 == 0;
        std::string const order = forward ? " ORDER BY rowid LIMIT 1" : " ORDER BY rowid DESC LIMIT 1";
        std::string const from = kind < 2 || !mPlace ? "" : "WHERE rowid " + std::string(forward ? "> " : "< ") + place;
        static constexpr bool (I_Table::* kMoves[])() = {&I_Table::FirstRecord, &I_Table::LastRecord,
                                                         &I_Table::NextRecord, &I_Table::PrevRecord};
        std::optional<long long> const found = Find(from + order);
        EXPECT_EQ((mTable.get()->*kMoves[kind])(), found.has_value());
        if (found) {
            MoveTo(found);
        } else {
            TakeBackEdits(false);
            (forward ? mEof : mBof) = true;
        }
        return "move " + std::to_string(kind);
    }

    std::string Edit() {
        Column& column = AnyColumn();
        I_Field& field = *column.field;
        if (field.get_IsMethod()) return "no edit";
        // The text by which a field shows a real number or a binary leaves it as it is.
        String const text = field.get_Value()->get_String(-1);
        VALUE_CATEGORY const category = field.get_Value()->get_Category();
        bool const takesAll =
            category == VALUE_CATEGORY::String || (category == VALUE_CATEGORY::Integer && !field.IsNull());
        Setter const& setter = kSetters[field.get_Identity() ? Random(3) : Random(std::size(kSetters))];
        std::string shown = setter.literal;
        std::size_t const way = Random(8);
        if (way < 3) {
            setter.set(*column.kept);
        } else if (way < 5) {
            setter.set(*field.get_Value(way == 3 ? kAccess_ForAdd : kAccess_ForUpdate));
        } else if (way == 5) {
            I_Value_Ptr const value = column.kept->Clone(false);
            setter.set(*value);
            field.SetValue(value);
        } else if (way == 6) {
            Column const& other = AnyColumn();
            field.Assign(other.field.get());
            shown = other.shown;
        } else {
            field.SetBlank(kAccess_ForUpdate);
            shown = DefaultOf(field);
        }
        if (!column.isDirty) column.read = column.shown;
        if (takesAll || !shown.starts_with('\'') || String(shown.substr(1, shown.size() - 2)) != text)
            column.shown = shown;
        column.isDirty = true;
        column.isTakenBack = false;
        column.isGiven = true;
        return column.name + " = " + shown;
    }

    std::string DefaultOf(I_Field const& field) const {
        std::string const expression = Utf8(field.get_DefaultExpression());
        return expression.empty() ? "NULL" : mTwin.Rows(("SELECT quote(" + expression + ")").c_str());
    }

    std::string Blank() {
        mTable->SetBlank(kAccess_ForAdd);
        ForgetFormerColumns();
        mHoldsNewRecord = true;
        mIsMissingInUpdate = mIsMissingInNewRecord = mIsMissingInReplacement = false;
        mHasLostEdits = mWereLostByRollback = mHasFailed = mWasAdded = mHadNumber = false;
        mNumberedIn = std::max(mNumberedIn, std::exchange(mStoredIn, 0));
        for (Column& column : mColumns) {
            column.shown = DefaultOf(*column.field);
            column.isDirty = column.isTakenBack = false;
            column.isGiven = true;
        }
        return "setBlank";
    }

    std::string Add() {
        bool const isReplacement = mIsMissingInReplacement && !(mCurrent && Find(*mCurrent));
        bool const isMissing =
            isReplacement || mIsMissingInNewRecord || (mHasLostEdits && !mHoldsNewRecord && (mBof || mEof));
        if (IsFormerColumnEdited() || IsTakenBack() || (isMissing && !IsEdited())) {
            Expect(false, [&] { mTable->AddRecord(); });
            return "addRecord without the edits";
        }
        std::string names = "rowid";
        std::string values = "NULL";
        for (Column const& column : mColumns) {
            if (column.field->get_IsMethod() || !column.isGiven) continue;
            if (column.field->get_Identity()) {
                if (column.isDirty || (mHoldsNewRecord && mHadNumber)) values.replace(0, 4, column.shown);
            } else {
                names += ", " + column.name;
                values += ", " + column.shown;
            }
        }
        bool const isAdded = Run("INSERT INTO t (" + names + ") VALUES (" + values + ")").value_or(0) > 0;
        long long const rowid = std::stoll(mTwin.Rows("SELECT last_insert_rowid()"));
        constexpr long long kNoRecID = 0xFFFFFFFF;
        Expect(isAdded, [&] { EXPECT_EQ(mTable->AddRecord(), rowid > 0 && rowid < kNoRecID ? rowid : kNoRecID); });
        mHoldsNewRecord = true;
        mHasFailed = IsEdited();
        mHadNumber = !values.starts_with("NULL");
        if (!isAdded) return "addRecord";
        NoteStored();
        mWasAdded = true;
        mNumberedIn = mStoredIn;
        for (Column& column : mColumns) column.added = column.shown;
        Show(rowid);
        return "addRecord";
    }

    void NoteStored() {
        mStoredIn = mIsInTransaction ? mTransaction : 0;
        mIsMissingInUpdate = mIsMissingInNewRecord = mIsMissingInReplacement = false;
        mHasLostEdits = mWereLostByRollback = mHasFailed = mWasAdded = false;
    }

    /// One record, the current one for 0, or a selection.
    struct Target {
        unsigned recId = 0;
        smart_ptr<I_RowSet> selection;
        std::string condition;
        bool isOne;
        bool exists;
        bool isCurrent;
    };

    Target AnyTarget() {
        auto const recId = static_cast<unsigned>(Random(9) + 1);
        switch (Random(6)) {
            case 0: return {0, nullptr, " WHERE true", false, true, true};
            case 1: {
                auto const set = make_smart<ArraySet>(2u);
                set->Append(recId);
                set->Append(recId + 1);
                std::string const ids = std::to_string(recId) + ", " + std::to_string(recId + 1);
                bool const isCurrent = mCurrent == recId || mCurrent == recId + 1;
                return {0, MakeNewRowSet(set), " WHERE rowid IN (" + ids + ")", false, true, isCurrent};
            }
            case 2: {
                std::string const condition = " WHERE rowid = " + std::to_string(recId);
                return {recId, nullptr, condition, true, Find(recId).has_value(), mCurrent == recId};
            }
            default: {
                if (!mCurrent) return {0, nullptr, " WHERE false", true, false, false};
                std::string const condition = " WHERE rowid = " + std::to_string(*mCurrent);
                return {0, nullptr, condition, true, Find(*mCurrent).has_value(), true};
            }
        }
    }

    std::string Update() {
        Target const target = AnyTarget();
        std::string assignments;
        std::optional<std::string> identity;
        for (Column const& column : mColumns) {
            if (!column.isDirty) continue;
            assignments += (assignments.empty() ? " SET " : ", ") + column.name + " = " + column.shown;
            if (column.field->get_Identity()) identity = column.shown;
        }
        std::string const command = "UPDATE t" + assignments + target.condition;
        bool const isOfGoneRecord = mCurrent && !mHoldsNewRecord && !Find(*mCurrent);
        bool const isCurrent = target.isOne && target.isCurrent;
        bool const isAllowed = assignments.empty() ? isCurrent && !mIsMissingInUpdate : isCurrent || !isOfGoneRecord;
        bool const hasEdits =
            isAllowed && !IsFormerColumnEdited() && !(isCurrent && IsTakenBack()) && (target.isOne || !mHasFailed);
        if (target.isOne) mHasFailed = IsEdited();
        std::optional<unsigned> const count = assignments.empty() || !hasEdits ? 1 : Run(command);
        bool const isDone = hasEdits && target.exists && count && (*count > 0 || !target.isOne);
        Expect(isDone,
               [&] { target.isOne ? mTable->UpdateRecord(target.recId) : mTable->UpdateAllRecords(target.selection); });
        if (!isDone) return command;

        if (!assignments.empty()) NoteStored();
        mIsMissingInUpdate = !target.isCurrent;
        mHadNumber |= isCurrent && identity;
        mWasAdded = false;
        std::optional<long long> const moved =
            identity && target.isCurrent ? Find("WHERE rowid = " + *identity) : std::nullopt;
        for (Column& column : mColumns) column.isDirty = false;
        if (!mCurrent) return command;
        std::optional<long long> const rowid = Find(*mCurrent) ? mCurrent : moved;
        if (isCurrent && rowid != mCurrent) mNumberedIn = mTransaction;
        mIsMissingInNewRecord |= rowid && mHoldsNewRecord && !target.isCurrent;
        rowid ? Show(rowid) : Leave();
        return command;
    }

    std::string Delete() {
        Target const target = AnyTarget();
        std::string const command = "DELETE FROM t" + target.condition;
        bool const isDone = Run(command).value_or(0) > 0 || !target.isOne;
        Expect(isDone,
               [&] { target.isOne ? mTable->DeleteRecord(target.recId) : mTable->DeleteAllRecords(target.selection); });
        // A trigger may have kept it, or put another one in its place.
        auto const isKept = [&] { return !target.isOne && IsShown(*mCurrent); };
        if (isDone && mCurrent && (!Find(*mCurrent) || (target.isCurrent && !isKept()))) {
            mHadNumber = false;
            Leave();
            mWasAdded = false;
            mStoredIn = mIsInTransaction ? mTransaction : 0;
        }
        return command;
    }

    /// Behind the table's back, which sees nothing of it until it moves.
    std::string Sql() {
        std::string const rowid = std::to_string(Random(9) + 1);
        std::string const column = AnyColumn().name;
        std::string const commands[] = {"DELETE FROM t WHERE rowid = " + rowid,
                                        "INSERT INTO t (rowid, " + column + ") VALUES (" + rowid + ", 200)",
                                        "UPDATE t SET " + column + " = 100.5 WHERE rowid = " + rowid};
        std::string const& command = commands[Random(std::size(commands))];
        Expect(Run(command).has_value(), [&] { mDatabase.Run(command.c_str()); });
        return command;
    }

    std::string Change() {
        if (!mCanAlter || mColumns.size() > 12) return "no change";
        std::string const number = std::to_string(++mLastName);
        std::string const command = Random(2) ? "ALTER TABLE t ADD COLUMN c" + number + " REAL DEFAULT 2"
                                              : "ALTER TABLE t RENAME COLUMN " + AnyColumn().name + " TO r" + number;
        Expect(Run(command).has_value(), [&] { mDatabase.Run(command.c_str()); });
        mHasChangedSchema = true;
        ReadColumns();
        return command;
    }

    std::string Transaction() {
        static constexpr char const* kCommands[] = {"BEGIN", "COMMIT", "ROLLBACK", "SAVEPOINT s", "ROLLBACK TO s"};
        std::string const command = kCommands[Random(std::size(kCommands))];
        std::string const changes = mDatabase.Rows("SELECT total_changes()");
        bool const isDone = Run(command).has_value();
        Expect(isDone, [&] { mDatabase.Run(command.c_str()); });
        if (!isDone) return command;
        if (command.starts_with("ROLLBACK")) {
            ReadColumns();
            bool const isWhole = command == "ROLLBACK";
            FollowRollback(!isWhole || mHasChangedSchema || changes != mEarlierChanges, isWhole);
        }
        if (command == "COMMIT" || command == "ROLLBACK") {
            mIsInTransaction = false;
            ++mTransaction;
        } else if (!std::exchange(mIsInTransaction, true)) {
            mHasChangedSchema = false;
            mEarlierChanges = changes;
        }
        return command;
    }

    TestDatabase mDatabase;
    TestDatabase mTwin;
    smart_ptr<I_Table> mTable;
    std::vector<Column> mColumns;
    std::vector<Column> mFormerColumns;
    std::minstd_rand mRandom;
    bool mCanAlter;
    int mLastName = 0;

    std::optional<long long> mCurrent;
    /// Where a move starts, though the record may be gone.
    std::optional<long long> mPlace;
    bool mHoldsNewRecord = true;
    /// Whether edits are gone that an update would have stored, or a new record.
    bool mIsMissingInUpdate = false;
    bool mIsMissingInNewRecord = false;
    /// Only once the record that a move has found is gone.
    bool mIsMissingInReplacement = false;
    /// Whether a record with the edits could not be stored.
    bool mHasFailed = false;
    /// Whether the record was added, and nothing was stored since.
    bool mWasAdded = false;
    /// Whether edits were lost since the last ones were stored.
    bool mHasLostEdits = false;
    /// Whether a rollback was the last to take edits back.
    bool mWereLostByRollback = false;
    /// Whether the record's number was set.
    bool mHadNumber = false;
    /// The transaction that has stored or deleted what the fields show.
    int mStoredIn = 0;
    /// The transaction that has given the record its number.
    int mNumberedIn = 0;
    int mTransaction = 1;
    bool mIsInTransaction = false;
    bool mHasChangedSchema = false;
    std::string mEarlierChanges;
    bool mBof = false;
    bool mEof = false;
};

TEST(Records, ShowAndStoreWhatAPlainModelSays) {
    for (Shape const& shape : kShapes) {
        for (unsigned seed = 1; seed <= 10; ++seed) {
            Twins twins(shape, seed);
            std::string steps;
            for (int count = 0; count < 100; ++count) {
                steps += twins.Step() + "\n";
                twins.Compare();
                ASSERT_FALSE(testing::Test::HasFailure()) << shape.script << "\nseed " << seed << "\n" << steps;
            }
        }
    }
}

}  // namespace
}  // namespace qmx::test
