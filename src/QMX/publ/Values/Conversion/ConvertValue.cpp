#include "QMX/publ/Values/Conversion/ConvertValue.h"

#include <limits>
#include <optional>
#include <utility>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/Dates/I_ValueDate.h"
#include "QMX/publ/Values/Dates/Value_datetime.h"
#include "QMX/publ/Values/Enums/Value_enum.h"
#include "QMX/publ/Values/Numbers/CompareNumbers.h"
#include "QMX/publ/Values/QMX_Value_Factory.h"
#include "QMX/publ/Values/Texts/TextConverters.h"
#include "QMX/publ/Values/TypeFacts.h"

namespace qmx {
namespace {

/// The size argument for a new value that is to take the source. A float or double reads it as its precision.
std::optional<unsigned int> TargetSize(I_Value const& source, unsigned int toType) {
    if (IsTextType(toType) || FactsOf(toType).datum == Datum::Bytes) return ConvertedLength(source);

    switch (source.get_Category()) {
        case VALUE_CATEGORY::String:
        case VALUE_CATEGORY::Binary: return source.get_Length();
        case VALUE_CATEGORY::Date:
        case VALUE_CATEGORY::Time:
        case VALUE_CATEGORY::DateTime:
        case VALUE_CATEGORY::Variant: return std::nullopt;
        default: return source.get_MaxChars();
    }
}

/// Fills a new value, which is nullable only for a NULL source unless its type knows no other kind.
bool FillNewValue(I_Value const& source, unsigned int toType, I_Value& value) {
    if (source.get_IsNull()) {
        value.put_IsNull(true);
        return true;
    }
    if (!ConvertValue(source.get_Type(), toType, &source, &value)) return false;
    if (value.get_IsNull()) value.put_IsNull(false);
    return true;
}

/// The datum of an integer or floating-point value; nothing for any other.
std::optional<long double> NumericValue(I_Value const& value) {
    static_assert(std::numeric_limits<long double>::digits >= 64, "Every 64-bit integer must be held exactly.");
    switch (value.get_Category()) {
        case VALUE_CATEGORY::Integer: return value.get_LLong();
        case VALUE_CATEGORY::UInteger: return value.get_ULLong();
        case VALUE_CATEGORY::Real: return value.get_Double();
        default: return std::nullopt;
    }
}

/// `value` as a value of the model's type; empty when there is no such value.
I_Value_Ptr ConvertLike(I_Value const& value, I_Value const& model) {
    smart_ptr<I_Type_Enumerated> const enumType = GetEnumType(model);
    I_Value_Ptr converted = enumType ? ConvertValue(value, enumType) : ConvertValue(value, model.get_Type());
    return converted && converted->get_Type() == model.get_Type() ? converted : nullptr;
}

/// A date as the start of its day; any other value as it is.
I_Value_Ptr WithTimeOfDay(I_Value const& value) {
    auto const* const date = query<I_ValueDate>(&value);
    if (!date) return value.Clone(true);
    return make_smart<Value_datetime>(date->get_Year(), date->get_Month(), date->get_Day(), 0, 0, 0, 0,
                                      date->get_DTFormat());
}

/// How a date or time orders beside a text that reads as one in its format; nothing for any other pair.
std::optional<int> CompareAsDates(I_Value const& date, I_Value const& text) {
    using enum VALUE_CATEGORY;
    VALUE_CATEGORY const category = date.get_Category();
    if (text.get_Category() != String || (category != Date && category != Time && category != DateTime))
        return std::nullopt;

    I_Value_Ptr const moment = WithTimeOfDay(date);
    I_Value_Ptr const read = moment->Clone(false);
    try {
        read->put_String(text.get_String());
    } catch (xValueError const&) {
        return std::nullopt;
    }
    return moment->Compare(*read);
}

bool LeftDecidesType(I_Value const& left, I_Value const& right) {
    if (left.get_Category() == VALUE_CATEGORY::Enum) return true;
    return right.get_Category() != VALUE_CATEGORY::Enum && left.get_MaxChars() > right.get_MaxChars();
}

}  // namespace

I_Value_Ptr ConvertValue(I_Value const& source, unsigned int toType) {
    I_Value_Ptr value =
        internal::CreateValueOfSize(toType, source.get_IsNull(), TargetSize(source, toType), source.get_IsRemote());
    bool const isFilled = value && FillNewValue(source, toType, *value);
    // The matrix does not know every type, and none that a host has added.
    return value && !isFilled && source.get_Type() == toType ? source.Clone(true) : value;
}

I_Value_Ptr ConvertValue(I_Value const& source, smart_ptr<I_Type_Enumerated> toType) {
    I_Value_Ptr value = internal::CreateValue_Enum(std::move(toType), source.get_IsNull() ? kNullableValueFlag : 0,
                                                   source.get_IsRemote());
    return FillNewValue(source, value->get_Type(), *value) ? value : nullptr;
}

int SmartCompare(Const_I_Value_Ptr left, Const_I_Value_Ptr right) {
    I_Value const& a = *left;
    I_Value const& b = *right;
    if (a.get_Type() == b.get_Type()) return a.Compare(b, NatureCompare);
    if (auto const order = CompareNulls(a, b)) return *order;

    auto const leftNumber = NumericValue(a);
    auto const rightNumber = NumericValue(b);
    if (leftNumber && rightNumber) return CompareNumbers(*leftNumber, *rightNumber);

    if (auto const order = CompareAsDates(a, b)) return *order;
    if (auto const order = CompareAsDates(b, a)) return -*order;

    if (LeftDecidesType(a, b)) {
        if (I_Value_Ptr const converted = ConvertLike(b, a)) return a.Compare(*converted, NatureCompare);
    } else if (I_Value_Ptr const converted = ConvertLike(a, b)) {
        return converted->Compare(b, NatureCompare);
    }
    return CompareNumbers(a.get_Type(), b.get_Type());
}

}  // namespace qmx
