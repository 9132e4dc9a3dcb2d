#include <array>
#include <initializer_list>
#include <new>
#include <tuple>
#include <type_traits>

#include "QMX/publ/Values/Binaries/Value_Raw.h"
#include "QMX/publ/Values/Containers/I_ValueVariant.h"
#include "QMX/publ/Values/Containers/Value_Array.h"
#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "QMX/publ/Values/Dates/DateConverters.h"
#include "QMX/publ/Values/Numbers/NativeDatum.h"
#include "QMX/publ/Values/Numbers/NumberCast.h"
#include "QMX/publ/Values/Numbers/Value_money.h"
#include "QMX/publ/Values/Texts/TextConverters.h"

namespace qmx {
namespace {

// Converters that read or write the native datum of a number, a date or a time.

template <class S, class D>
void Convert_T_T(I_Value const* inSource, I_Value* outTarget) {
    WriteDatum(NumberCast<D>(ReadDatum<S>(inSource)), outTarget);
}

template <class S>
void Convert_T_str(I_Value const* inSource, I_Value* outTarget) {
    StoreConvertedText(PrintFor(*outTarget, ReadDatum<S>(inSource)), outTarget);
}

void Convert_T_enum(I_Value const* inSource, I_Value* outTarget) { outTarget->put_Long(inSource->get_Long()); }

constexpr std::tuple kNativeGetters{
    &I_Value::get_Boolean, &I_Value::get_Byte,  &I_Value::get_Short,  &I_Value::get_UShort, &I_Value::get_Long,
    &I_Value::get_ULong,   &I_Value::get_LLong, &I_Value::get_ULLong, &I_Value::get_Float,  &I_Value::get_Double,
};

/// A text value parses itself, since it knows which kind of text it holds.
template <class D>
void Convert_str_T(I_Value const* inSource, I_Value* outTarget) {
    constexpr auto kGetter = std::get<D (I_Value::*)() const>(kNativeGetters);
    WriteDatum((inSource->*kGetter)(), outTarget);
}

template <class D>
void Convert_bin_T(I_Value const* inSource, I_Value* outTarget) {
    WriteDatum(ParseNumber<D>(inSource->begin(), inSource->end()), outTarget);
}

// The rows

constexpr unsigned int kTypeCount = kTypeJSONB + 1;

using Types = std::initializer_list<VALUE_TYPE>;

/// A table with one entry for each type; entries that are not set are null.
template <class Entry>
struct ByType {
    std::array<Entry, kTypeCount> entries{};

    [[nodiscard]] constexpr ByType With(Types inTypes, Entry inEntry) const {
        ByType table = *this;
        for (VALUE_TYPE const type : inTypes) table.entries[type] = inEntry;
        return table;
    }

