#pragma once

#include "QMX/publ/Sql/Results/ExecutionResult.h"
#include "qmx_engine_interfaces/ksql/I_Cursor.h"

namespace qmx::ksql {

/// The kind of a value in a `QueryResult`.
enum EQueryResult : unsigned { kResultEmpty, kResultCursor, kResultBoolean, kResultULong, kResultString };

/// The same kinds as bits of a mask.
enum EQueryResultEx : unsigned {
    fResultEmpty = 0,
    fResultCursor = 1,
    fResultBoolean = 2,
    fResultULong = 4,
    fResultString = 8,
};

/// What an execution reports about itself.
enum EQueryFlags : unsigned { NoQueryFlags = 0, SchemaWasModified = 1, DatabaseWasChanged = 2, XMLResult = 4 };

/// The outcome of running SQL. It holds one value of each kind; one that was never put is zero or empty.
class QueryResult : public ExecutionResult {
public:
    /// `options` is a combination of `ResultOptions`; other bits are kept as they are.
    explicit QueryResult(unsigned short options = 0);
    /// Shares the cursor; the options and lists are not copied.
    QueryResult(QueryResult const& other);

    /// The kind that was put last.
    EQueryResult get_Type() const { return mValues.lastKind; }
    /// All kinds that were put.
    EQueryResultEx get_TypeEx() const { return static_cast<EQueryResultEx>(mValues.kinds); }
    bool hasType(EQueryResult kind) const;

    smart_ptr<I_Cursor> get_AsCursor() const { return mValues.cursor; }
    void put_AsCursor(smart_ptr<I_Cursor> cursor);
    bool get_AsBoolean() const { return mValues.boolean; }
    void put_AsBoolean(bool boolean);
    unsigned get_AsULong() const { return mValues.number; }
    void put_AsULong(unsigned number);
    String get_AsString() const { return mValues.text; }
    void put_AsString(String text);

    unsigned get_LastRecID() const { return mValues.lastRecID; }
    void put_LastRecID(unsigned recID) { mValues.lastRecID = recID; }
    String get_Explanation() const { return mValues.explanation; }
    void put_Explanation(String explanation) { mValues.explanation = std::move(explanation); }

    EQueryFlags get_Flags() const { return mValues.flags; }
    /// Adds to the flags; `NoQueryFlags` clears them all.
    void SetFlags(EQueryFlags flags);

    Texts get_Tunes() const { return mTunes; }
    void put_Tunes(Texts tunes) { Keep(kKeepTunes, mTunes, std::move(tunes)); }

private:
    /// What a copy takes along.
    struct Values {
        EQueryResult lastKind = kResultEmpty;
        unsigned kinds = fResultEmpty;
        EQueryFlags flags = NoQueryFlags;
        smart_ptr<I_Cursor> cursor;
        bool boolean = false;
        unsigned number = 0;
        String text;
        unsigned lastRecID = 0;
        String explanation;
    };

    void NoteKind(EQueryResult kind);

    Values mValues;
    Texts mTunes;
};

}  // namespace qmx::ksql
