#include "hosts/engine/values/CellValues.h"

#include <array>
#include <climits>
#include <cstdio>

#include "QMX/publ/Values/Binaries/Value_Raw.h"
#include "QMX/publ/Values/Containers/I_ValueVariant.h"
#include "QMX/publ/Values/Dates/I_ValueDate.h"
#include "QMX/publ/Values/Dates/I_ValueDateTime.h"
#include "QMX/publ/Values/Dates/I_ValueTime.h"
#include "QMX/publ/Values/QMX_Value_Factory.h"
#include "QMX/publ/Values/Texts/TextViews.h"
#include "QMX/publ/Values/TypeNames.h"
#include "hosts/engine/sqlite/Failures.h"
#include "hosts/engine/text/Converters.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

template <class Date>
std::string IsoDate(Date const& date) {
    std::array<char, 32> text;
    int const year = date.get_Year();
    // The width counts the sign.
    std::snprintf(text.data(), text.size(), year < 0 ? "%05d-%02d-%02d" : "%04d-%02d-%02d", year, date.get_Month(),
                  date.get_Day());
    return text.data();
}

template <class Time>
std::string IsoTime(Time const& time) {
    std::array<char, 32> text;
    std::snprintf(text.data(), text.size(), time.get_Milliseconds() ? "%02d:%02d:%02d.%03d" : "%02d:%02d:%02d",
                  time.get_Hours(), time.get_Minutes(), time.get_Seconds(), time.get_Milliseconds());
    return text.data();
}

}  // namespace

std::string Utf8(String const& text) { return Encode(text.view()); }

String FromUtf8(std::string_view text) { return String(text.data(), IntLength(text), &SharedConverter()); }

std::int64_t SignedInteger(unsigned long long number) {
    if (number > INT64_MAX) Refuse("integers above the signed 64-bit range");
    return static_cast<std::int64_t>(number);
}

int IntLength(std::string_view bytes) {
    if (bytes.size() > INT_MAX / 2) Fail("string or blob too big");
    return static_cast<int>(bytes.size());
}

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

unsigned TypeOfColumn(std::string const& declaredType) {
    if (declaredType.empty()) return kTypeVariant;
    String const& affinity = GetSqliteAffinityTypeByName(declaredType.c_str());
    if (affinity == "integer") return kTypeLLong;
    if (affinity == "real") return kTypeDouble;
    if (affinity == "text") return kTypeText;
    return affinity == "blob" ? kTypeVarBinary : kTypeVariant;
}

smart_ptr<I_Value> NewValue(unsigned type) {
    // The factory makes only the number under which a field keeps its picture.
    if (type == kTypePicture) return make_smart<Value_picture_null>();
    smart_ptr<I_Value> value = internal::CreateValue(type, kNullableValueFlag);
    if (!value) Refuse("values of type " + std::to_string(type));
    return value;
}

}  // namespace kestrimor::engine