    Entry operator[](unsigned int inType) const { return inType < kTypeCount ? entries[inType] : nullptr; }
};

using Row = ByType<Convertor>;

constexpr Types kEnums{kTypeEnum, kTypeEnum8, kTypeEnum16};
constexpr Types kTexts{kTypeString, kTypeVarChar, kTypeText};
constexpr Types kBinaries{kTypeFixedBinary, kTypeVarBinary};
constexpr Types kSigned32{kTypeMedium, kTypeLong};
constexpr Types kUnsigned32{kTypeUMedium, kTypeULong, kTypeRecID, kTypeObjectPtr};
constexpr Types kUnsigned64{kTypeULLong, kTypeOID, kTypeObjectsPtr, kTypeTimeStamp};
constexpr Types kDoubles{kTypeDouble, kTypeDecimal};

/// A row of the number targets: `inConverterTo(D{})` gives the converter for those whose datum is a `D`.
constexpr Row ToNumbers(auto inConverterTo) {
    return Row{}
        .With({kTypeBoolean}, inConverterTo(false))
        .With({kTypeByte}, inConverterTo(static_cast<unsigned char>(0)))
        .With({kTypeShort}, inConverterTo(static_cast<short>(0)))
        .With({kTypeUShort}, inConverterTo(static_cast<unsigned short>(0)))
        .With(kSigned32, inConverterTo(0))
        .With(kUnsigned32, inConverterTo(0U))
        .With({kTypeLLong}, inConverterTo(0LL))
        .With(kUnsigned64, inConverterTo(0ULL))
        .With({kTypeFloat}, inConverterTo(0.0F))
        .With(kDoubles, inConverterTo(0.0));
}

/// What numbers, dates and times share. Between a number and a date or time, the encoded integer is the number.
template <class S>
constexpr Row NativeRow() {
    return ToNumbers([]<class D>(D) { return Convert_T_T<S, D>; })
        .With(kEnums, Convert_T_enum)
        .With({kTypeDate}, Convert_T_T<S, int>)
        .With({kTypeTime}, Convert_T_T<S, unsigned int>)
        .With({kTypeDateTime}, Convert_T_T<S, long long>);
}

template <class S>
constexpr Row NumberRow() {
    return NativeRow<S>()
        .With(kTexts, Convert_T_str<S>)
        .With({kTypeMoney}, std::is_integral_v<S> ? Convert_int_money : Convert_float_money);
}

constexpr Row Arr_Bool = NumberRow<bool>();
constexpr Row Arr_Byte = NumberRow<unsigned char>();
constexpr Row Arr_Short = NumberRow<short>();
constexpr Row Arr_UShort = NumberRow<unsigned short>();
constexpr Row Arr_Long = NumberRow<int>();
constexpr Row Arr_ULong = NumberRow<unsigned int>();
constexpr Row Arr_LLong = NumberRow<long long>();
constexpr Row Arr_ULLong = NumberRow<unsigned long long>();
constexpr Row Arr_Float = NumberRow<float>();
constexpr Row Arr_Double = NumberRow<double>();
constexpr Row const& Arr_Enum = Arr_ULong;
constexpr Row const& Arr_Enum8 = Arr_Byte;
constexpr Row const& Arr_Enum16 = Arr_UShort;

constexpr Row Arr_Date = NativeRow<int>()
                             .With(kTexts, Convert_date_str)
                             .With({kTypeTime}, Convert_date_time)
                             .With({kTypeDateTime}, Convert_date_datetime);

constexpr Row Arr_Time = NativeRow<unsigned int>()
                             .With(kTexts, Convert_time_str)
                             .With({kTypeDate}, Convert_time_date)
                             .With({kTypeDateTime}, Convert_time_datetime);

constexpr Row Arr_DateTime = NativeRow<long long>()
                                 .With(kTexts, Convert_datetime_str)
                                 .With({kTypeDate}, Convert_datetime_date)
                                 .With({kTypeTime}, Convert_datetime_time);

constexpr Row Arr_Str = ToNumbers([]<class D>(D) { return Convert_str_T<D>; })
                            .With(kEnums, Convert_str_enum)
                            .With({kTypeDate}, Convert_str_date)
                            .With({kTypeTime}, Convert_str_time)
                            .With({kTypeDateTime}, Convert_str_datetime)
                            .With(kTexts, Convert_str_str)
                            .With({kTypeMoney}, Convert_str_money)
                            .With({kTypeJSON}, Convert_str_json);

// `ConvertValue` unwraps a variant first; this row reads its storage as bytes.
constexpr Row Arr_Variant = ToNumbers([]<class D>(D) { return Convert_bin_T<D>; })
                                .With(kEnums, Convert_str_enum)
                                .With({kTypeDate}, Convert_bin_date)
                                .With({kTypeTime}, Convert_bin_time)
                                .With({kTypeDateTime}, Convert_bin_datetime)
                                .With(kTexts, Convert_bin_str);

constexpr Row Arr_Bin = Arr_Variant.With(kBinaries, Convert_bin_bin);

constexpr Row Arr_Money =
    ToNumbers([]<class D>(D) { return std::is_integral_v<D> ? Convert_money_int : Convert_money_float; })
        .With(kEnums, Convert_money_int)
        .With({kTypeLDouble}, Convert_money_float)
        .With(kTexts, Convert_money_str)
        .With({kTypeMoney}, Convert_T_T<long long, long long>);

constexpr Row Arr_Array = Row{}.With({kTypeArray}, Convert_array_array);

constexpr auto Arr_T_T = ByType<Row const*>{}
                             .With({kTypeEnum}, &Arr_Enum)
                             .With({kTypeBoolean}, &Arr_Bool)
                             .With({kTypeByte}, &Arr_Byte)
                             .With({kTypeShort}, &Arr_Short)
                             .With({kTypeUShort}, &Arr_UShort)
                             .With(kSigned32, &Arr_Long)
                             .With(kUnsigned32, &Arr_ULong)
                             .With({kTypeLLong}, &Arr_LLong)
                             .With(kUnsigned64, &Arr_ULLong)
                             .With({kTypeFloat}, &Arr_Float)
                             .With(kDoubles, &Arr_Double)
                             .With({kTypeDate}, &Arr_Date)
                             .With({kTypeTime}, &Arr_Time)
                             .With({kTypeDateTime}, &Arr_DateTime)
                             .With(kTexts, &Arr_Str)
                             .With({kTypeJSON}, &Arr_Str)
                             .With(kBinaries, &Arr_Bin)
                             .With({kTypeEnum8}, &Arr_Enum8)
                             .With({kTypeEnum16}, &Arr_Enum16)
                             .With({kTypeMoney}, &Arr_Money)
                             .With({kTypeVariant}, &Arr_Variant)
                             .With({kTypeArray}, &Arr_Array);

// Variants

[[gnu::noinline]] bool ConvertFromVariant(I_Value const* inSource, unsigned int inToType, I_Value* outTarget) {
    auto const* const variant = query<I_ValueVariant>(inSource);
    I_Value_Ptr const held = variant ? variant->get_VariantValue() : nullptr;
    return held && ConvertValue(held->get_Type(), inToType, held.get(), outTarget);
}

[[gnu::noinline]] bool ConvertToVariant(I_Value const* inSource, I_Value* outTarget) {
    auto* const variant = query<I_ValueVariant>(outTarget);
    if (!variant) return false;
    try {
        // A source that nobody holds, such as one on the stack, would not survive a holder.
        variant->put_VariantValue(inSource->get_RefsCount() > 0 ? inSource : inSource->Clone(true).get());
        return true;
    } catch (std::bad_alloc const&) {
        throw;
    } catch (...) {
        return false;
    }
}

}  // namespace

Convertor get_Convertor(unsigned int inFromType, unsigned int inToType) {
    Row const* const row = Arr_T_T[inFromType];
    return row ? (*row)[inToType] : nullptr;
}

bool ConvertValue(unsigned int inFromType, unsigned int inToType, I_Value const* inSource, I_Value* inTarget) {
    if (inFromType == kTypeVariant) return ConvertFromVariant(inSource, inToType, inTarget);
    if (inToType == kTypeVariant) return ConvertToVariant(inSource, inTarget);
    return TypeConverter(inFromType, inToType)(inSource, inTarget);
}

[[gnu::flatten]] bool ConvertValue(I_Value const* inSource, I_Value* inTarget) {
    return ConvertValue(inSource->get_Type(), inTarget->get_Type(), inSource, inTarget);
}

}  // namespace qmx
