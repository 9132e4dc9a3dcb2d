#include "QMX/publ/Values/Conversion/ConvertValue.h"

#include <limits>
#include <optional>
#include <utility>

#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/Enums/Value_enum.h"
#include "QMX/publ/Values/Numbers/CompareNumbers.h"
#include "QMX/publ/Values/QMX_Value_Factory.h"
#include "QMX/publ/Values/Texts/TextConverters.h"
#include "QMX/publ/Values/TypeFacts.h"

namespace qmx {
namespace {

/// The size argument for a new value that is to take the source. A float or double reads it as its precision.
std::optional<unsigned int> TargetSize(I_Value const& inSource, unsigned int inToType) {
    if (IsTextType(inToType) || FactsOf(inToType).datum == Datum::Bytes) return ConvertedLength(inSource);

    switch (inSource.get_Category()) {
        case VALUE_CATEGORY::String:
        case VALUE_CATEGORY::Binary: return inSource.get_Length();
        case VALUE_CATEGORY::Date:
        case VALUE_CATEGORY::Time:
        case VALUE_CATEGORY::DateTime:
        case VALUE_CATEGORY::Variant: return std::nullopt;
        default: return inSource.get_MaxChars();
    }
}

/// Fills a new value, which is nullable only for a NULL source unless its type knows no other kind.
bool FillNewValue(I_Value const& inSource, unsigned int inToType, I_Value& ioValue) {
    if (inSource.get_IsNull()) {
        ioValue.put_IsNull(true);
        return true;
    }
    if (!ConvertValue(inSource.get_Type(), inToType, &inSource, &ioValue)) return false;
    if (ioValue.get_IsNull()) ioValue.put_IsNull(false);
    return true;
}

/// The datum of an integer or floating-point value; nothing for any other.
std::optional<long double> NumericValue(I_Value const& inValue) {
    static_assert(std::numeric_limits<long double>::digits >= 64, "Every 64-bit integer must be held exactly.");
    switch (inValue.get_Category()) {
        case VALUE_CATEGORY::Integer: return inValue.get_LLong();
        case VALUE_CATEGORY::UInteger: return inValue.get_ULLong();
        case VALUE_CATEGORY::Real: return inValue.get_Double();
        default: return std::nullopt;
    }
}

/// `inValue` as a value of the model's type; empty when there is no such value.
I_Value_Ptr ConvertLike(I_Value const& inValue, I_Value const& inModel) {
    smart_ptr<I_Type_Enumerated> const enumType = GetEnumType(inModel);
    I_Value_Ptr converted = enumType ? ConvertValue(inValue, enumType) : ConvertValue(inValue, inModel.get_Type());
    return converted && converted->get_Type() == inModel.get_Type() ? converted : nullptr;
}

bool LeftDecidesType(I_Value const& inLeft, I_Value const& inRight) {
    if (inLeft.get_Category() == VALUE_CATEGORY::Enum) return true;
    return inRight.get_Category() != VALUE_CATEGORY::Enum && inLeft.get_MaxChars() > inRight.get_MaxChars();
}

}  // namespace

I_Value_Ptr ConvertValue(I_Value const& inSource, unsigned int inToType) {
    I_Value_Ptr value = internal::CreateValueOfSize(inToType, inSource.get_IsNull(), TargetSize(inSource, inToType),
                                                    inSource.get_IsRemote());
    if (value) FillNewValue(inSource, inToType, *value);
    return value;
}

I_Value_Ptr ConvertValue(I_Value const& inSource, smart_ptr<I_Type_Enumerated> inToType) {
    I_Value_Ptr value = internal::CreateValue_Enum(std::move(inToType), inSource.get_IsNull() ? kNullableValueFlag : 0,
                                                   inSource.get_IsRemote());
    return FillNewValue(inSource, value->get_Type(), *value) ? value : nullptr;
}

int SmartCompare(Const_I_Value_Ptr inLeft, Const_I_Value_Ptr inRight) {
    I_Value const& left = *inLeft;
    I_Value const& right = *inRight;
    if (left.get_Type() == right.get_Type()) return left.Compare(right, NatureCompare);
    if (auto const order = CompareNulls(left, right)) return *order;

    auto const leftNumber = NumericValue(left);
    auto const rightNumber = NumericValue(right);
    if (leftNumber && rightNumber) return CompareNumbers(*leftNumber, *rightNumber);

    if (LeftDecidesType(left, right)) {
        if (I_Value_Ptr const converted = ConvertLike(right, left)) return left.Compare(*converted, NatureCompare);
    } else if (I_Value_Ptr const converted = ConvertLike(left, right)) {
        return converted->Compare(right, NatureCompare);
    }
    return CompareNumbers(left.get_Type(), right.get_Type());
}

}  // namespace qmx
