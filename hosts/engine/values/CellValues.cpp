#include "hosts/engine/values/CellValues.h"

#include <array>
#include <charconv>
#include <climits>
#include <cstdio>

#include "QMX/publ/Values/Binaries/Value_Raw.h"
#include "QMX/publ/Values/Buffers/ScratchBuffer.h"
#include "QMX/publ/Values/Containers/I_ValueVariant.h"
#include "QMX/publ/Values/Dates/I_ValueDate.h"
#include "QMX/publ/Values/Dates/I_ValueDateTime.h"
#include "QMX/publ/Values/Dates/I_ValueTime.h"
#include "QMX/publ/Values/QMX_Value_Factory.h"
#include "QMX/publ/Values/Texts/TextViews.h"
#include "QMX/publ/Values/Texts/Value_Text.h"
#include "QMX/publ/Values/TypeNames.h"
#include "hosts/engine/sqlite/Failures.h"
#include "hosts/engine/text/Converters.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

template <class Date>
std::string IsoDate(Date const& date) {
    std::array<char, 32> text;
    std::snprintf(text.data(), text.size(), "%04d-%02d-%02d", date.get_Year(), date.get_Month(), date.get_Day());
    return text.data();
}

template <class Time>
std::string IsoTime(Time const& time) {
    std::array<char, 32> text;
    std::snprintf(text.data(), text.size(), time.get_Milliseconds() ? "%02d:%02d:%02d.%03d" : "%02d:%02d:%02d",
                  time.get_Hours(), time.get_Minutes(), time.get_Seconds(), time.get_Milliseconds());
    return text.data();
}

std::int64_t SignedInteger(unsigned long long number) {
    if (number > INT64_MAX) Refuse("integers above the signed 64-bit range");
    return static_cast<std::int64_t>(number);
}

int IntLength(std::string_view text) {
    if (text.size() > INT_MAX / 2) Fail("string or blob too big");
    return static_cast<int>(text.size());
}

void StoreText(std::string_view text, I_Value& value) {
    // No text has more UTF-16 units than UTF-8 bytes.
    int const most = IntLength(text);
    ScratchBuffer scratch(most * sizeof(UChar));
    auto* const units = reinterpret_cast<UChar*>(scratch.data());
    int status = kConversionDone;
    int const length = SharedConverter().ToUnicode(units, most, text.data(), most, status);

    auto const needed = static_cast<unsigned>((length + 1) * sizeof(UChar));
    if (value.get_Allocated() < needed) value.put_Allocated(needed);
    value.put_String(units, units + length);
}

std::string AllDigits(double number) {
    std::array<char, 32> text;
    return {text.data(), std::to_chars(text.begin(), text.end(), number).ptr};
}

/// Takes dates and times in the form that SQL gets, whatever their own format, and numbers with all their digits.
class SqlText final : public Value_text_null {
public:
    SqlText() : Value_text_null(nullptr) {}

protected:
    bool AssignDatum(I_Value const& source) override {
        switch (source.get_Category()) {
            case VALUE_CATEGORY::Date:
            case VALUE_CATEGORY::Time:
            case VALUE_CATEGORY::DateTime: put_String(FromUtf8(TextOf(CellOf(&source)))); return true;
            case VALUE_CATEGORY::Real: put_String(FromUtf8(AllDigits(source.get_Double()))); return true;
            default: return Value_text_null::AssignDatum(source);
        }
    }
};

}  // namespace

std::string Utf8(String const& text) { return Encode(text.view()); }

String FromUtf8(std::string_view text) { return String(text.data(), IntLength(text), &SharedConverter()); }

Cell CellOf(I_Value const* value) {
    if (!value) return Null();
    VALUE_CATEGORY const category = value->get_Category();
    // A compound calls itself NULL when only one member is.
    if (category != VALUE_CATEGORY::Compound && value->get_IsNull()) return Null();

    switch (category) {
        case VALUE_CATEGORY::Integer: return std::int64_t{value->get_LLong()};
        case VALUE_CATEGORY::UInteger: return SignedInteger(value->get_ULLong());
        case VALUE_CATEGORY::Real:
        case VALUE_CATEGORY::Money: return value->get_Double();
        case VALUE_CATEGORY::String: return Encode(WideText(*value).view());
        case VALUE_CATEGORY::Enum: return Utf8(value->get_String(-1));
        case VALUE_CATEGORY::Binary: return Blob{std::string(value->begin(), value->end())};
        case VALUE_CATEGORY::Date: return IsoDate(*query<I_ValueDate>(value));
        case VALUE_CATEGORY::Time: return IsoTime(*query<I_ValueTime>(value));
        case VALUE_CATEGORY::DateTime: {
            auto const& moment = *query<I_ValueDateTime>(value);
            return IsoDate(moment) + ' ' + IsoTime(moment);
        }
        case VALUE_CATEGORY::Variant: return CellOf(query<I_ValueVariant>(value)->get_VariantValue().get());
        default: Refuse(Utf8(value->get_TypeString()) + " values in SQL");
    }
}

Row RowOf(ArrayOfValues const* values) {
    Row row;
    if (!values) return row;
    row.reserve(values->get_Count());
    for (auto const& value : *values) row.push_back(CellOf(value.get()));
    return row;
}

unsigned TypeOf(CellView const& cell) {
    static constexpr std::array kInOrderOfCell{kTypeVariant, kTypeLLong, kTypeDouble, kTypeText, kTypeVarBinary};
    return kInOrderOfCell[cell.index()];
}

unsigned TypeOfColumn(std::string const& declaredType) {
    if (declaredType.empty()) return kTypeVariant;
    String const& affinity = GetSqliteAffinityTypeByName(declaredType.c_str());
    if (affinity == "integer") return kTypeLLong;
    if (affinity == "real") return kTypeDouble;
    if (affinity == "text") return kTypeText;
    return affinity == "blob" ? kTypeVarBinary : kTypeVariant;
}

smart_ptr<I_Value> NewValue(unsigned type) {
    if (type == kTypeText) return make_smart<SqlText>();
    // The factory makes only the number under which a field keeps its picture.
    if (type == kTypePicture) return make_smart<Value_picture_null>();
    smart_ptr<I_Value> value = internal::CreateValue(type, kNullableValueFlag);
    if (!value) Refuse("values of type " + std::to_string(type));
    return value;
}

void Store(CellView const& cell, I_Value& value) {
    if (auto const* integer = std::get_if<std::int64_t>(&cell)) {
        value.put_LLong(*integer);
    } else if (auto const* real = std::get_if<double>(&cell)) {
        value.put_Double(*real);
    } else if (auto const* text = std::get_if<std::string_view>(&cell)) {
        StoreText(*text, value);
    } else if (auto const* blob = std::get_if<BlobView>(&cell)) {
        std::string_view const bytes = blob->bytes;
        if (value.get_Allocated() < bytes.size()) value.put_Allocated(IntLength(bytes));
        value.put_String(bytes.data(), bytes.data() + bytes.size());
    }
    // Last, because a binary value takes empty data for NULL.
    value.put_IsNull(HoldsNull(cell));
}

}  // namespace kestrimor::engine
