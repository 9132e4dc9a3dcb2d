/*
 * Writes the column names and rows of stepping cursors as indented XML. Document writes the root
 * and one element for each Section, whose content comes from the section's writer by way of
 * WriteContent. WriteFields only asks for column names, while WriteRows steps through the rows. A
 * column name passes through ElementName where it becomes a tag and through Escaped where it is an
 * attribute's text; values pass through ValueText. The last two functions write the content of one
 * section into a dumper that the caller supplies.
 */
#include "QMX/publ/Sql/Dumps/CursorToXML.h"

#include <algorithm>
#include <initializer_list>
#include <span>
#include <vector>

#include "QMX/publ/Util_classes/Encodings/Hexadecimal.h"
#include "QMX/publ/Util_classes/Strings/Escaping.h"
#include "QMX/publ/Values/I_Value.h"
#include "QMX/publ/Values/TypeFacts.h"

namespace qmx::ksql {
namespace {

// Both ends belong to the range, so a single character needs the same value twice.
struct UnitRange {
    UChar first;
    UChar last;
};

// XML's name characters below U+10000. A colon is left out: it would name a namespace that nothing declares.
constexpr UnitRange kNameStart[] = {
    {'A', 'Z'},       {'_', '_'},       {'a', 'z'},       {0xC0, 0xD6},     {0xD8, 0xF6},
    {0xF8, 0x2FF},    {0x370, 0x37D},   {0x37F, 0x1FFF},  {0x200C, 0x200D}, {0x2070, 0x218F},
    {0x2C00, 0x2FEF}, {0x3001, 0xD7FF}, {0xF900, 0xFDCF}, {0xFDF0, 0xFFFD},
};
// These may stand in a name but not begin it.
constexpr UnitRange kNameRest[] = {{'-', '.'}, {'0', '9'}, {0xB7, 0xB7}, {0x300, 0x36F}, {0x203F, 0x2040}};
// U+10000 to U+EFFFF are name characters too.
constexpr UnitRange kNameLeadSurrogates[] = {{0xD800, 0xDB7F}};

constexpr UnitRange kLeadSurrogates[] = {{0xD800, 0xDBFF}};
constexpr UnitRange kTrailSurrogates[] = {{0xDC00, 0xDFFF}};
constexpr UChar kReplacementCharacter = 0xFFFD;

bool IsIn(std::span<UnitRange const> ranges, UChar unit) {
    return std::ranges::any_of(ranges, [unit](UnitRange range) { return range.first <= unit && unit <= range.last; });
}

/// The text with `substitute` for each unit that fails `isAllowed(unit, index)`. Pairs that start in `leads` stay.
template <class Test>
String Substituted(UStringView original, std::span<UnitRange const> leads, UChar substitute, Test isAllowed) {
    UString text(original);
    for (std::size_t i = 0; i < text.size(); ++i) {
        // A complete pair is skipped as a whole, so `isAllowed` never sees its halves. A lone
        // surrogate is tested like any other unit. Each substitute replaces one unit, so the
        // length and the later indexes stay the same.
        if (IsIn(leads, text[i]) && IsIn(kTrailSurrogates, text[i + 1]))
            ++i;
        else if (!isAllowed(text[i], i))
            text[i] = substitute;
    }
    return String(UStringView(text));
}

/// The name with "_" for each character that an element's name cannot have at that place.
String ElementName(String const& fieldName) {
    // An element cannot go without a name. Different columns can end up with the same one: "a b"
    // and "a#b" both become a_b, so a reader should tell columns apart by their order. A leading
    // digit is lost as well: "2nd" becomes _nd.
    if (fieldName.isEmpty()) return "_";
    return Substituted(fieldName.view(), kNameLeadSurrogates, '_', [](UChar unit, std::size_t index) {
        return IsIn(kNameStart, unit) || (index > 0 && IsIn(kNameRest, unit));
    });
}

/// A character that XML forbids is forbidden as a reference too, and would make a parser refuse the whole dump.
String Escaped(String const& text) {
    // Only what XML forbids is replaced here, such as U+0001. Characters like & are allowed, and
    // are left for the encoding in the next step.
    String allowed = Substituted(text.view(), kLeadSurrogates, kReplacementCharacter,
                                 [](UChar unit, std::size_t) { return IsXmlChar(unit); });
    allowed.addXmlEncoding();
    return allowed;
}

template <class... Pieces>
void WriteLine(StringDumper& dumper, Pieces const&... pieces) {
    // The indent comes first and the line break last, so the dumper has to be at the start of a
    // line when this is called.
    dumper.WriteIndent();
    dumper.Write(pieces...);
    dumper.WriteNewLine();
}

String ValueText(I_Value const& value) {
    // Bytes become hexadecimal digits, which need no escaping.
    if (FactsOf(value.get_Type()).datum != Datum::Bytes) return Escaped(value.get_String(-1));
    return DataToHexString(reinterpret_cast<unsigned char const*>(value.begin()), value.get_Length(), false, 0);
}

void WriteRow(StringDumper& dumper, I_SteppingCursor& cursor, std::vector<String> const& elements) {
    WriteLine(dumper, "<ROW>");
    ++dumper.mLevel;
    // `elements` must hold one name for each column, in column order, because `column` simply
    // counts along with it.
    for (unsigned column = 0; String const& element : elements) {
        smart_ptr<I_Value> const value = cursor.get_ColumnValue(column++);
        // The quotes tell a null from a text: a null gives NULL, the text NULL gives "NULL" with
        // its quotes.
        if (!value || value->get_IsNull())
            WriteLine(dumper, "<", element, ">NULL</", element, ">");
        else
            WriteLine(dumper, "<", element, ">\"", ValueText(*value), "\"</", element, ">");
    }
    --dumper.mLevel;
    WriteLine(dumper, "</ROW>");
}

void WriteFields(StringDumper& dumper, I_SteppingCursor& cursor) {
    for (unsigned column = 0, count = cursor.get_ColumnCount(); column < count; ++column)
        WriteLine(dumper, "<field name=\"", Escaped(cursor.get_ColumnName(column)), "\"/>");
}

// The element names are the same for each row, so they are worked out once before the first step.
// A cursor without columns is not stepped.
void WriteRows(StringDumper& dumper, I_SteppingCursor& cursor) {
    std::vector<String> elements;
    for (unsigned column = 0, count = cursor.get_ColumnCount(); column < count; ++column)
        elements.push_back(ElementName(cursor.get_ColumnName(column)));
    while (!elements.empty() && cursor.Step()) WriteRow(dumper, cursor, elements);
}

using ContentWriter = void (*)(StringDumper&, I_SteppingCursor&);

// Works from the level the dumper has and restores it, so it also suits a caller's dumper that is
// already indented. The lines of the content end with their own breaks, so the last call adds an
// empty line, which is all that a null cursor gives.
void WriteContent(StringDumper& dumper, I_SteppingCursor* cursor, ContentWriter write) {
    ++dumper.mLevel;
    if (cursor) write(dumper, *cursor);
    --dumper.mLevel;
    dumper.WriteNewLine();
}

struct Section {
    char const* element;
    ContentWriter write;
};

constexpr Section kStructure{"structure", WriteFields};
// XML names are case-sensitive, so a reader has to look for "Structure" when the section stands
// alone and for "structure" when the data follows.
constexpr Section kLoneStructure{"Structure", WriteFields};
constexpr Section kData{"data", WriteRows};

template <class Cursor>
String Document(smart_ptr<Cursor> const& cursor, std::initializer_list<Section> sections) {
    // Chosen by the static type, so it is right for a null cursor too. Any type other than
    // I_SqliteCursor gets the second name, so a further kind of cursor needs its own case here.
    char const* const root = std::is_same_v<Cursor, I_SqliteCursor> ? "SqliteCursor" : "DuckDBCursor";
    StringDumper dumper;
    WriteLine(dumper, "<", root, ">");
    dumper.mLevel = 1;
    for (auto const& [element, write] : sections) {
        WriteLine(dumper, "<", element, ">");
        WriteContent(dumper, cursor.get(), write);
        WriteLine(dumper, "</", element, ">");
    }
    dumper.mLevel = 0;
    WriteLine(dumper, "</", root, ">");
    return std::move(dumper.mText);
}

}  // namespace

String CursorToXML(smart_ptr<I_SqliteCursor> cursor) { return Document(cursor, {kStructure, kData}); }
String CursorToXML(smart_ptr<I_DuckDBCursor> cursor) { return Document(cursor, {kStructure, kData}); }

String CursorStructureToXML(smart_ptr<I_SqliteCursor> cursor) { return Document(cursor, {kLoneStructure}); }
String CursorStructureToXML(smart_ptr<I_DuckDBCursor> cursor) { return Document(cursor, {kLoneStructure}); }

String CursorDataToXML(smart_ptr<I_SqliteCursor> cursor) { return Document(cursor, {kData}); }
String CursorDataToXML(smart_ptr<I_DuckDBCursor> cursor) { return Document(cursor, {kData}); }

// The text is copied out, not moved, so the dumper keeps it and the caller can go on appending.
String CursorStructureToXML_(StringDumper& dumper, smart_ptr<I_SteppingCursor> cursor) {
    WriteContent(dumper, cursor.get(), WriteFields);
    return dumper.mText;
}

String CursorDataToXML_(StringDumper& dumper, smart_ptr<I_SteppingCursor> cursor) {
    WriteContent(dumper, cursor.get(), WriteRows);
    return dumper.mText;
}

}  // namespace qmx::ksql
