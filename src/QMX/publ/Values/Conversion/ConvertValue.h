#pragma once

#include "QMX/publ/Base/smart_ptr.h"

namespace qmx {

class I_Type_Enumerated;
class I_Value;

/// Writes the target from the source. Numbers are not range-checked and text is cut to the target's size. A converter
/// that writes the target's storage directly leaves its NULL flag alone.
using Convertor = void (*)(I_Value const* inSource, I_Value* inTarget);

/// The matrix entry for a pair of type identifiers, or null. Variants are neither unwrapped nor wrapped.
Convertor get_Convertor(unsigned int inFromType, unsigned int inToType);

/// Converts `inSource`, taken as a value of `inFromType`, into `inTarget`, taken as one of `inToType`. A variant source
/// stands for the value it holds, and a variant target takes a copy of the source.
///
/// Returns false, with the target unchanged, when the pair has no conversion. What the target's setters throw
/// passes on, except that a refusal by a variant gives false.
bool ConvertValue(unsigned int inFromType, unsigned int inToType, I_Value const* inSource, I_Value* inTarget);

/// The same, between the values' own types.
bool ConvertValue(I_Value const* inSource, I_Value* inTarget);

/// A new value of `inToType`, NULL for a NULL source. Without a conversion it holds its initial datum; the result is
/// empty only when the factory does not know the type.
smart_ptr<I_Value> ConvertValue(I_Value const& inSource, unsigned int inToType);

/// A new value of an enumerated type, NULL for a NULL source; empty when there is no conversion.
smart_ptr<I_Value> ConvertValue(I_Value const& inSource, smart_ptr<I_Type_Enumerated> inToType);

/// Compares values of any two types; the sign is that of `I_Value::Compare`. Numbers compare by their value. Of any
/// other pair, one is converted to the type of the enumeration, or else to that with the longer text; where no such
/// value can be made, the type identifiers decide.
int SmartCompare(smart_ptr<I_Value const> inLeft, smart_ptr<I_Value const> inRight);

/// A converter looked up once, for many pairs of values of the same two types.
class TypeConverter {
public:
    TypeConverter(unsigned int inFromType, unsigned int inToType) : mConvertor(get_Convertor(inFromType, inToType)) {}

    /// Returns false when the two types have no conversion.
    bool operator()(I_Value const* inSource, I_Value* inTarget) const {
        if (mConvertor) mConvertor(inSource, inTarget);
        return mConvertor != nullptr;
    }

private:
    Convertor mConvertor;
};

}  // namespace qmx
