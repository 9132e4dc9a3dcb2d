#include "QMX/publ/Values/Numbers/Value_money.h"

#include "QMX/publ/Values/Numbers/BoundedText.h"
#include "QMX/publ/Values/Numbers/NumberForms.h"

namespace qmx {
namespace {

constexpr int kDecimals = 4;
constexpr long long kScale = 10000;
constexpr unsigned int kMaxChars = 21;

long long Nearest(double value) { return TruncateToInteger<long long>(value + (value < 0 ? -0.5 : 0.5)); }

long long Scaled(double amount) { return Nearest(amount * kScale); }

}  // namespace

Value_money_imp::Value_money_imp() = default;

template <class T>
void Value_money_imp::StoreNumber(T value) {
    if constexpr (std::is_same_v<T, bool>)
        put_IsNull(false);
    else if constexpr (std::is_floating_point_v<T>)
        StoreDatum(Scaled(value));
    else
        StoreDatum(WrappingMultiply(static_cast<long long>(value), kScale));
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

void Value_money_imp::put_Long(int value) { StoreDatum(value); }

int Value_money_imp::get_Long() const { return static_cast<int>(mDatum); }

void Value_money_imp::put_ULong(unsigned int value) { StoreDatum(value); }

unsigned int Value_money_imp::get_ULong() const { return static_cast<unsigned int>(mDatum); }

unsigned int Value_money_imp::get_MaxChars() const { return kMaxChars; }

ShortText Value_money_imp::Print() const {
    return PrintFixed(get_Double(), {.width = 0, .scale = kDecimals, .maxChars = kMaxChars});
}

void Value_money_imp::put_String(UChar const* begin, UChar const* end) {
    put_String(NarrowedText<kMaxRealChars>(begin, end).c_str());
}

void Value_money_imp::put_String(char const* begin, char const* end) {
    StoreDatum(StartsWithTrue(BoundedText(begin, end)) ? 1 : Scaled(ParseNumber<double>(begin, end)));
}

I_Value_Ptr Value_money::Clone(bool copyData) const { return CloneOf(*this, copyData); }

I_Value_Ptr Value_money_null::Clone(bool copyData) const { return CloneOf(*this, copyData); }

void Convert_int_money(I_Value const* source, I_Value* target) { target->put_LLong(source->get_LLong()); }

void Convert_money_int(I_Value const* source, I_Value* target) { Convert_int_money(source, target); }

void Convert_float_money(I_Value const* source, I_Value* target) { target->put_Double(source->get_Double()); }

void Convert_money_float(I_Value const* source, I_Value* target) { Convert_float_money(source, target); }

void Convert_str_money(I_Value const* source, I_Value* target) { target->put_String(source->get_String()); }

void Convert_money_str(I_Value const* source, I_Value* target) { Convert_str_money(source, target); }

}  // namespace qmx
