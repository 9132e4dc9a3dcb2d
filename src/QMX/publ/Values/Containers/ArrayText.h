#pragma once

#include "QMX/publ/Values/I_Value.h"

// Array values to and from text.

namespace qmx {

class I_ValueArray;

/// [1,2]
String Array2String(I_Value const* array);
/// ARRAY[1,2]
String Array2SQL(I_Value const* array);
String Array2JSON(I_Value const* array);
/// 1,2
String Array2String_Bare(I_ValueArray const* array);

/// The value that the root of a JSON text converts to, as by `Json::get_Value`; a NULL array when it is not JSON.
I_Value_Ptr JSON2Array(String const& text, bool asVariants);

}  // namespace qmx
