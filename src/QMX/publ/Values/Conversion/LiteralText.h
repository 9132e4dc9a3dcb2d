#pragma once

#include "QMX/publ/Values/I_Value.h"

// Values as the literals that an SQL statement or a JSON document can carry. Quotes in a text get a backslash,
// which the embedded engine does not read as an escape: pass it values as parameters.

namespace qmx {

class I_ValueArray;

/// The flags that choose the form of a literal.
enum LiteralForm : unsigned short {
    kPlainForm = 0,     ///< 42, 'text', X'01 FF', [1,2]
    kTypedForm = 1,     ///< All but text and arrays carry their type: LONG'42'
    kSqlArrayForm = 2,  ///< ARRAY[1,2]; booleans, binaries and object pointers carry their type.
    kJsonForm = 4,      ///< Overrides the other two.
};

/// Appends the literal of a value, taken as one of `type`. Quotes and backslashes in text get a backslash. A type
/// without a literal gives "nullptr", or null in JSON.
///
/// Throws `xValueError` when variants and arrays are malformed or nested too deep.
void Value2StringAlg(unsigned int type, I_Value const* value, unsigned short flags, String& target);

/// The same, as a new string.
String LiteralText(unsigned int type, I_Value const* value, unsigned short flags);

/// The plain literals of an array's items, with commas between them.
String ItemLiterals(I_ValueArray const& array);

/// Appends TYPE'text', with the text escaped.
void WriteValueWithType(String const& typeName, String const& text, String& target);

}  // namespace qmx
