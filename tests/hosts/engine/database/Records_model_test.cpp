// Random steps over the record interface of one table, each repeated in SQL on a twin of the database. After each, all
// that the table shows must be what a plain model of its record buffer says. A datum is its SQL literal here.

#include <algorithm>
#include <cstdlib>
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
    enum class Holding { kRecord, kNewRecord, kOutdated };

    struct Column {
        std::string name;
        smart_ptr<I_Field> field;
        I_Value_Ptr kept;
        unsigned type;
        std::string shown = "NULL";
        /// What a dirty field showed before.
        std::string read = "NULL";
        bool isDirty = false;
        /// Whether the record buffer has a datum for the column.
        bool isGiven = false;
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
    void Hold(Holding holding) {
        mHolding = holding;
        for (Column& column : mFormerColumns) Reset(column, "NULL", false);
    }

    bool HoldsNewRecord() const { return mHolding == Holding::kNewRecord; }

    static void Reset(Column& column, std::string const& shown, bool isGiven = true) {
        column.shown = shown;
        column.isDirty = false;
        column.isGiven = isGiven;
    }

    std::vector<std::string> Read(long long rowid) const {
        auto const record = mTwin.Select(Literals("WHERE rowid = " + std::to_string(rowid)).c_str());
        std::vector<std::string> literals;
        for (unsigned short position = 2; position <= record->get_FieldCount() && record->get_RecordCount(); ++position)
            literals.push_back(Utf8(record->Field(position)->get_Value()->get_String(-1)));
        return literals;
    }

    void StandAt(std::optional<long long> place, bool isOnRecord = false) {
        mPlace = place;
        mCurrent = isOnRecord ? place : std::nullopt;
        mStandsSince = mMoment;
        mHasLeftEdits = false;
    }

    void MoveTo(long long rowid) {
        std::vector<std::string> const literals = Read(rowid);
        for (std::size_t position = 0; Column & column : mColumns) Reset(column, literals.at(position++));
        Hold(Holding::kRecord);
        StandAt(rowid, true);
        mIsOutdated = false;
        mEof = mBof = false;
    }

    /// Whether a field still shows what the record holds.
    static bool IsShown(Column const& column, std::string const& literal) {
        return !column.isGiven || (column.isDirty ? column.read : column.shown) == literal;
    }

    bool IsEdited() const {
        return std::ranges::any_of(mColumns, &Column::isDirty) || std::ranges::any_of(mFormerColumns, &Column::isDirty);
    }

    /// The edits are over, but the fields go on showing them.
    void EndEdits() {
        for (auto* columns : {&mColumns, &mFormerColumns}) {
            for (Column& column : *columns) column.isDirty = false;
        }
    }

    void FollowRollback(int since) {
        if (mStandsSince < since && (mHolding != Holding::kRecord || !IsEdited())) return;
        if (mPlace == mNumbered && mNumberedAt >= since) StandAt(mPlace);
        mHolding = Holding::kOutdated;
        mIsOutdated = true;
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
            if (found) {
                MoveTo(*found);
            } else {
                StandAt(mPlace);
                for (Column& column : mColumns) Reset(column, "NULL", false);
                Hold(Holding::kRecord);
            }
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
            MoveTo(*found);
        } else {
            mHasLeftEdits = mHolding == Holding::kRecord && IsEdited();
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
        column.isGiven = true;
        return column.name + " = " + shown;
    }

    std::string DefaultOf(I_Field const& field) const {
        std::string const expression = Utf8(field.get_DefaultExpression());
        return expression.empty() ? "NULL" : mTwin.Rows(("SELECT quote(" + expression + ")").c_str());
    }

    std::string Blank() {
        mTable->SetBlank(kAccess_ForAdd);
        for (Column& column : mColumns) Reset(column, DefaultOf(*column.field));
        StandAt(mPlace, mCurrent.has_value());
        Hold(Holding::kNewRecord);
        return "setBlank";
    }

    bool CanStore(bool needsEdit) const {
        return mHolding != Holding::kOutdated && std::ranges::none_of(mFormerColumns, &Column::isDirty) &&
               (!needsEdit || (IsEdited() && !mHasLeftEdits));
    }

    /// After a change, the fields show the current record, if there is one.
    void ShowStored(std::optional<long long> rowid, bool isAdded = false) {
        if (isAdded || rowid != mCurrent) {
            mNumbered = rowid;
            mNumberedAt = mMoment;
        }
        if (rowid && Find(*rowid)) return MoveTo(*rowid);
        mHolding = Holding::kRecord;
        EndEdits();
        StandAt(rowid ? rowid : mPlace);
    }

    bool CanAdd() const {
        if (HoldsNewRecord()) return CanStore(false);
        auto const showsAnother = [](Column const& column) {
            bool const isStored = !column.field->get_IsMethod() && !column.field->get_Identity();
            return isStored && column.isGiven && !column.isDirty && column.shown != "NULL";
        };
        return CanStore(true) && !((mEof || mBof) && std::ranges::any_of(mColumns, showsAnother));
    }

    std::string Add() {
        if (!CanAdd()) {
            Expect(false, [&] { mTable->AddRecord(); });
            return "addRecord of another record";
        }
        std::string names = "rowid";
        std::string values = "NULL";
        for (Column const& column : mColumns) {
            if (column.field->get_IsMethod() || !column.isGiven) continue;
            if (column.field->get_Identity()) {
                if (column.isDirty) values.replace(0, 4, column.shown);
            } else {
                names += ", " + column.name;
                values += ", " + column.shown;
            }
        }
        bool const isAdded = Run("INSERT INTO t (" + names + ") VALUES (" + values + ")").value_or(0) > 0;
        long long const rowid = std::stoll(mTwin.Rows("SELECT last_insert_rowid()"));
        constexpr long long kNoRecID = 0xFFFFFFFF;
        Expect(isAdded, [&] { EXPECT_EQ(mTable->AddRecord(), rowid > 0 && rowid < kNoRecID ? rowid : kNoRecID); });
        if (isAdded) ShowStored(rowid, true);
        return "addRecord";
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
                if (!mCurrent || mIsOutdated) return {0, nullptr, " WHERE false", true, false, false};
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
        bool const canStore = CanStore(!target.isOne || !target.isCurrent || HoldsNewRecord());
        std::optional<unsigned> const count = assignments.empty() || !canStore ? 1 : Run(command);
        bool const isDone = canStore && target.exists && count && (*count > 0 || !target.isOne);
        Expect(isDone,
               [&] { target.isOne ? mTable->UpdateRecord(target.recId) : mTable->UpdateAllRecords(target.selection); });
        if (!isDone) return command;
        std::optional<long long> const moved =
            identity && target.isCurrent ? Find("WHERE rowid = " + *identity) : std::nullopt;
        // A record from before a rollback is only found by its number.
        bool const isFound = !mIsOutdated || (target.isOne && target.isCurrent);
        ShowStored(!isFound ? std::nullopt : mCurrent && moved ? moved : mCurrent);
        return command;
    }

    std::string Delete() {
        Target const target = AnyTarget();
        std::string const command = "DELETE FROM t" + target.condition;
        bool const isDone = Run(command).value_or(0) > 0 || !target.isOne;
        Expect(isDone,
               [&] { target.isOne ? mTable->DeleteRecord(target.recId) : mTable->DeleteAllRecords(target.selection); });
        // A trigger may have kept it, or put another one in its place.
        auto const isKept = [&] { return !target.isOne && std::ranges::equal(mColumns, Read(*mCurrent), IsShown); };
        if (!isDone || !mCurrent || (Find(*mCurrent) && (!target.isCurrent || isKept()))) return command;
        StandAt(mCurrent);
        if (!HoldsNewRecord()) EndEdits();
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
        ReadColumns();
        return command;
    }

    std::string Transaction() {
        static constexpr char const* kCommands[] = {"BEGIN", "COMMIT", "ROLLBACK", "SAVEPOINT s", "ROLLBACK TO s"};
        std::string const command = kCommands[Random(std::size(kCommands))];
        bool const isDone = Run(command).has_value();
        Expect(isDone, [&] { mDatabase.Run(command.c_str()); });
        if (!isDone || (command == "ROLLBACK" && !mIsInTransaction)) return command;
        if (command.starts_with("ROLLBACK")) {
            ReadColumns();
            FollowRollback(command == "ROLLBACK" ? mBeginning : mSavepoint);
        } else if (command != "COMMIT") {
            ++mMoment;
            if (!mIsInTransaction) mBeginning = mMoment;
            if (command == "SAVEPOINT s") mSavepoint = mMoment;
        }
        mIsInTransaction = command != "COMMIT" && command != "ROLLBACK";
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
    /// The record to which the table has last given a number.
    std::optional<long long> mNumbered;
    Holding mHolding = Holding::kNewRecord;
    bool mIsInTransaction = false;
    // Moments count the transactions and savepoints.
    int mMoment = 0;
    int mBeginning = 0;
    int mSavepoint = 0;
    int mStandsSince = 0;
    int mNumberedAt = 0;
    bool mHasLeftEdits = false;
    /// Whether the table came to its record before a rollback.
    bool mIsOutdated = false;
    bool mBof = false;
    bool mEof = false;
};

TEST(Records, ShowAndStoreWhatAPlainModelSays) {
    // After a change to the record buffer, try thousands.
    char const* const wanted = std::getenv("SEEDS");
    unsigned const seeds = wanted ? std::atoi(wanted) : 10;
    for (Shape const& shape : kShapes) {
        for (unsigned seed = 1; seed <= seeds; ++seed) {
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
