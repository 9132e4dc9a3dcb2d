#pragma once

#include "QMX/publ/Values/Numbers/Value_Numeric.h"

namespace qmx {

/// An amount of money, stored as a count of ten-thousandths and printed with four decimals.
///
/// The accessors work in whole units, rounding halves away from zero, with these exceptions: `Long` and `ULong`
/// reach the stored count, as do `Init`, `Increment` and the word true; `Boolean` stores nothing and reads false.
class Value_money_imp
    : public NativeAccessors<Value_money_imp, Value_Numeric<kTypeMoney, VALUE_CATEGORY::Money, InPlace<long long>>> {
public:
    unsigned int get_MaxChars() const override;

    using Value_Base::put_String;
    void put_String(UChar const* begin, UChar const* end = nullptr) override;
    void put_String(char const* begin, char const* end = nullptr) override;

    void put_Long(int value) override;
    int get_Long() const override;
    void put_ULong(unsigned int value) override;
    unsigned int get_ULong() const override;

protected:
    Value_money_imp();

    ShortText Print() const override;

private:
    friend NativeAccessors<Value_money_imp, Value_Numeric>;

    template <class T>
    void StoreNumber(T value);
    template <class T>
    T LoadNumber() const;
};

extern template class NativeAccessors<Value_money_imp, Value_money_imp::Value_Numeric>;

class Value_money : public Value_money_imp {
public:
    I_Value_Ptr Clone(bool copyData) const override;
};

class Value_money_null final : public policyNullable<Value_money> {
public:
    I_Value_Ptr Clone(bool copyData) const override;
};

// Converters for the conversion matrix. Integers count whole units.
void Convert_int_money(I_Value const* source, I_Value* target);
void Convert_money_int(I_Value const* source, I_Value* target);
void Convert_float_money(I_Value const* source, I_Value* target);
void Convert_money_float(I_Value const* source, I_Value* target);
void Convert_str_money(I_Value const* source, I_Value* target);
void Convert_money_str(I_Value const* source, I_Value* target);

}  // namespace qmx
