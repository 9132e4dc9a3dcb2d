#include "QMX/publ/Sql/Results/QueryResult.h"

namespace qmx::ksql {
namespace {

unsigned MaskOf(EQueryResult kind) { return kind >= kResultCursor && kind <= kResultString ? 1u << (kind - 1) : 0; }

}  // namespace

QueryResult::QueryResult(unsigned short options) : ExecutionResult(options), mTunes(ListFor(kKeepTunes)) {}

QueryResult::QueryResult(QueryResult const& other) : ExecutionResult(other), mValues(other.mValues) {}

bool QueryResult::hasType(EQueryResult kind) const { return (mValues.kinds & MaskOf(kind)) != 0; }

void QueryResult::put_AsCursor(smart_ptr<I_Cursor> cursor) {
    NoteKind(kResultCursor);
    mValues.cursor = std::move(cursor);
}

void QueryResult::put_AsBoolean(bool boolean) {
    NoteKind(kResultBoolean);
    mValues.boolean = boolean;
}

void QueryResult::put_AsULong(unsigned number) {
    NoteKind(kResultULong);
    mValues.number = number;
}

void QueryResult::put_AsString(String text) {
    NoteKind(kResultString);
    mValues.text = std::move(text);
}

void QueryResult::SetFlags(EQueryFlags flags) {
    mValues.flags = flags == NoQueryFlags ? NoQueryFlags : static_cast<EQueryFlags>(mValues.flags | flags);
}

void QueryResult::NoteKind(EQueryResult kind) {
    mValues.lastKind = kind;
    mValues.kinds |= MaskOf(kind);
}

}  // namespace qmx::ksql
