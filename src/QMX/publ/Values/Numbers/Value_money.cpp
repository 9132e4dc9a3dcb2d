#include "QMX/publ/Values/Numbers/Value_money.h"

#include "QMX/publ/Values/Numbers/BoundedText.h"
#include "QMX/publ/Values/Numbers/NumberForms.h"

namespace qmx {
namespace {

constexpr int kDecimals = 4;
constexpr long long kScale = 10000;
constexpr unsigned int kMaxChars = 21;

long long Nearest(double inValue) { return TruncateToInteger<long long>(inValue + (inValue < 0 ? -0.5 : 0.5)); }

long long Scaled(double inAmount) { return Nearest(inAmount * kScale); }

}  // namespace

Value_money_imp::Value_money_imp() = default;

template <class T>
void Value_money_imp::StoreNumber(T inValue) {
    if constexpr (std::is_same_v<T, bool>)
        put_IsNull(false);
    else if constexpr (std::is_floating_point_v<T>)
        StoreDatum(Scaled(inValue));
    else
        StoreDatum(WrappingMultiply(static_cast<long long>(inValue), kScale));
}

template <class T>
T Value_money_imp::LoadNumber() const {
    if constexpr (std::is_same_v<T, bool>)
        return false;
    else if constexpr (std::is_floating_point_v<T>)
        return static_cast<T>(mDatum) / static_cast<T>(kScale);
    else
        return static_cast<T>(Nearest(LoadNumber<double>()));
}

template class NativeAccessors<Value_money_imp, Value_money_imp::Value_Numeric>;

void Value_money_imp::put_Long(int inValue) { StoreDatum(inValue); }

int Value_money_imp::get_Long() const { return static_cast<int>(mDatum); }

void Value_money_imp::put_ULong(unsigned int inValue) { StoreDatum(inValue); }

unsigned int Value_money_imp::get_ULong() const { return static_cast<unsigned int>(mDatum); }

unsigned int Value_money_imp::get_MaxChars() const { return kMaxChars; }

ShortText Value_money_imp::Print() const {
    return PrintFixed(get_Double(), {.width = 0, .scale = kDecimals, .maxChars = kMaxChars});
}

void Value_money_imp::put_String(UChar const* inBegin, UChar const* inEnd) {
    put_String(NarrowedText<kMaxRealChars>(inBegin, inEnd).c_str());
}

void Value_money_imp::put_String(char const* inBegin, char const* inEnd) {
    StoreDatum(StartsWithTrue(BoundedText(inBegin, inEnd)) ? 1 : Scaled(ParseNumber<double>(inBegin, inEnd)));
}

I_Value_Ptr Value_money::Clone(bool inCopyData) const { return CloneOf(*this, inCopyData); }

I_Value_Ptr Value_money_null::Clone(bool inCopyData) const { return CloneOf(*this, inCopyData); }

void Convert_int_money(I_Value const* inSource, I_Value* outTarget) { outTarget->put_LLong(inSource->get_LLong()); }

void Convert_money_int(I_Value const* inSource, I_Value* outTarget) { Convert_int_money(inSource, outTarget); }

void Convert_float_money(I_Value const* inSource, I_Value* outTarget) { outTarget->put_Double(inSource->get_Double()); }

void Convert_money_float(I_Value const* inSource, I_Value* outTarget) { Convert_float_money(inSource, outTarget); }

void Convert_str_money(I_Value const* inSource, I_Value* outTarget) { outTarget->put_String(inSource->get_String()); }

void Convert_money_str(I_Value const* inSource, I_Value* outTarget) { Convert_str_money(inSource, outTarget); }

}  // namespace qmx
