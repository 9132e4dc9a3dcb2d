#include "hosts/engine/database/Statement.h"

#include "QMX/publ/Base/Eternal.h"
#include "QMX/publ/Sql/Results/QueryResult.h"
#include "hosts/engine/sqlite/Command.h"
#include "hosts/engine/sqlite/Failures.h"

namespace kestrimor::engine {

using namespace qmx;
using namespace qmx::ksql;

Statement::Statement(Database& database, String const& query)
    : mDatabase(&database),
      mQuery(query),
      mSql(Utf8(query)),
      mParameterCount(Command(*database.Use(), mSql).ParameterCount()) {}

void Statement::bindBinary(unsigned index, void const* data, unsigned length) {
    Bind(index, Blob{data ? std::string(static_cast<char const*>(data), length) : std::string()});
}

void Statement::Bind(unsigned index, Cell cell) {
    if (index < 1 || index > mParameterCount) Fail("no such parameter: " + std::to_string(index));
    Lock const lock = mDatabase->Locked();
    LastRow()[index - 1] = std::move(cell);
}

void Statement::bind(smart_ptr<ArrayOfValues> values) {
    Row row = RowOf(values.get());
    Command::CheckParameterCount(mParameterCount, row.size());
    Lock const lock = mDatabase->Locked();
    LastRow() = std::move(row);
}

void Statement::init() {
    Lock const lock = mDatabase->Locked();
    mRows.clear();
    mLastRowIsOpen = false;
}

void Statement::addBindRow() {
    Lock const lock = mDatabase->Locked();
    mLastRowIsOpen = false;
}

Row& Statement::LastRow() {
    // A single row stays, with the values that are not bound anew. That of a batch would lend them to the next one.
    if (mHasRun) {
        mLastRowIsOpen = mLastRowIsOpen && mRows.size() == 1;
        if (!mLastRowIsOpen) mRows.clear();
    }
    mHasRun = false;
    if (!mLastRowIsOpen) mRows.emplace_back(mParameterCount);
    mLastRowIsOpen = true;
    return mRows.back();
}

std::span<Row const> Statement::RowsToRun() {
    mHasRun = true;
    static Eternal<Row> const noValues;
    return mRows.empty() ? std::span(&*noValues, 1) : mRows;
}

smart_ptr<I_Cursor> Statement::sqlSelect(ECursorLocation, ELockType, ECursorDirection) {
    Lock const lock = mDatabase->Locked();
    return mDatabase->Select(mSql, RowsToRun());
}

unsigned Statement::sqlExecute() {
    Lock const lock = mDatabase->Locked();
    return mDatabase->Execute(mSql, RowsToRun());
}

smart_ptr<QueryResult> Statement::sqlQuery(ECursorLocation location, ELockType lockType, ECursorDirection direction) {
    return sqlQueryEx(0, location, lockType, direction);
}

smart_ptr<QueryResult> Statement::sqlQueryEx(unsigned short options, ECursorLocation, ELockType, ECursorDirection) {
    Lock const lock = mDatabase->Locked();
    return mDatabase->Query(mSql, RowsToRun(), options);
}

}  // namespace kestrimor::engine
