/*
 * Writes cursors as JSON text through a StringDumper. Object puts the braces around what its
 * callback writes, WriteFields and WriteRecords produce the two members, and WriteArray sets the
 * commas within a row. An I_Cursor is placed with FirstRecord and moved with NextRecord, while an
 * I_SteppingCursor has to Step before its first row can be read. In both cases the caller finds
 * the first record and WriteRecords goes on from there. Single values end in WriteValue, which
 * chooses between bare and quoted text.
 */
#include "QMX/publ/Sql/Dumps/CursorToJSON.h"

#include <array>
#include <vector>

#include "QMX/publ/Sql/Dumps/StringDumper.h"
#include "QMX/publ/Util_classes/Encodings/Base64.h"
#include "QMX/publ/Util_classes/Json/JsonSyntax.h"
#include "QMX/publ/Values/I_Value.h"
#include "QMX/publ/Values/TypeFacts.h"
#include "qmx_engine_interfaces/I_Field.h"

namespace qmx::ksql {
namespace {

// The level changes before the indent is written, so the new line already has the depth of
// `level`.
void StartLine(StringDumper& dumper, unsigned short level) {
    dumper.WriteNewLine();
    dumper.mLevel = level;
    dumper.WriteIndent();
}

void WriteQuoted(StringDumper& dumper, String text) { dumper.Write("\"", text.addJsonEncoding(), "\""); }

void WriteBase64(StringDumper& dumper, char const* data, unsigned length) {
    dumper.Write("\"", DataToBase64(data, length, false), "\"");
}

/// Calls `writeItem` with 0 to `count` - 1.
template <class WriteItem>
void WriteArray(StringDumper& dumper, unsigned count, WriteItem writeItem) {
    dumper.Write("[");
    for (unsigned index = 0; index < count; ++index) {
        // The comma goes before each item but the first, since JSON allows none at the end: no
        // items give [] and two give [a,b].
        if (index > 0) dumper.Write(",");
        writeItem(index);
    }
    dumper.Write("]");
}

void WriteValue(StringDumper& dumper, unsigned type, I_Value const& value) {
    switch (FactsOf(type).datum) {
        case Datum::Boolean: return dumper.Write(value.get_Boolean() ? "true" : "false");
        case Datum::Bytes: return WriteBase64(dumper, value.begin(), value.get_Length());
        // Dates and texts are quoted without a look at their content, so the text 12 comes out as
        // "12" and does not turn into a number.
        case Datum::Date:
        case Datum::Time:
        case Datum::DateTime:
        case Datum::Text: return WriteQuoted(dumper, value.get_String(-1));
        default: break;
    }
    // The other types, numbers among them, are written bare if their text is a JSON value by
    // itself, as 12.5 is. A text such as NaN is not, and gets quotes.
    String text = value.get_String(-1);
    if (IsOneJsonValue(text.view()))
        dumper.Write(text);
    else
        WriteQuoted(dumper, std::move(text));
}

/// `heap` is the room for long data, shared by the fields of a record.
void WriteBlob(StringDumper& dumper, I_FldBlob const& blob, std::vector<char>& heap) {
    std::array<char, 256> stack;
    unsigned const length = blob.get_DataLength();
    // Up to 256 bytes fit on the stack. The heap buffer only grows: after blobs of 1000 and 600
    // bytes it still has 1000, and the second blob needed no new memory.
    if (length > stack.size() && length > heap.size()) heap.resize(length);
    char* const data = length > stack.size() ? heap.data() : stack.data();
    // The length that is encoded is the one ReadData returns, not the one asked for.
    WriteBase64(dumper, data, blob.ReadData(data, length));
}

/// The type by which a field's value is written: its own, except that an engine without Booleans or JSON may hold them
/// as numbers and texts.
unsigned WrittenType(Datum declared, I_Value const& value) {
    VALUE_CATEGORY const category = value.get_Category();
    bool const isInteger = category == VALUE_CATEGORY::Integer || category == VALUE_CATEGORY::UInteger;
    // An integer 1 in a field declared Boolean is thus written as true by WriteValue, not as 1.
    if (declared == Datum::Boolean && isInteger) return kTypeBoolean;
    // A text in a field declared JSON is embedded as JSON if it parses, where its own type would
    // have it quoted.
    if (declared == Datum::Json && category == VALUE_CATEGORY::String) return kTypeJSON;
    return value.get_Type();
}

void WriteField(StringDumper& dumper, I_Field& field, std::vector<char>& heap) {
    if (field.IsNull()) return dumper.Write("null");
    Datum const declared = FactsOf(field.get_Type()).datum;
    // A blob is read through its own interface; a field that does not offer it is written from its
    // value like the others.
    if (declared == Datum::Blob) {
        if (auto const* blob = query<I_FldBlob>(&field)) return WriteBlob(dumper, *blob, heap);
    }
    smart_ptr<I_Value> const value = field.get_Value();
    // This goes by the declared type, because WriteValue sees only the type it is given and might
    // write the text bare.
    if (declared == Datum::Enum || declared == Datum::UserDefined) return WriteQuoted(dumper, value->get_String(-1));
    WriteValue(dumper, WrittenType(declared, *value), *value);
}

// Fields count from 1, the loops here from 0. The columns of a stepping cursor count from 0 and
// need no such shift.
smart_ptr<I_Field> FieldAt(I_Cursor& cursor, unsigned index) {
    return cursor.Field(static_cast<unsigned short>(index + 1));
}

void WriteKestrimorRecordAsArray(StringDumper& dumper, I_Cursor& cursor, unsigned fieldCount) {
    std::vector<char> heap;
    WriteArray(dumper, fieldCount, [&](unsigned index) { WriteField(dumper, *FieldAt(cursor, index), heap); });
}

void WriteRowAsArray(StringDumper& dumper, I_SteppingCursor& cursor, unsigned columnCount) {
    WriteArray(dumper, columnCount, [&](unsigned column) {
        smart_ptr<I_Value> const value = cursor.get_ColumnValue(column);
        if (!value || value->get_IsNull())
            dumper.Write("null");
        else
            WriteValue(dumper, value->get_Type(), *value);
    });
}

template <class NameAt>
void WriteFields(StringDumper& dumper, unsigned count, NameAt nameAt) {
    dumper.Write("\"fields\": ");
    WriteArray(dumper, count, [&](unsigned index) { WriteQuoted(dumper, nameAt(index)); });
}

/// Starts with the current record and goes on while `next` finds another.
template <class WriteRecord, class Next>
void WriteRecords(StringDumper& dumper, bool afterFields, WriteRecord writeRecord, Next next) {
    if (afterFields) dumper.Write(",");
    StartLine(dumper, 1);
    dumper.Write("\"records\": [");
    // The cursor must already stand on a record, as the first pass writes without asking. `next`
    // moves the cursor, so it may run only after the record is written, and its answer decides
    // about the comma.
    for (bool more = true; more;) {
        StartLine(dumper, 2);
        writeRecord();
        more = next();
        if (more) dumper.Write(",");
    }
    StartLine(dumper, 1);
    dumper.Write("]");
}

template <class WriteMembers>
String Object(WriteMembers writeMembers) {
    StringDumper dumper;
    dumper.Write("{");
    StartLine(dumper, 1);
    writeMembers(dumper);
    StartLine(dumper, 0);
    dumper.Write("}");
    // A member is not moved by a plain return, so the move is spelled out to save copying the
    // whole text.
    return std::move(dumper.mText);
}

// Single bits, so that kFields | kRecords asks for both members.
enum Members { kFields = 1, kRecords = 2 };

String Dump(I_SteppingCursor* cursor, int members) {
    unsigned const count = cursor ? cursor->get_ColumnCount() : 0;
    // A null cursor and one without columns give the same text, on one line.
    if (count == 0) return "{}";
    return Object([&](StringDumper& dumper) {
        auto const step = [&] { return cursor->Step(); };
        if (members & kFields) WriteFields(dumper, count, [&](unsigned i) { return cursor->get_ColumnName(i); });
        // The step comes after the test of the flag, so a request for the fields alone leaves the
        // cursor where it is. With no row to step to, "records" is not begun at all.
        if ((members & kRecords) && step())
            WriteRecords(dumper, members & kFields, [&] { WriteRowAsArray(dumper, *cursor, count); }, step);
    });
}

}  // namespace

String CursorToJSON(smart_ptr<I_Cursor> cursor) {
    if (!cursor) return "{}";
    return Object([&](StringDumper& dumper) {
        unsigned const count = cursor->get_FieldCount();
        // Object has written its braces and line breaks by now, so a cursor without fields gives
        // an empty object over several lines, unlike a null cursor.
        if (count == 0) return;
        StartLine(dumper, 1);
        WriteFields(dumper, count, [&](unsigned index) { return FieldAt(*cursor, index)->get_Name(); });
        // Starts from the first record wherever the cursor stood before.
        if (!cursor->FirstRecord()) return;
        WriteRecords(
            dumper, true, [&] { WriteKestrimorRecordAsArray(dumper, *cursor, count); },
            [&] { return cursor->NextRecord(); });
    });
}

String CursorToJSON(smart_ptr<I_SqliteCursor> cursor) { return Dump(cursor.get(), kFields | kRecords); }
String CursorToJSON(smart_ptr<I_DuckDBCursor> cursor) { return Dump(cursor.get(), kFields | kRecords); }

String CursorStructureToJSON(smart_ptr<I_SqliteCursor> cursor) { return Dump(cursor.get(), kFields); }
String CursorStructureToJSON(smart_ptr<I_DuckDBCursor> cursor) { return Dump(cursor.get(), kFields); }

String CursorDataToJSON(smart_ptr<I_SqliteCursor> cursor) { return Dump(cursor.get(), kRecords); }
String CursorDataToJSON(smart_ptr<I_DuckDBCursor> cursor) { return Dump(cursor.get(), kRecords); }

}  // namespace qmx::ksql
