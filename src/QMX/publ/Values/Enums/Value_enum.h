#pragma once

#include "QMX/publ/Values/Numbers/Value_Numeric.h"
#include "qmx_engine_interfaces/I_Type.h"
#include "qmx_engine_interfaces/I_Type_Enumerated.h"

namespace qmx {

/// A value of an enumerated type: the number of an enumerator, or 0 for none. Its text is the enumerator's name,
/// and values compare by number.
///
/// The text and native setters throw `xValueError`, and change nothing, for what names no enumerator. The packet,
/// index and binary forms are not checked; a number without a name has the empty text.
template <unsigned int StorageType, class Storage, unsigned int Type>
class Value_enum : public NativeAccessors<Value_enum<StorageType, Storage, Type>,
                                          Value_Numeric<StorageType, VALUE_CATEGORY::UInteger, Storage>> {
public:
    /// Starts with the type's default enumerator.
    explicit Value_enum(smart_ptr<I_Type_Enumerated> type);

    smart_ptr<I_Type_Enumerated> get_EnumType() const;

    I_Value_Ptr Clone(bool copyData) const override;
    VALUE_CATEGORY get_Category() const override;
    unsigned int get_MaxChars() const override;
    unsigned int get_Type() const override;
    String get_TypeString(char const* locale = nullptr) const override;

    String get_String(int limit = -1) const override;
    /// With a negative limit the buffer must hold the whole name.
    char* get_String(char* buffer, int maxChars) const override;
    UChar* get_String(UChar* buffer, int maxChars) const override;
    void put_String(String const& text) override;
    void put_String(UChar const* begin, UChar const* end = nullptr) override;
    void put_String(char const* begin, char const* end = nullptr) override;

    /// Enumerators form no sequence: these two do nothing.
    void Init() override;
    void Increment() override;

private:
    using Native = typename Storage::Native;
    friend NativeAccessors<Value_enum, Value_Numeric<StorageType, VALUE_CATEGORY::UInteger, Storage>>;

    template <class T>
    void StoreNumber(T value) {
        StoreChecked(NumberCast<unsigned short>(value));
    }

    void StoreChecked(unsigned short value);
    String const& Name() const;

    template <class Char>
    Char* WriteName(Char* buffer, int maxChars) const;

    smart_ptr<I_Type_Enumerated> mEnumType;
    smart_ptr<I_Type> mTypeView;
};

/// Starts NULL unless the type has a default enumerator.
template <unsigned int StorageType, class Storage, unsigned int Type>
class Value_enum_null final : public policyNullable<Value_enum<StorageType, Storage, Type>> {
public:
    explicit Value_enum_null(smart_ptr<I_Type_Enumerated> type);

    I_Value_Ptr Clone(bool copyData) const override;
};

using Value_enum8 = Value_enum<kTypeByte, InPlace<unsigned char>, kTypeEnum8>;
using Value_enum16 = Value_enum<kTypeUShort, InPlace<unsigned short>, kTypeEnum16>;
using Value_enum8_null = Value_enum_null<kTypeByte, InPlace<unsigned char>, kTypeEnum8>;
using Value_enum16_null = Value_enum_null<kTypeUShort, InPlace<unsigned short>, kTypeEnum16>;

extern template class Value_enum<kTypeByte, InPlace<unsigned char>, kTypeEnum8>;
extern template class Value_enum<kTypeUShort, InPlace<unsigned short>, kTypeEnum16>;
extern template class Value_enum_null<kTypeByte, InPlace<unsigned char>, kTypeEnum8>;
extern template class Value_enum_null<kTypeUShort, InPlace<unsigned short>, kTypeEnum16>;

/// The type of an enumeration value of either width; empty for any other value.
smart_ptr<I_Type_Enumerated> GetEnumType(I_Value const& value);

}  // namespace qmx
