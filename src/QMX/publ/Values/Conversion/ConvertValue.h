#pragma once

#include "QMX/publ/Base/smart_ptr.h"

namespace qmx {

class I_Type_Enumerated;
class I_Value;

/// Writes the target from the source. Numbers are not range-checked and text is cut to the target's size. A converter
/// that writes the target's storage directly leaves its NULL flag alone.
using Convertor = void (*)(I_Value const* source, I_Value* target);

/// The matrix entry for a pair of type identifiers, or null. Variants are neither unwrapped nor wrapped.
Convertor get_Convertor(unsigned int fromType, unsigned int toType);

/// Converts `source`, taken as a value of `fromType`, into `target`, taken as one of `toType`. A variant source
/// stands for the value it holds, and a variant target takes a copy of the source.
///
/// Returns false, with the target unchanged, when the pair has no conversion. What the target's setters throw
/// passes on, except that a refusal by a variant gives false.
bool ConvertValue(unsigned int fromType, unsigned int toType, I_Value const* source, I_Value* target);

/// The same, between the values' own types.
bool ConvertValue(I_Value const* source, I_Value* target);

/// A new value of `toType`, NULL for a NULL source and a copy for one of that type. Without a conversion it holds its
/// initial datum; the result is empty only when the factory does not know the type.
smart_ptr<I_Value> ConvertValue(I_Value const& source, unsigned int toType);

/// A new value of an enumerated type, NULL for a NULL source; empty when there is no conversion.
smart_ptr<I_Value> ConvertValue(I_Value const& source, smart_ptr<I_Type_Enumerated> toType);

/// Compares values of any two types; the sign is that of `I_Value::Compare`. Numbers compare by their value, and a date
/// or time beside a text that reads as one does too. Of any other pair, one is converted to the type of the
/// enumeration, or else to that with the longer text; where no such value can be made, the type identifiers decide.
int SmartCompare(smart_ptr<I_Value const> left, smart_ptr<I_Value const> right);

/// A converter looked up once, for many pairs of values of the same two types.
class TypeConverter {
public:
    TypeConverter(unsigned int fromType, unsigned int toType) : mConvertor(get_Convertor(fromType, toType)) {}

    /// Returns false when the two types have no conversion.
    bool operator()(I_Value const* source, I_Value* target) const {
        if (mConvertor) mConvertor(source, target);
        return mConvertor != nullptr;
    }

private:
    Convertor mConvertor;
};

}  // namespace qmx
