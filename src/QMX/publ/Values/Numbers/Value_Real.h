#pragma once

#include <concepts>

#include "QMX/publ/Values/Numbers/I_ValueApproximate.h"
#include "QMX/publ/Values/Numbers/Value_Numeric.h"

namespace qmx {

extern unsigned short const gFloatDefaultPrecision;
extern unsigned short const gFloatDefaultScale;
extern unsigned short const gDoubleDefaultPrecision;
extern unsigned short const gDoubleDefaultScale;

/// Keeps a precision and a scale; the derived class counts the references.
class Value_Approximate_Imp : public I_ValueApproximate {
public:
    unsigned short get_Precision() const override;
    void put_Precision(unsigned short precision) override;
    unsigned short get_Scale() const override;
    void put_Scale(unsigned short scale) override;

private:
    unsigned short mPrecision = 0;
    unsigned short mScale = 0;
};

/// A floating-point value. Its text is fixed-point, laid out by precision and scale and cut to `get_MaxChars() - 1`
/// characters; a number whose integer part is longer than that prints in exponent form.
/// Comparisons are exact, and give 1 when either side is NaN; only in index keys does NaN equal itself.
template <unsigned int Type, class T>
class Value_Real : public Extends<Value_Numeric<Type, VALUE_CATEGORY::Real, InPlace<T>>, Value_Approximate_Imp> {
protected:
    Value_Real(unsigned short precision, unsigned short scale);

    ShortText Print() const override;
};

using Value_float_imp = Value_Real<kTypeFloat, float>;
extern template class Value_Real<kTypeFloat, float>;

class Value_float : public Value_float_imp {
public:
    explicit Value_float(unsigned short precision = gFloatDefaultPrecision, unsigned short scale = gFloatDefaultScale);
    /// Would take the datum for the precision: store it by `put_Float`.
    template <std::floating_point T>
    explicit Value_float(T datum, unsigned short scale = 0) = delete;

    I_Value_Ptr Clone(bool copyData) const override;
};

class Value_float_null final : public policyNullable<Value_float> {
public:
    using policyNullable::policyNullable;

    I_Value_Ptr Clone(bool copyData) const override;
};

using Value_double_imp = Value_Real<kTypeDouble, double>;
extern template class Value_Real<kTypeDouble, double>;

class Value_double : public Value_double_imp {
public:
    explicit Value_double(unsigned short precision = gDoubleDefaultPrecision,
                          unsigned short scale = gDoubleDefaultScale);
    /// Would take the datum for the precision: store it by `put_Double`.
    template <std::floating_point T>
    explicit Value_double(T datum, unsigned short scale = 0) = delete;

    I_Value_Ptr Clone(bool copyData) const override;
};

class Value_double_null final : public policyNullable<Value_double> {
public:
    using policyNullable::policyNullable;

    I_Value_Ptr Clone(bool copyData) const override;
};

}  // namespace qmx
