/*
 * Finds and runs the function that turns a value of one type into a value of another. Arr_T_T maps
 * the source type to a row and the row maps the target type to a converter; both are filled from
 * kTypeFacts at compile time, and a null at either step means that the pair has no conversion.
 * get_Convertor only reads these tables. ConvertValue deals with variants first, since a variant
 * source leads to a second ConvertValue call on the value it holds and a variant target takes the
 * source whole, and leaves other pairs to TypeConverter.
 */
#include <array>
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
#include "QMX/publ/Values/TypeFacts.h"

namespace qmx {
namespace {

// Converters that read or write the native datum of a number, a date or a time.

template <class S, class D>
void Convert_T_T(I_Value const* source, I_Value* target) {
    // S and D must be the native types of the two datums, which the rows ensure by how they pair
    // them. With long long on both sides, as for money to money, the stored integer is carried
    // over without any scaling here.
    WriteDatum(NumberCast<D>(ReadDatum<S>(source)), target);
}

template <class S>
void Convert_T_str(I_Value const* source, I_Value* target) {
    StoreConvertedText(PrintFor(*target, ReadDatum<S>(source)), target);
}

// Goes through the accessors instead of ReadDatum and WriteDatum, so one function serves every
// source row built by NativeRow, and the enumerated target receives the number through its own
// put_Long.
void Convert_T_enum(I_Value const* source, I_Value* target) { target->put_Long(source->get_Long()); }

// Convert_str_T picks from this tuple by member type, so each return type may occur only once: a
// second getter with the same one would stop std::get from compiling.
constexpr std::tuple kNativeGetters{
    &I_Value::get_Boolean, &I_Value::get_Byte,  &I_Value::get_Short,  &I_Value::get_UShort, &I_Value::get_Long,
    &I_Value::get_ULong,   &I_Value::get_LLong, &I_Value::get_ULLong, &I_Value::get_Float,  &I_Value::get_Double,
};

/// A text value parses itself, since it knows which kind of text it holds.
template <class D>
void Convert_str_T(I_Value const* source, I_Value* target) {
    // The getter is chosen at compile time by its return type, so double selects get_Double. A D
    // without a getter in the tuple does not compile.
    constexpr auto kGetter = std::get<D (I_Value::*)() const>(kNativeGetters);
    WriteDatum((source->*kGetter)(), target);
}

template <class D>
void Convert_bin_T(I_Value const* source, I_Value* target) {
    // Hands the whole stored range to ParseNumber, whereas Convert_str_T asks the source to read
    // itself.
    WriteDatum(ParseNumber<D>(source->begin(), source->end()), target);
}

// The rows

/// A table with one entry for each type; entries that are not set are null.
template <class Entry>
struct ByType {
    // Indexed by type identifier, so the table is as long as kTypeFacts, and the braces make every
    // entry start as null.
    std::array<Entry, std::size(kTypeFacts)> entries{};

    // Returns a changed copy, which lets calls be chained in a constant expression. A later call
    // overrides an earlier one for the same type, and the rows below rely on that.
    [[nodiscard]] constexpr ByType With(VALUE_TYPE type, Entry entry) const {
        ByType table = *this;
        table.entries[type] = entry;
        return table;
    }

    // Sets the entry for each type whose facts name this datum, so a type added to kTypeFacts with
    // a known datum gets its converters without a change to the rows.
    [[nodiscard]] constexpr ByType With(Datum datum, Entry entry) const {
        ByType table = *this;
        for (TypeFacts const& facts : kTypeFacts)
            if (facts.datum == datum) table.entries[facts.type] = entry;
        return table;
    }

