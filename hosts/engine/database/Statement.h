#pragma once

#include <vector>

#include "hosts/engine/database/Database.h"
#include "qmx_engine_interfaces/ksql/I_SqlStatement.h"

namespace kestrimor::engine {

/// One SQL command with rows of values for its `?` parameters, which count from 1. Values are copied
/// when they are bound; a parameter that was given none is NULL. Running runs every row. The first value that is bound
/// after a run, and be it one that failed, begins new rows. But where no row was added behind the last one, that stays,
/// with the values of its other parameters.
class Statement final : public qmx::Implements<qmx::ksql::I_SqlStatement> {
public:
    /// Fails for a text that is not one valid command.
    Statement(Database& database, String const& query);

    String const& query() const override { return mQuery; }
    smart_ptr<qmx::ksql::I_SqlDatabase> database() const override { return mDatabase; }

    void bindNull(unsigned index) override { Bind(index, Null()); }
    void bindBool(unsigned index, bool value) override { Bind(index, std::int64_t{value}); }
    void bindInt(unsigned index, long long value) override { Bind(index, std::int64_t{value}); }
    void bindDouble(unsigned index, double value) override { Bind(index, value); }
    void bindString(unsigned index, String const& value) override { Bind(index, Utf8(value)); }
    void bindBinary(unsigned index, void const* data, unsigned length) override;
    void bindValue(unsigned index, smart_ptr<I_Value> value) override { Bind(index, CellOf(value.get())); }

    void init() override;
    /// A row that gets no value is not run.
    void addBindRow() override;
    void bind(smart_ptr<qmx::ArrayOfValues> values) override;

    smart_ptr<qmx::ksql::I_Cursor> sqlSelect(qmx::ksql::ECursorLocation, qmx::ksql::ELockType,
                                             qmx::ksql::ECursorDirection) override;
    unsigned sqlExecute() override;
    smart_ptr<qmx::ksql::QueryResult> sqlQuery(qmx::ksql::ECursorLocation location, qmx::ksql::ELockType lockType,
                                               qmx::ksql::ECursorDirection direction) override;
    smart_ptr<qmx::ksql::QueryResult> sqlQueryEx(unsigned short options, qmx::ksql::ECursorLocation,
                                                 qmx::ksql::ELockType, qmx::ksql::ECursorDirection) override;

private:
    void Bind(unsigned index, Cell cell);
    Row& LastRow();
    /// With nothing bound, one row without values: the command then runs only if it has no parameters.
    std::span<Row const> RowsToRun();

    smart_ptr<Database> const mDatabase;
    String const mQuery;
    std::string const mSql;
    std::size_t mParameterCount;
    std::vector<Row> mRows;
    bool mLastRowIsOpen = false;
    bool mHasRun = false;
};

}  // namespace kestrimor::engine
