#include "QMX/publ/Values/Numbers/Value_money.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <climits>
#include <cmath>
#include <string>

#include "QMX/publ/Util_classes/Strings/ScanInteger.h"
#include "QMX/publ/Values/Numbers/BoundedText.h"
#include "QMX/publ/Values/Numbers/NumberForms.h"

namespace qmx {
namespace {

constexpr int kDecimals = 4;
constexpr long long kScale = 10000;
constexpr unsigned int kMaxChars = 21;

/// Takes the parts of a decimal number off the front of a text.
class DecimalReader {
public:
    explicit DecimalReader(std::string_view text) : mRest(text) {}

    bool Take(std::string_view anyOf) {
        if (mRest.empty() || anyOf.find(mRest.front()) == anyOf.npos) return false;
        mRest.remove_prefix(1);
        return true;
    }

    bool TakeMinus() { return Take("-") || (Take("+"), false); }

    std::string_view TakeDigits() {
        std::string_view const digits = mRest.substr(0, mRest.find_first_not_of("0123456789"));
        mRest.remove_prefix(digits.size());
        return digits;
    }

private:
    std::string_view mRest;
};

/// The ten-thousandths nearest to the number at the start of a text, halves away from zero; 0 when there is none.
/// Beyond 64 bits it is the nearest limit.
long long ReadCount(std::string_view text) {
    DecimalReader reader(text);
    while (reader.Take(" \t\n\v\f\r")) continue;
    bool const isNegative = reader.TakeMinus();

    std::string digits(reader.TakeDigits());
    auto size = static_cast<long long>(digits.size()) + kDecimals;
    if (reader.Take(".")) digits += reader.TakeDigits();
    if (!digits.empty() && reader.Take("eE")) {
        bool const isFraction = reader.TakeMinus();
        std::string_view const power = reader.TakeDigits();
        auto const shift = std::min<unsigned long long>(ScanInteger(power.data(), power.size()).AsUnsigned(), INT_MAX);
        size += isFraction ? -static_cast<long long>(shift) : static_cast<long long>(shift);
    }
    if (size < 0) return 0;

    // So many zeros more, and any number but 0 is beyond 64 bits.
    constexpr std::size_t kMostZeros = std::numeric_limits<unsigned long long>::digits10 + 1;
    digits.resize(std::min(static_cast<std::size_t>(size), digits.size() + kMostZeros) + 1, '0');
    bool const roundsUp = digits.back() >= '5';
    digits.pop_back();

    unsigned long long const limit = LLONG_MAX + 0ULL + isNegative;
    unsigned long long const count =
        std::min(std::min(ScanInteger(digits.data(), digits.size()).AsUnsigned(), limit) + roundsUp, limit);
    return static_cast<long long>(isNegative ? 0 - count : count);
}

long long CountOf(double amount) {
    // From here on a double is so coarse that a product with it is off. What was meant is the shortest decimal number
    // that the double stands for.
    constexpr double kCoarse = 1LL << 37;
    if (std::fabs(amount) < kCoarse) return std::llround(amount * kScale);
    if (!std::isfinite(amount)) return TruncateToInteger<long long>(amount);

    std::array<char, 32> text;
    return ReadCount({text.data(), std::to_chars(text.begin(), text.end(), amount).ptr});
}

}  // namespace

Value_money_imp::Value_money_imp() = default;

// Optimised programs inline the accessors, which then call these two.
template <class T>
[[gnu::used]] void Value_money_imp::StoreNumber(T value) {
    if constexpr (std::is_same_v<T, bool>)
        put_IsNull(false);
    else if constexpr (std::is_floating_point_v<T>)
        StoreDatum(CountOf(value));
    else
        StoreDatum(WrappingMultiply(static_cast<long long>(value), kScale));
}

template <class T>
[[gnu::used]] T Value_money_imp::LoadNumber() const {
    if constexpr (std::is_same_v<T, bool>)
        return false;
    else if constexpr (std::is_floating_point_v<T>)
        return static_cast<T>(mDatum) / static_cast<T>(kScale);
    else {
        long long const rest = mDatum % kScale;
        return static_cast<T>(mDatum / kScale + (2 * rest >= kScale) - (2 * rest <= -kScale));
    }
}

template class NativeAccessors<Value_money_imp, Value_money_imp::Value_Numeric>;

void Value_money_imp::put_Long(int value) { StoreDatum(value); }

int Value_money_imp::get_Long() const { return static_cast<int>(mDatum); }

void Value_money_imp::put_ULong(unsigned int value) { StoreDatum(value); }

unsigned int Value_money_imp::get_ULong() const { return static_cast<unsigned int>(mDatum); }

unsigned int Value_money_imp::get_MaxChars() const { return kMaxChars; }

ShortText Value_money_imp::Print() const {
    unsigned long long const count = mDatum < 0 ? 0 - static_cast<unsigned long long>(mDatum) : mDatum;
    return ShortText(mDatum < 0 ? "-" : "")
        .Append(PrintNumber(count / kScale).view())
        .Append('.')
        .AppendPadded(static_cast<int>(count % kScale), kDecimals);
}

void Value_money_imp::put_String(UChar const* begin, UChar const* end) {
    put_String(NarrowedText<kMaxRealChars>(begin, end).c_str());
}

void Value_money_imp::put_String(char const* begin, char const* end) {
    std::string_view const text = BoundedText(begin, end);
    StoreDatum(StartsWithTrue(text) ? 1 : ReadCount(text));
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
