#pragma once

/// The creators that `RegisterStandardValues` puts into the value factory; each can be called directly too.
/// A new value has a reference count of 0 and an empty datum, and a nullable one is NULL.

namespace qmx {

class I_Value;

/// Makes a value. The meaning of the parameters, which may be null, depends on the type.
using ValueCreator = I_Value* (*)(bool nullable, void* param1, void* param2);

I_Value* CreateValueBoolean(bool nullable, void* unused1 = nullptr, void* unused2 = nullptr);
I_Value* CreateValueByte(bool nullable, void* unused1 = nullptr, void* unused2 = nullptr);
I_Value* CreateValueShort(bool nullable, void* unused1 = nullptr, void* unused2 = nullptr);
I_Value* CreateValueUShort(bool nullable, void* unused1 = nullptr, void* unused2 = nullptr);
I_Value* CreateValueMedium(bool nullable, void* unused1 = nullptr, void* unused2 = nullptr);
I_Value* CreateValueUMedium(bool nullable, void* unused1 = nullptr, void* unused2 = nullptr);
I_Value* CreateValueLong(bool nullable, void* unused1 = nullptr, void* unused2 = nullptr);
I_Value* CreateValueULong(bool nullable, void* unused1 = nullptr, void* unused2 = nullptr);
I_Value* CreateValueLLong(bool nullable, void* unused1 = nullptr, void* unused2 = nullptr);
I_Value* CreateValueULLong(bool nullable, void* unused1 = nullptr, void* unused2 = nullptr);
I_Value* CreateValueObjectPtr(bool nullable, void* unused1 = nullptr, void* unused2 = nullptr);
I_Value* CreateValueMoney(bool nullable, void* unused1 = nullptr, void* unused2 = nullptr);

// Precision and scale point to an `unsigned short`; null stands for the type's default.
I_Value* CreateValueFloat(bool nullable, void* precision = nullptr, void* scale = nullptr);
I_Value* CreateValueDouble(bool nullable, void* precision = nullptr, void* scale = nullptr);

// The `I_Database`, which may be null, gives the format for as long as it is registered as open.
I_Value* CreateValueDate(bool nullable, void* database = nullptr, void* unused2 = nullptr);
I_Value* CreateValueTime(bool nullable, void* database = nullptr, void* unused2 = nullptr);
I_Value* CreateValueDateTime(bool nullable, void* database = nullptr, void* unused2 = nullptr);

// The length points to an `int`; null stands for 20, and for a VarChar 2044. The `I_Localizable`, which may be null,
// must outlive the value.
I_Value* CreateValueString(bool nullable, void* maxChars = nullptr, void* localizable = nullptr);
I_Value* CreateValueVarChar(bool nullable, void* maxChars = nullptr, void* localizable = nullptr);

// These are nullable whatever is asked. The length only sizes the first buffer.
I_Value* CreateValueText(bool nullable, void* chars = nullptr, void* localizable = nullptr);
I_Value* CreateValueJSON(bool nullable, void* unused1 = nullptr, void* localizable = nullptr);
/// Has no buffer until it is given a capacity or reads a packet or a flat form.
I_Value* CreateValueJSONB(bool nullable, void* unused1 = nullptr, void* unused2 = nullptr);

// The capacity points to an `unsigned int`; null stands for 20 bytes.
I_Value* CreateValueFixedBinary(bool nullable, void* capacity = nullptr, void* unused2 = nullptr);
I_Value* CreateValueVarBinary(bool nullable, void* capacity = nullptr, void* unused2 = nullptr);

// The `I_Database`, which may be null, serves the dates and times inside. An array keeps it alive.
I_Value* CreateValueVariant(bool nullable, void* database = nullptr, void* unused2 = nullptr);
I_Value* CreateValueArray(bool nullable, void* database = nullptr, void* unused2 = nullptr);

// These make a ULong, nullable whatever is asked.
I_Value* CreateValueBLOB(bool nullable, void* unused1 = nullptr, void* unused2 = nullptr);
I_Value* CreateValuePicture(bool nullable, void* unused1 = nullptr, void* unused2 = nullptr);

}  // namespace qmx
