// Random changes of a schema, through the interfaces, by SQL and by another connection. The database must show what a
// plain model says, with the same objects for what only this connection has renamed or a rollback has brought back.

#include <algorithm>
#include <functional>
#include <random>

#include "QMX/publ/Sql/Schema/FieldCreation.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

struct FieldModel {
    std::string name;
    bool isIndexed = false;
    /// The object that the database gave for the field last; null if it may give another one now.
    smart_ptr<I_Field> shown{};
};

struct TableModel {
    std::string name;
    std::vector<FieldModel> fields{};
    /// The table that the second field refers to. Empty for a table without such a field, to which no other can refer.
    std::string parent{};
    unsigned recordCount = 0;
    smart_ptr<I_Table> shown{};
};

class SchemaModel {
public:
    explicit SchemaModel(unsigned seed) : mRandom(seed) {
        mDatabase->create();
        mOther->open();
        for (TestDatabase const* database : {&mDatabase, &mOther}) database->Run("PRAGMA synchronous = OFF");
    }

    /// Takes a step and says what it was.
    std::string Step() {
        if (mTables.empty()) return Create();
        static constexpr std::string (SchemaModel::* kSteps[])() = {
            &SchemaModel::Create,      &SchemaModel::Create,      &SchemaModel::Drop,      &SchemaModel::Rename,
            &SchemaModel::AddField,    &SchemaModel::AddField,    &SchemaModel::AddField,  &SchemaModel::DropField,
            &SchemaModel::RenameField, &SchemaModel::IndexField,  &SchemaModel::AddRecord, &SchemaModel::Transaction,
            &SchemaModel::Transaction, &SchemaModel::Transaction,
        };
        return (this->*kSteps[Random(std::size(kSteps))])();
    }

    /// Compares one table, all tables or the links. Often compares nothing, so that the database reads later.
    void Compare() {
        if (Random(3) == 0) {
            if (mTables.empty()) return;
            TableModel& table = AnyTable();
            Compare(table, mDatabase->table(table.name.c_str()));
        } else if (Random(8) == 0) {
            ArrayOfTables const& all = *mDatabase->tables();
            ASSERT_EQ(all.get_Count(), mTables.size());
            for (unsigned position = 0; TableModel & table : mTables) Compare(table, all.ItemAt(++position));
        } else if (Random(8) == 0) {
            EXPECT_EQ(mDatabase->linkCount(),
                      std::ranges::count_if(mTables, [this](TableModel const& table) { return HasLink(table); }));
        }
    }

private:
    std::size_t Random(std::size_t count) { return mRandom() % count; }
    TableModel& AnyTable() { return mTables[Random(mTables.size())]; }

    bool HasLink(TableModel const& table) const {
        auto const parent = std::ranges::find(mTables, table.parent, &TableModel::name);
        return parent != mTables.end() && !parent->parent.empty();
    }

    /// The last field, or null if that is a key.
    static FieldModel* LastFree(TableModel& table) {
        std::size_t const keyCount = table.parent.empty() ? 0 : 2;
        return table.fields.size() > keyCount ? &table.fields.back() : nullptr;
    }

    template <class Models>
    std::string NewName(Models const& taken) {
        for (int number = 0;; ++number) {
            std::string name = "n" + std::to_string(Random(4) + number);
            if (std::ranges::find(taken, name, &Models::value_type::name) == taken.end()) return name;
        }
    }

    void Compare(TableModel& model, smart_ptr<I_Table> const& table) {
        ASSERT_TRUE(table) << model.name;
        EXPECT_EQ(Utf8(table->get_Name()), model.name);
        EXPECT_EQ(table->get_RecordCount(), model.recordCount);
        if (model.shown) {
            EXPECT_EQ(table, model.shown) << model.name;
        }
        model.shown = table;
        ASSERT_EQ(table->get_FieldCount(), model.fields.size()) << model.name;
        for (unsigned short position = 0; FieldModel & field : model.fields) {
            smart_ptr<I_Field> const shown = table->Field(++position);
            EXPECT_EQ(Utf8(shown->get_Name()), field.name);
            EXPECT_EQ(shown->get_IsIndexed(), field.isIndexed) << field.name;
            if (field.shown) {
                EXPECT_EQ(shown, field.shown) << field.name;
            }
            field.shown = shown;
        }
    }

    /// Runs either the SQL or, at random, `otherwise`. Returns whether it was the SQL.
    bool Run(std::string const& sql, std::function<void()> const& otherwise = nullptr) {
        if (otherwise && Random(2)) {
            otherwise();
            return false;
        }
        TestDatabase const& database = mPast.empty() && Random(4) == 0 ? mOther : mDatabase;
        // SQLite checks the columns that ALTER TABLE names before it looks for the changes of other connections.
        database->tableCount();
        database.Run(sql.c_str());
        return true;
    }

    smart_ptr<I_Table> Shown(TableModel const& table) { return mDatabase->table(table.name.c_str()); }

    std::string Create() {
        std::string const name = NewName(mTables);
        mTables.push_back({.name = name});
        std::string const parent = AnyTable().name;
        if (!Run("CREATE TABLE " + name + " (id INTEGER PRIMARY KEY, parent REFERENCES " + parent + ")", [&] {
                mTables.back().shown =
                    mDatabase->createTable(name.c_str(), kTblPermanent, kStorage_Default, kTable_Separate);
            }))
            return "createTable " + name;
        mTables.back().fields = {{.name = "id", .isIndexed = true}, {.name = "parent"}};
        mTables.back().parent = parent;
        return "CREATE TABLE " + name + " below " + parent;
    }