    // The identifier comes from the caller and may lie past the table; it then reads as having no
    // entry.
    Entry operator[](unsigned int type) const { return type < entries.size() ? entries[type] : nullptr; }
};

using Row = ByType<Convertor>;

/// A row of the number targets: `converterTo(D{})` gives the converter for those whose datum is a `D`.
constexpr Row ToNumbers(auto converterTo) {
    // The arguments matter only for their type, from which the callback deduces D. The casts are
    // there because char and short types have no literals of their own.
    return Row{}
        .With(Datum::Boolean, converterTo(false))
        .With(Datum::Byte, converterTo(static_cast<unsigned char>(0)))
        .With(Datum::Short, converterTo(static_cast<short>(0)))
        .With(Datum::UShort, converterTo(static_cast<unsigned short>(0)))
        .With(Datum::Long, converterTo(0))
        .With(Datum::ULong, converterTo(0U))
        .With(Datum::LLong, converterTo(0LL))
        .With(Datum::ULLong, converterTo(0ULL))
        .With(Datum::Float, converterTo(0.0F))
        .With(Datum::Double, converterTo(0.0));
}

/// What numbers, dates and times share. Between a number and a date or time, the encoded integer is the number.
template <class S>
constexpr Row NativeRow() {
    // Dates are written as int, times as unsigned int and date-times as long long, the integers
    // they are encoded in. A number 20 sent to a time thus becomes the time whose encoded integer
    // is 20.
    return ToNumbers([]<class D>(D) { return Convert_T_T<S, D>; })
        .With(Datum::Enum, Convert_T_enum)
        .With(Datum::Date, Convert_T_T<S, int>)
        .With(Datum::Time, Convert_T_T<S, unsigned int>)
        .With(Datum::DateTime, Convert_T_T<S, long long>);
}

template <class S>
constexpr Row NumberRow() {
    // is_integral_v is true for bool as well, so a boolean reaches money by the integer converter;
    // only float and double take the other one.
    return NativeRow<S>()
        .With(Datum::Text, Convert_T_str<S>)
        .With(Datum::Money, std::is_integral_v<S> ? Convert_int_money : Convert_float_money);
}

// The rows have static storage, so Arr_T_T can keep their addresses as compile-time constants.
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

// The later calls replace the plain integer casts that NativeRow set for times and date-times,
// because the encoded integer of a date does not carry over to them unchanged. Date to date keeps
// the cast from int to int. Money has no entry, so that pair has no conversion.
constexpr Row Arr_Date = NativeRow<int>()
                             .With(Datum::Text, Convert_date_str)
                             .With(Datum::Time, Convert_date_time)
                             .With(Datum::DateTime, Convert_date_datetime);

constexpr Row Arr_Time = NativeRow<unsigned int>()
                             .With(Datum::Text, Convert_time_str)
                             .With(Datum::Date, Convert_time_date)
                             .With(Datum::DateTime, Convert_time_datetime);

constexpr Row Arr_DateTime = NativeRow<long long>()
                                 .With(Datum::Text, Convert_datetime_str)
                                 .With(Datum::Date, Convert_datetime_date)
                                 .With(Datum::Time, Convert_datetime_time);

// Serves both text and JSON sources. It is the one row with an entry for a JSON target.
constexpr Row Arr_Str = ToNumbers([]<class D>(D) { return Convert_str_T<D>; })
                            .With(Datum::Enum, Convert_str_enum)
                            .With(Datum::Date, Convert_str_date)
                            .With(Datum::Time, Convert_str_time)
                            .With(Datum::DateTime, Convert_str_datetime)
                            .With(Datum::Text, Convert_str_str)
                            .With(Datum::Money, Convert_str_money)
                            .With(Datum::Json, Convert_str_json);

// `ConvertValue` unwraps a variant first; this row reads its storage as bytes.
constexpr Row Arr_Variant = ToNumbers([]<class D>(D) { return Convert_bin_T<D>; })
                                .With(Datum::Enum, Convert_str_enum)
                                .With(Datum::Date, Convert_bin_date)
                                .With(Datum::Time, Convert_bin_time)
                                .With(Datum::DateTime, Convert_bin_datetime)
                                .With(Datum::Text, Convert_bin_str);

// Differs from the variant row in one entry: a binary can also be copied into another binary.
constexpr Row Arr_Bin = Arr_Variant.With(Datum::Bytes, Convert_bin_bin);

// One integer and one floating-point converter cover all the number targets, so they get the
// target's exact type from the target itself. LDouble is filled in this row alone and has no row
// as a source, so within the matrix a long double is reached only from money.
constexpr Row Arr_Money =
    ToNumbers([]<class D>(D) { return std::is_integral_v<D> ? Convert_money_int : Convert_money_float; })
        .With(Datum::Enum, Convert_money_int)
        .With(Datum::LDouble, Convert_money_float)
        .With(Datum::Text, Convert_money_str)
        .With(Datum::Money, Convert_T_T<long long, long long>);

// An array converts to nothing but another array; its items are the concern of
// Convert_array_array.
constexpr Row Arr_Array = Row{}.With(Datum::Array, Convert_array_array);

// Enumerated sources are set by identifier because each is read in its own width: unsigned int for
// kTypeEnum, unsigned char for kTypeEnum8 and unsigned short for kTypeEnum16. A datum not listed,
// such as Blob, keeps a null row and cannot be a source.
constexpr auto Arr_T_T = ByType<Row const*>{}
                             .With(kTypeEnum, &Arr_ULong)
                             .With(kTypeEnum8, &Arr_Byte)
                             .With(kTypeEnum16, &Arr_UShort)
                             .With(Datum::Boolean, &Arr_Bool)
                             .With(Datum::Byte, &Arr_Byte)
                             .With(Datum::Short, &Arr_Short)
                             .With(Datum::UShort, &Arr_UShort)
                             .With(Datum::Long, &Arr_Long)
                             .With(Datum::ULong, &Arr_ULong)
                             .With(Datum::LLong, &Arr_LLong)
                             .With(Datum::ULLong, &Arr_ULLong)
                             .With(Datum::Float, &Arr_Float)
                             .With(Datum::Double, &Arr_Double)
                             .With(Datum::Date, &Arr_Date)
                             .With(Datum::Time, &Arr_Time)
                             .With(Datum::DateTime, &Arr_DateTime)
                             .With(Datum::Text, &Arr_Str)
                             .With(Datum::Json, &Arr_Str)
                             .With(Datum::Bytes, &Arr_Bin)
                             .With(Datum::Money, &Arr_Money)
                             .With(Datum::Variant, &Arr_Variant)
                             .With(Datum::Array, &Arr_Array);

// Variants

[[gnu::noinline]] bool ConvertFromVariant(I_Value const* source, unsigned int toType, I_Value* target) {
    // The held value is rebuilt on request, so the smart pointer must keep it alive until the
    // inner conversion ends. That conversion starts from the held type and therefore unwraps
    // nested variants too. A source without the variant interface, or one that gives no held
    // value, returns false.
    auto const* const variant = query<I_ValueVariant>(source);
    I_Value_Ptr const held = variant ? variant->get_VariantValue() : nullptr;
    return held && ConvertValue(held->get_Type(), toType, held.get(), target);
}

[[gnu::noinline]] bool ConvertToVariant(I_Value const* source, I_Value* target) {
    auto* const variant = query<I_ValueVariant>(target);
    if (!variant) return false;
    try {
        // A source that nobody holds, such as one on the stack, would not survive a holder.
        variant->put_VariantValue(source->get_RefsCount() > 0 ? source : source->Clone(true).get());
        return true;
    } catch (std::bad_alloc const&) {
        // Running out of memory is no refusal by the variant, so it passes on. Whatever else
        // put_VariantValue or Clone throws, such as xFeatureError for a type that a variant cannot
        // hold, becomes a plain false.
        throw;
    } catch (...) {
        return false;
    }
}

}  // namespace

Convertor get_Convertor(unsigned int fromType, unsigned int toType) {
    // A Long going to Text, for example, finds Arr_Long and in it Convert_T_str<int>. No row has
    // an entry for a variant target, so asking for one gives null.
    Row const* const row = Arr_T_T[fromType];
    return row ? (*row)[toType] : nullptr;
}

bool ConvertValue(unsigned int fromType, unsigned int toType, I_Value const* source, I_Value* target) {
    // The source is tested first, so between two variants the target receives the held value and
    // not a variant inside a variant.
    if (fromType == kTypeVariant) return ConvertFromVariant(source, toType, target);
    if (toType == kTypeVariant) return ConvertToVariant(source, target);
    // The tables are searched anew on each call; a loop over values of the same two types can keep
    // one TypeConverter instead.
    return TypeConverter(fromType, toType)(source, target);
}

// flatten inlines the calls made below here where it can, while noinline keeps the two variant
// paths, with their recursion and exception handling, as real calls.
[[gnu::flatten]] bool ConvertValue(I_Value const* source, I_Value* target) {
    return ConvertValue(source->get_Type(), target->get_Type(), source, target);
}

}  // namespace qmx
