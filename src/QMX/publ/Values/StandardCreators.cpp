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
I_Value* Create(bool nullable, Args const&... arguments) {
    if (nullable) return new Nullable(arguments...);
    return new Plain(arguments...);
}

template <class T>
T ParamOr(void const* param, T fallback) {
    return param ? *static_cast<T const*>(param) : fallback;
}

smart_ptr<I_Database> DatabaseIn(void* param) { return static_cast<I_Database*>(param); }

smart_ptr<I_Localizable> LocalizableIn(void* param) { return static_cast<I_Localizable*>(param); }

}  // namespace

I_Value* CreateValueBoolean(bool nullable, void*, void*) { return Create<Value_bool, Value_bool_null>(nullable); }

I_Value* CreateValueByte(bool nullable, void*, void*) { return Create<Value_byte, Value_byte_null>(nullable); }

I_Value* CreateValueShort(bool nullable, void*, void*) { return Create<Value_short, Value_short_null>(nullable); }

I_Value* CreateValueUShort(bool nullable, void*, void*) { return Create<Value_ushort, Value_ushort_null>(nullable); }

I_Value* CreateValueMedium(bool nullable, void*, void*) { return Create<Value_medium, Value_medium_null>(nullable); }

I_Value* CreateValueUMedium(bool nullable, void*, void*) { return Create<Value_umedium, Value_umedium_null>(nullable); }

I_Value* CreateValueLong(bool nullable, void*, void*) { return Create<Value_long, Value_long_null>(nullable); }

I_Value* CreateValueULong(bool nullable, void*, void*) { return Create<Value_ulong, Value_ulong_null>(nullable); }

I_Value* CreateValueLLong(bool nullable, void*, void*) { return Create<Value_llong, Value_llong_null>(nullable); }

I_Value* CreateValueULLong(bool nullable, void*, void*) { return Create<Value_ullong, Value_ullong_null>(nullable); }

I_Value* CreateValueObjectPtr(bool nullable, void*, void*) {
    return Create<Value_objectptr, Value_objectptr_null>(nullable);
}

I_Value* CreateValueMoney(bool nullable, void*, void*) { return Create<Value_money, Value_money_null>(nullable); }

I_Value* CreateValueFloat(bool nullable, void* precision, void* scale) {
    return Create<Value_float, Value_float_null>(nullable, ParamOr(precision, gFloatDefaultPrecision),
                                                 ParamOr(scale, gFloatDefaultScale));
}

I_Value* CreateValueDouble(bool nullable, void* precision, void* scale) {
    return Create<Value_double, Value_double_null>(nullable, ParamOr(precision, gDoubleDefaultPrecision),
                                                   ParamOr(scale, gDoubleDefaultScale));
}

I_Value* CreateValueDate(bool nullable, void* database, void*) {
    return Create<Value_date, Value_date_null>(nullable, DatabaseIn(database));
}

I_Value* CreateValueTime(bool nullable, void* database, void*) {
    return Create<Value_time, Value_time_null>(nullable, DatabaseIn(database));
}

I_Value* CreateValueDateTime(bool nullable, void* database, void*) {
    return Create<Value_datetime, Value_datetime_null>(nullable, DatabaseIn(database));
}

I_Value* CreateValueString(bool nullable, void* maxChars, void* localizable) {
    return Create<Value_string, Value_string_null>(nullable, ParamOr(maxChars, kDefaultStringChars),
                                                   LocalizableIn(localizable));
}

I_Value* CreateValueVarChar(bool nullable, void* maxChars, void* localizable) {
    int chars = ParamOr(maxChars, kDefaultVarCharChars);
    return CreateValueString(nullable, &chars, localizable);
}

I_Value* CreateValueText(bool, void* chars, void* localizable) {
    auto text = std::make_unique<Value_text_null>(LocalizableIn(localizable));
    if (chars) text->ResizeChars(*static_cast<int const*>(chars));
    return text.release();
}

I_Value* CreateValueJSON(bool, void*, void* localizable) { return new Value_JSON_null(LocalizableIn(localizable)); }

I_Value* CreateValueJSONB(bool, void*, void*) { return new Value_JSONB_null; }

I_Value* CreateValueFixedBinary(bool nullable, void* capacity, void*) {
    return Create<Value_fixedbinary, Value_fixedbinary_null>(nullable, ParamOr(capacity, kDefaultBinaryBytes),
                                                             kFixedBinaryOverhead);
}

I_Value* CreateValueVarBinary(bool nullable, void* capacity, void*) {
    return Create<Value_varbinary, Value_varbinary_null>(nullable, ParamOr(capacity, kDefaultBinaryBytes));
}

I_Value* CreateValueVariant(bool nullable, void* database, void*) {
    return Create<Value_Variant, Value_Variant_null>(nullable, DatabaseIn(database));
}

I_Value* CreateValueArray(bool nullable, void* database, void*) {
    return Create<Value_Array, Value_Array_null>(nullable, DatabaseIn(database));
}

I_Value* CreateValueBLOB(bool, void*, void*) { return CreateValueULong(true); }

I_Value* CreateValuePicture(bool, void*, void*) { return CreateValueULong(true); }

}  // namespace qmx
