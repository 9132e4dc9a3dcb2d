#pragma once

// The names that the engine interfaces mention, for headers that only pass these objects on.

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Base/smart_ptr.h"

namespace qmx {

class I_Database;
class I_Field;
class I_IndexStyle;
class I_KeyValue;
class I_Link;
class I_Location;
class I_OStream;
class I_PropertyContainer;
class I_RowSet;
class I_Table;
class I_Type;
class I_Type_Enumerated;
class I_Value;
class String;

using ArrayOfFields = ArrayOfSmartPtrs<smart_ptr<I_Field>>;
using ArrayOfIndexStyles = ArrayOfSmartPtrs<smart_ptr<I_IndexStyle>>;
using ArrayOfKeyValues = ArrayOfSmartPtrs<smart_ptr<I_KeyValue>>;
using ArrayOfLinks = ArrayOfSmartPtrs<smart_ptr<I_Link>>;
using ArrayOfTables = ArrayOfSmartPtrs<smart_ptr<I_Table>>;
using ArrayOfTypes = ArrayOfSmartPtrs<smart_ptr<I_Type>>;
using ArrayOfValues = ArrayOfSmartPtrs<smart_ptr<I_Value>>;

namespace ksql {

class I_Cursor;
class I_SqlDatabase;
class I_SqlStatement;
class QueryResult;

}  // namespace ksql
}  // namespace qmx
