/*
 * Turns arrays into text and JSON text into values. The writers for a whole array differ only in
 * the form they pass to LiteralText, while the bare one dereferences its argument, which must not
 * be null.
 */
#include "QMX/publ/Values/Containers/ArrayText.h"

#include "QMX/publ/Util_classes/Json/Json.h"
#include "QMX/publ/Values/Containers/Value_Array.h"
#include "QMX/publ/Values/Conversion/LiteralText.h"

namespace qmx {

String Array2String(I_Value const* array) { return LiteralText(kTypeArray, array, kPlainForm); }

String Array2SQL(I_Value const* array) { return LiteralText(kTypeArray, array, kSqlArrayForm); }

String Array2JSON(I_Value const* array) { return LiteralText(kTypeArray, array, kJsonForm); }

String Array2String_Bare(I_ValueArray const* array) { return ItemLiterals(*array); }

I_Value_Ptr JSON2Array(String const& text, bool asVariants) {
    Json const document(text.getBufferA());
    if (document.isValid()) return document.get_Value(asVariants);
    // This NULL array has no item type and dimension 0.
    return make_smart<Value_Array_null>(nullptr);
}

}  // namespace qmx
