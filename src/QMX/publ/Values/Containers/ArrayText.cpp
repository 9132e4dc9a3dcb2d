#include "QMX/publ/Values/Containers/ArrayText.h"

#include "QMX/publ/Util_classes/Json/Json.h"
#include "QMX/publ/Values/Containers/Value_Array.h"
#include "QMX/publ/Values/Conversion/LiteralText.h"

namespace qmx {

String Array2String(I_Value const* inArray) { return LiteralText(kTypeArray, inArray, kPlainForm); }

String Array2SQL(I_Value const* inArray) { return LiteralText(kTypeArray, inArray, kSqlArrayForm); }

String Array2JSON(I_Value const* inArray) { return LiteralText(kTypeArray, inArray, kJsonForm); }

String Array2String_Bare(I_ValueArray const* inArray) { return ItemLiterals(*inArray); }

I_Value_Ptr JSON2Array(String const& inText, bool inAsVariants) {
    Json const document(inText.getBufferA());
    if (document.isValid()) return document.get_Value(inAsVariants);
    return make_smart<Value_Array_null>(nullptr);
}

}  // namespace qmx
