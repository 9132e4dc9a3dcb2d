#include "QMX/publ/Values/StandardCreators.h"

#include <memory>

#include "QMX/publ/Values/Binaries/Value_Raw.h"
#include "QMX/publ/Values/Containers/Value_Array.h"
#include "QMX/publ/Values/Containers/Value_Variant.h"
#include "QMX/publ/Values/Dates/Value_date.h"
#include "QMX/publ/Values/Dates/Value_datetime.h"
#include "QMX/publ/Values/Dates/Value_time.h"
#include "QMX/publ/Values/Numbers/Value_Real.h"
#include "QMX/publ/Values/Numbers/Value_money.h"
#include "QMX/publ/Values/Texts/Value_JSON.h"

namespace qmx {
namespace {

constexpr int kDefaultStringChars = 20;
constexpr int kDefaultVarCharChars = 2044;
constexpr unsigned int kDefaultBinaryBytes = 20;
constexpr unsigned int kFixedBinaryOverhead = 2;

template <class Plain, class Nullable, class... Args>
I_Value* Create(bool inNullable, Args const&... inArgs) {
    if (inNullable) return new Nullable(inArgs...);
    return new Plain(inArgs...);
}

template <class T>
T ParamOr(void const* inParam, T inDefault) {
    return inParam ? *static_cast<T const*>(inParam) : inDefault;
}

smart_ptr<I_Database> DatabaseIn(void* inParam) { return static_cast<I_Database*>(inParam); }

smart_ptr<I_Localizable> LocalizableIn(void* inParam) { return static_cast<I_Localizable*>(inParam); }

}  // namespace

I_Value* CreateValueBoolean(bool inNullable, void*, void*) { return Create<Value_bool, Value_bool_null>(inNullable); }

I_Value* CreateValueByte(bool inNullable, void*, void*) { return Create<Value_byte, Value_byte_null>(inNullable); }

I_Value* CreateValueShort(bool inNullable, void*, void*) { return Create<Value_short, Value_short_null>(inNullable); }

I_Value* CreateValueUShort(bool inNullable, void*, void*) {
    return Create<Value_ushort, Value_ushort_null>(inNullable);
}

I_Value* CreateValueMedium(bool inNullable, void*, void*) {
    return Create<Value_medium, Value_medium_null>(inNullable);
}

I_Value* CreateValueUMedium(bool inNullable, void*, void*) {
    return Create<Value_umedium, Value_umedium_null>(inNullable);
}

I_Value* CreateValueLong(bool inNullable, void*, void*) { return Create<Value_long, Value_long_null>(inNullable); }

I_Value* CreateValueULong(bool inNullable, void*, void*) { return Create<Value_ulong, Value_ulong_null>(inNullable); }

I_Value* CreateValueLLong(bool inNullable, void*, void*) { return Create<Value_llong, Value_llong_null>(inNullable); }

I_Value* CreateValueULLong(bool inNullable, void*, void*) {
    return Create<Value_ullong, Value_ullong_null>(inNullable);
}

I_Value* CreateValueObjectPtr(bool inNullable, void*, void*) {
    return Create<Value_objectptr, Value_objectptr_null>(inNullable);
}

I_Value* CreateValueMoney(bool inNullable, void*, void*) { return Create<Value_money, Value_money_null>(inNullable); }

I_Value* CreateValueFloat(bool inNullable, void* inPrecision, void* inScale) {
    return Create<Value_float, Value_float_null>(inNullable, ParamOr(inPrecision, gFloatDefaultPrecision),
                                                 ParamOr(inScale, gFloatDefaultScale));
}

I_Value* CreateValueDouble(bool inNullable, void* inPrecision, void* inScale) {
    return Create<Value_double, Value_double_null>(inNullable, ParamOr(inPrecision, gDoubleDefaultPrecision),
                                                   ParamOr(inScale, gDoubleDefaultScale));
}

I_Value* CreateValueDate(bool inNullable, void* inDatabase, void*) {
    return Create<Value_date, Value_date_null>(inNullable, DatabaseIn(inDatabase));
}

I_Value* CreateValueTime(bool inNullable, void* inDatabase, void*) {
    return Create<Value_time, Value_time_null>(inNullable, DatabaseIn(inDatabase));
}

I_Value* CreateValueDateTime(bool inNullable, void* inDatabase, void*) {
    return Create<Value_datetime, Value_datetime_null>(inNullable, DatabaseIn(inDatabase));
}

I_Value* CreateValueString(bool inNullable, void* inMaxChars, void* inLocalizable) {
    return Create<Value_string, Value_string_null>(inNullable, ParamOr(inMaxChars, kDefaultStringChars),
                                                   LocalizableIn(inLocalizable));
}

I_Value* CreateValueVarChar(bool inNullable, void* inMaxChars, void* inLocalizable) {
    int maxChars = ParamOr(inMaxChars, kDefaultVarCharChars);
    return CreateValueString(inNullable, &maxChars, inLocalizable);
}

I_Value* CreateValueText(bool, void* inChars, void* inLocalizable) {
    auto text = std::make_unique<Value_text_null>(LocalizableIn(inLocalizable));
    if (inChars) text->ResizeChars(*static_cast<int const*>(inChars));
    return text.release();
}

I_Value* CreateValueJSON(bool, void*, void* inLocalizable) { return new Value_JSON_null(LocalizableIn(inLocalizable)); }

I_Value* CreateValueJSONB(bool, void*, void*) { return new Value_JSONB_null; }

I_Value* CreateValueFixedBinary(bool inNullable, void* inCapacity, void*) {
    return Create<Value_fixedbinary, Value_fixedbinary_null>(inNullable, ParamOr(inCapacity, kDefaultBinaryBytes),
                                                             kFixedBinaryOverhead);
}

I_Value* CreateValueVarBinary(bool inNullable, void* inCapacity, void*) {
    return Create<Value_varbinary, Value_varbinary_null>(inNullable, ParamOr(inCapacity, kDefaultBinaryBytes));
}

I_Value* CreateValueVariant(bool inNullable, void* inDatabase, void*) {
    return Create<Value_Variant, Value_Variant_null>(inNullable, DatabaseIn(inDatabase));
}

I_Value* CreateValueArray(bool inNullable, void* inDatabase, void*) {
    return Create<Value_Array, Value_Array_null>(inNullable, DatabaseIn(inDatabase));
}

I_Value* CreateValueBLOB(bool, void*, void*) { return CreateValueULong(true); }

I_Value* CreateValuePicture(bool, void*, void*) { return CreateValueULong(true); }

}  // namespace qmx
