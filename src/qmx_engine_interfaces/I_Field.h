#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "qmx_engine_interfaces/engine_enumerations.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx {

/// A column of a table or cursor, with its value in the record buffer.
class I_Field : public I_Unknown {
public:
    // Definition

    virtual unsigned short get_Id() const = 0;
    virtual String const& get_Name() const = 0;
    virtual void put_Name(String const& name) = 0;
    virtual smart_ptr<I_Table> get_Table() const = 0;
    /// A value type identifier.
    virtual unsigned int get_Type() const = 0;
    /// The type's name in the given locale.
    virtual String TypeString(char const* locale) const = 0;
    /// The properties from which a like field can be created; may be null.
    virtual smart_ptr<I_PropertyContainer> get_Properties() const = 0;
    virtual unsigned int get_MaxLength() const = 0;
    /// False when the engine does not take the length.
    virtual bool put_MaxLength(unsigned int length) = 0;
    /// The bytes that the field's data takes on its device.
    virtual unsigned long long get_Size() const = 0;
    virtual bool get_IsNullable() const = 0;
    virtual void put_IsNullable(bool nullable) = 0;
    virtual bool get_IsTemporary() const = 0;
    /// Whether the engine numbers new records in this field.
    virtual bool get_Identity() const = 0;
    /// Whether the value is calculated from `get_MethodText`.
    virtual bool get_IsMethod() const = 0;
    virtual String const& get_MethodText() const = 0;
    virtual void put_MethodText(String const& text) = 0;
    /// For a cursor's field, the identifiers of the field and table that it was selected from.
    virtual unsigned short get_OriginalFieldID() const = 0;
    virtual int get_OriginalTableID() const = 0;

    // Index

    virtual bool get_IsIndexed() const = 0;
    virtual void put_IsIndexed(bool indexed) = 0;
    virtual bool get_IsUnique() const = 0;
    virtual void put_IsUnique(bool unique) = 0;
    virtual bool get_IndexHashed() const = 0;
    virtual void put_IndexHashed(bool hashed) = 0;

    // Default

    virtual smart_ptr<I_Value const> get_DefaultValue() const = 0;
    virtual void put_DefaultValue(smart_ptr<I_Value const> value) = 0;
    virtual String const& get_DefaultExpression() const = 0;
    virtual void put_DefaultExpression(String const& expression) = 0;
    virtual bool get_IsDefaultExpressionCorrect() const = 0;

    // The value in the record buffer

    /// The identifier of the table's current record.
    virtual unsigned int get_RecID() const = 0;
    virtual bool IsNull() const = 0;
    virtual void SetIsNull(bool isNull, EValueAccess access) = 0;
    /// The value, for reading. It follows the current record: `Clone` it to keep it.
    virtual smart_ptr<I_Value> get_Value() = 0;
    /// The buffer's own value object, for changing it before the record is added or updated.
    virtual smart_ptr<I_Value> get_Value(EValueAccess access) = 0;
    virtual void SetValue(smart_ptr<I_Value const> value) = 0;
    /// Takes the value of the other field.
    virtual void Assign(I_Field* other) = 0;
    virtual void AssignDefault() = 0;
    /// Takes the default where there is one; otherwise a nullable field becomes NULL.
    virtual void SetBlank(EValueAccess access) = 0;
    /// Whether the value was changed since the record was read or stored.
    virtual bool get_IsDirty() const = 0;
    virtual void put_IsDirty(bool dirty) = 0;
};

/// The bytes of a BLOB, Picture, Sound or Movie field, which its value does not carry.
class I_FldBlob : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_FldBlob;

    virtual unsigned int get_DataLength() const = 0;
    /// Copies at most `length` bytes from the start of the data and returns their number.
    virtual unsigned int ReadData(char* buffer, unsigned int length) const = 0;
    /// Replaces the data. `data` may be null when `length` is 0.
    virtual void WriteData(char const* data, unsigned int length) = 0;
};

}  // namespace qmx