    std::string Drop() {
        std::size_t const place = Random(mTables.size());
        std::string const name = mTables[place].name;
        Run("DROP TABLE " + name, [&] { mDatabase->dropTable(Shown(mTables[place])); });
        mTables.erase(mTables.begin() + static_cast<std::ptrdiff_t>(place));
        return "drop " + name;
    }

    std::string Rename() {
        TableModel& table = AnyTable();
        std::string const name = NewName(mTables);
        std::string const step = table.name + " becomes " + name;
        if (Run("ALTER TABLE " + table.name + " RENAME TO " + name, [&] { Shown(table)->put_Name(name.c_str()); }))
            Forget(table);
        for (TableModel& child : mTables) {
            if (child.parent == table.name) child.parent = name;
        }
        table.name = name;
        return step;
    }

    static void Forget(TableModel& table) {
        table.shown = nullptr;
        for (FieldModel& field : table.fields) field.shown = nullptr;
    }

    std::string AddField() {
        TableModel& table = AnyTable();
        std::string const name = NewName(table.fields);
        Run("ALTER TABLE " + table.name + " ADD COLUMN " + name + " INTEGER",
            [&] { CreateNumericField(Shown(table), name.c_str(), kTypeLong, kField_Nullable, ""); });
        table.fields.push_back({.name = name});
        return table.name + " gets " + name;
    }

    std::string DropField() {
        TableModel& table = AnyTable();
        if (!LastFree(table)) return "nothing";
        std::string const name = table.fields.back().name;
        Shown(table)->DropField(Shown(table)->Field(name.c_str()));
        table.fields.pop_back();
        return table.name + " loses " + name;
    }

    std::string RenameField() {
        TableModel& table = AnyTable();
        if (!LastFree(table)) return "nothing";
        FieldModel& field = *LastFree(table);
        std::string const name = NewName(table.fields);
        std::string const step = table.name + '.' + field.name + " becomes " + name;
        if (Run("ALTER TABLE " + table.name + " RENAME COLUMN " + field.name + " TO " + name,
                [&] { Shown(table)->Field(field.name.c_str())->put_Name(name.c_str()); }))
            field.shown = nullptr;
        field.name = name;
        return step;
    }

    std::string IndexField() {
        TableModel& table = AnyTable();
        if (!LastFree(table)) return "nothing";
        FieldModel& field = *LastFree(table);
        field.isIndexed = !field.isIndexed;
        Shown(table)->Field(field.name.c_str())->put_IsIndexed(field.isIndexed);
        return table.name + '.' + field.name + (field.isIndexed ? " has an index" : " has no index");
    }

    std::string AddRecord() {
        TableModel& table = AnyTable();
        // SQLite refuses a record if its foreign key refers to a table without that key.
        if (!table.parent.empty() && !HasLink(table)) return "nothing";
        Run("INSERT INTO " + table.name + " DEFAULT VALUES", [&] {
            Shown(table)->SetBlank(kAccess_ForAdd);
            Shown(table)->AddRecord();
        });
        ++table.recordCount;
        return table.name + " gets a record";
    }

    std::string Transaction() {
        static constexpr char const* kBegin[] = {"BEGIN", "BEGIN IMMEDIATE", "SAVEPOINT s"};
        if (mPast.empty()) {
            char const* const command = kBegin[Random(std::size(kBegin))];
            mDatabase.Run(command);
            mPast.push_back(mTables);
            return command;
        }
        if (mPast.size() == 1 && Random(3) == 0) {
            mDatabase.Run("SAVEPOINT inner");
            mPast.push_back(mTables);
            return "SAVEPOINT inner";
        }
        if (mPast.size() == 2 && Random(2)) {
            mDatabase.Run("ROLLBACK TO inner; RELEASE inner");
            mTables = mPast.back();
            mPast.pop_back();
            return "ROLLBACK TO inner";
        }
        bool const isKept = Random(2) != 0;
        if (!isKept) mTables = mPast.front();
        mPast.clear();
        mDatabase.Run(isKept ? "COMMIT" : "ROLLBACK");
        return isKept ? "COMMIT" : "ROLLBACK";
    }

    TempFolder const mFolder;
    TestDatabase const mDatabase = TestDatabase::At(mFolder / "db");
    TestDatabase const mOther = TestDatabase::At(mFolder / "db");
    std::minstd_rand mRandom;
    std::vector<TableModel> mTables;
    /// The tables as they were when the transaction began, and when its savepoint did.
    std::vector<std::vector<TableModel>> mPast;
};

TEST(Schema, IsWhatAPlainModelSays) {
    for (unsigned seed = 1; seed <= 40; ++seed) {
        SchemaModel model(seed);
        std::string steps;
        for (int count = 0; count < 80; ++count) {
            try {
                steps += model.Step() + "\n";
                model.Compare();
            } catch (xException const& failure) {
                ADD_FAILURE() << Utf8(failure.get_ErrorString());
            }
            ASSERT_FALSE(testing::Test::HasFailure()) << "seed " << seed << "\n" << steps;
        }
    }
}

}  // namespace
}  // namespace qmx::test
