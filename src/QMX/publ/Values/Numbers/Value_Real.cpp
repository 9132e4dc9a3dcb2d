#include "QMX/publ/Values/Numbers/Value_Real.h"

#include "QMX/publ/Values/Numbers/NumberForms.h"

namespace qmx {

unsigned short const gFloatDefaultPrecision = 6;
unsigned short const gFloatDefaultScale = 5;
unsigned short const gDoubleDefaultPrecision = 15;
unsigned short const gDoubleDefaultScale = 6;

unsigned short Value_Approximate_Imp::get_Precision() const { return mPrecision; }

void Value_Approximate_Imp::put_Precision(unsigned short inPrecision) { mPrecision = inPrecision; }

unsigned short Value_Approximate_Imp::get_Scale() const { return mScale; }

void Value_Approximate_Imp::put_Scale(unsigned short inScale) { mScale = inScale; }

template <unsigned int Type, class T>
Value_Real<Type, T>::Value_Real(unsigned short inPrecision, unsigned short inScale) {
    this->put_Precision(inPrecision);
    this->put_Scale(inScale);
}

template <unsigned int Type, class T>
ShortText Value_Real<Type, T>::Print() const {
    return PrintFixed(
        this->mDatum,
        {.width = this->get_Precision(), .scale = this->get_Scale(), .maxChars = this->get_MaxChars() - 1});
}

template class Value_Real<kTypeFloat, float>;

Value_float::Value_float(unsigned short inPrecision, unsigned short inScale) : Value_Real(inPrecision, inScale) {}

I_Value_Ptr Value_float::Clone(bool inCopyData) const { return CloneOf(*this, inCopyData); }

I_Value_Ptr Value_float_null::Clone(bool inCopyData) const { return CloneOf(*this, inCopyData); }

template class Value_Real<kTypeDouble, double>;

Value_double::Value_double(unsigned short inPrecision, unsigned short inScale) : Value_Real(inPrecision, inScale) {}

I_Value_Ptr Value_double::Clone(bool inCopyData) const { return CloneOf(*this, inCopyData); }

I_Value_Ptr Value_double_null::Clone(bool inCopyData) const { return CloneOf(*this, inCopyData); }

}  // namespace qmx
