#include "QMX/publ/Values/Numbers/Value_Real.h"

#include "QMX/publ/Values/Numbers/NumberForms.h"

namespace qmx {

unsigned short const gFloatDefaultPrecision = 6;
unsigned short const gFloatDefaultScale = 5;
unsigned short const gDoubleDefaultPrecision = 15;
unsigned short const gDoubleDefaultScale = 6;

unsigned short Value_Approximate_Imp::get_Precision() const { return mPrecision; }

void Value_Approximate_Imp::put_Precision(unsigned short precision) { mPrecision = precision; }

unsigned short Value_Approximate_Imp::get_Scale() const { return mScale; }

void Value_Approximate_Imp::put_Scale(unsigned short scale) { mScale = scale; }

template <unsigned int Type, class T>
Value_Real<Type, T>::Value_Real(unsigned short precision, unsigned short scale) {
    this->put_Precision(precision);
    this->put_Scale(scale);
}

template <unsigned int Type, class T>
ShortText Value_Real<Type, T>::Print() const {
    return PrintFixed(
        this->mDatum,
        {.width = this->get_Precision(), .scale = this->get_Scale(), .maxChars = this->get_MaxChars() - 1});
}

template class Value_Real<kTypeFloat, float>;

Value_float::Value_float(unsigned short precision, unsigned short scale) : Value_Real(precision, scale) {}

I_Value_Ptr Value_float::Clone(bool copyData) const { return CloneOf(*this, copyData); }

I_Value_Ptr Value_float_null::Clone(bool copyData) const { return CloneOf(*this, copyData); }

template class Value_Real<kTypeDouble, double>;

Value_double::Value_double(unsigned short precision, unsigned short scale) : Value_Real(precision, scale) {}

I_Value_Ptr Value_double::Clone(bool copyData) const { return CloneOf(*this, copyData); }

I_Value_Ptr Value_double_null::Clone(bool copyData) const { return CloneOf(*this, copyData); }

}  // namespace qmx
