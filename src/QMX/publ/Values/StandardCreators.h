#pragma once

/// The creators that `RegisterStandardValues` puts into the value factory; each can be called directly too.
/// A new value has a reference count of 0 and an empty datum, and a nullable one is NULL.

namespace qmx {

class I_Value;

/// Makes a value. The meaning of the parameters, which may be null, depends on the type.
using ValueCreator = I_Value* (*)(bool inNullable, void* inParam1, void* inParam2);

I_Value* CreateValueBoolean(bool inNullable, void* inUnused1 = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValueByte(bool inNullable, void* inUnused1 = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValueShort(bool inNullable, void* inUnused1 = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValueUShort(bool inNullable, void* inUnused1 = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValueMedium(bool inNullable, void* inUnused1 = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValueUMedium(bool inNullable, void* inUnused1 = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValueLong(bool inNullable, void* inUnused1 = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValueULong(bool inNullable, void* inUnused1 = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValueLLong(bool inNullable, void* inUnused1 = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValueULLong(bool inNullable, void* inUnused1 = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValueObjectPtr(bool inNullable, void* inUnused1 = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValueMoney(bool inNullable, void* inUnused1 = nullptr, void* inUnused2 = nullptr);

// Precision and scale point to an `unsigned short`; null stands for the type's default.
I_Value* CreateValueFloat(bool inNullable, void* inPrecision = nullptr, void* inScale = nullptr);
I_Value* CreateValueDouble(bool inNullable, void* inPrecision = nullptr, void* inScale = nullptr);

// The `I_Database`, which may be null, gives the format for as long as it is registered as open.
I_Value* CreateValueDate(bool inNullable, void* inDatabase = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValueTime(bool inNullable, void* inDatabase = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValueDateTime(bool inNullable, void* inDatabase = nullptr, void* inUnused2 = nullptr);

// The length points to an `int`; null stands for 20, and for a VarChar 2044. The `I_Localizable`, which may be null,
// must outlive the value.
I_Value* CreateValueString(bool inNullable, void* inMaxChars = nullptr, void* inLocalizable = nullptr);
I_Value* CreateValueVarChar(bool inNullable, void* inMaxChars = nullptr, void* inLocalizable = nullptr);

// These are nullable whatever is asked. The length only sizes the first buffer.
I_Value* CreateValueText(bool inNullable, void* inChars = nullptr, void* inLocalizable = nullptr);
I_Value* CreateValueJSON(bool inNullable, void* inUnused1 = nullptr, void* inLocalizable = nullptr);
/// Has no buffer until it is given a capacity or reads a packet or a flat form.
I_Value* CreateValueJSONB(bool inNullable, void* inUnused1 = nullptr, void* inUnused2 = nullptr);

// The capacity points to an `unsigned int`; null stands for 20 bytes.
I_Value* CreateValueFixedBinary(bool inNullable, void* inCapacity = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValueVarBinary(bool inNullable, void* inCapacity = nullptr, void* inUnused2 = nullptr);

// The `I_Database`, which may be null, serves the dates and times inside. An array keeps it alive.
I_Value* CreateValueVariant(bool inNullable, void* inDatabase = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValueArray(bool inNullable, void* inDatabase = nullptr, void* inUnused2 = nullptr);

// These make a ULong, nullable whatever is asked.
I_Value* CreateValueBLOB(bool inNullable, void* inUnused1 = nullptr, void* inUnused2 = nullptr);
I_Value* CreateValuePicture(bool inNullable, void* inUnused1 = nullptr, void* inUnused2 = nullptr);

}  // namespace qmx
