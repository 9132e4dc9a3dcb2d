#pragma once

#include <bit>
#include <utility>

#include "QMX/publ/Base/ForeignPlugin.h"
#include "QMX/publ/Base/Implements.h"
#include "qmx_engine_interfaces/ksql/I_SteppingCursor.h"

namespace qmx::ksql {

/// The kinds of value in a `SqliteQueryResult`, as bits of a mask.
enum ESqliteQueryResult : unsigned { fSqliteCursor = 1, fSqliteAffectedRecords = 2, fSqliteLastInsertedRowID = 4 };

/// The outcome of running SQL on an SQLite data source.
class SqliteQueryResult : public Implements<ForeignPlugin_imp> {
public:
    /// All kinds that were put.
    ESqliteQueryResult get_Type() const { return static_cast<ESqliteQueryResult>(mKinds); }
    /// False for anything but a single kind.
    bool hasType(ESqliteQueryResult kind) const { return std::has_single_bit(+kind) && (mKinds & kind) != 0; }

    smart_ptr<I_SqliteCursor> get_Cursor() const { return mCursor; }
    void put_Cursor(smart_ptr<I_SqliteCursor> cursor) { Put(fSqliteCursor, mCursor, std::move(cursor)); }
    long long get_AffectedRecords() const { return mAffectedRecords; }
    void put_AffectedRecords(long long count) { Put(fSqliteAffectedRecords, mAffectedRecords, count); }
    long long get_LastInsertedRowID() const { return mLastInsertedRowID; }
    void put_LastInsertedRowID(long long rowID) { Put(fSqliteLastInsertedRowID, mLastInsertedRowID, rowID); }

private:
    template <class Value>
    void Put(ESqliteQueryResult kind, Value& place, Value value) {
        mKinds |= kind;
        place = std::move(value);
    }

    unsigned mKinds = 0;
    smart_ptr<I_SqliteCursor> mCursor;
    long long mLastInsertedRowID = 0;
    long long mAffectedRecords = 0;
};

}  // namespace qmx::ksql
