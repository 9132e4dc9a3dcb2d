#pragma once

#include "QMX/publ/Values/NativeAccessors.h"
#include "QMX/publ/Values/Numbers/NumberCast.h"
#include "QMX/publ/Values/Numbers/ShortText.h"
#include "QMX/publ/Values/Numbers/policyInPlace.h"
#include "QMX/publ/Values/Value_Base.h"
#include "QMX/publ/Values/policyNullable.h"

namespace qmx {

/// A value whose datum is one native number. Its instances are the boolean and integer values, and the bases of
/// the floating-point, money, calendar and enumeration values. All of them are compiled in `Value_Numeric.cpp`.
///
/// Nothing here fails: numbers that do not fit are converted by `NumberCast`, and text is read by `ParseNumber`.
/// Packets carry the datum but not the NULL state, which `From` and `Increment` leave alone.
template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
class Value_Numeric : public NativeAccessors<Value_Numeric<Type, Category, Storage>, Value_Base>, public Storage {
public:
    using Native = typename Storage::Native;

    Value_Numeric() = default;
    explicit Value_Numeric(Native datum) : Storage(datum) {}

    I_Value_Ptr Clone(bool copyData) const override;

    unsigned int get_Allocated() const override;
    bool put_Allocated(unsigned int bytes) override;
    unsigned int get_ByteLength() const override;
    void put_ByteLength(unsigned int bytes) override;
    VALUE_CATEGORY get_Category() const override;
    void put_IsNull(bool isNull) override;
    unsigned int get_MaxChars() const override;
    unsigned int get_Type() const override;
    char* begin() const override;
    char* end() const override;

    unsigned int CopyToIndex(void* key, bool swapBytes) const override;
    void CopyFromIndex(void const* key, bool swapBytes) override;
    int Compare(I_Value const& other, COMPARE_TYPE how = NatureCompare) const override;
    int CompareToIndexValue(I_Value const* value, void const* key, unsigned int maxChars,
                            bool swapBytes) const override;
    int CompareIndexValues(void const* key1, void const* key2, bool swapBytes) const override;
    int CompareOnlyValueTo(char const* data) const override;

    String get_String(int limit = -1) const override;
    /// Without a buffer or a positive limit, booleans and integers return `buffer`; the other types return null.
    char* get_String(char* buffer, int maxChars) const override;
    UChar* get_String(UChar* buffer, int maxChars) const override;
    using Value_Base::put_String;
    /// A null text is 0, except that a nullable boolean or integer keeps its datum.
    void put_String(UChar const* begin, UChar const* end = nullptr) override;
    void put_String(char const* begin, char const* end = nullptr) override;

    void SwapBytes() override;
    void SwapBytes(void* data) const override;
    void SwapBytes(void const* source, void* target) override;
    unsigned int get_BinaryRepresentationByteLength() const override;
    void FromBinaryRepresentation(char const* data) override;
    void ToBinaryRepresentation(char* data) const override;

    void Init() override;
    void Increment() override;

    void From(I_PacketRcv* packet, bool flag) override;
    void To(I_PacketSnd* packet, bool flag) const override;

protected:
    friend NativeAccessors<Value_Numeric, Value_Base>;

    bool AssignDatum(I_Value const& source) override;

    /// The text form of the datum, which all three forms of `get_String` hand out.
    virtual ShortText Print() const;

    /// Stores the datum and ends the NULL state.
    void StoreDatum(Native datum);

    template <class T>
    void StoreNumber(T value) {
        StoreDatum(NumberCast<Native>(value));
    }

    template <class T>
    T LoadNumber() const {
        return NumberCast<T>(this->mDatum);
    }

private:
    static constexpr bool kIsInteger = Category == VALUE_CATEGORY::Integer || Category == VALUE_CATEGORY::UInteger;

    Native Load(void const* data, bool swapBytes = false) const;

    template <class Char>
    Char* WriteText(Char* buffer, int maxChars) const;
    template <class Char>
    void ReadText(Char const* begin, Char const* end);
};

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
class Value_Numeric_Nullable final : public policyNullable<Value_Numeric<Type, Category, Storage>> {
public:
    Value_Numeric_Nullable() = default;
    /// A value that is not NULL.
    explicit Value_Numeric_Nullable(typename Storage::Native datum);

    I_Value_Ptr Clone(bool copyData) const override;
};

template <class T>
using InPlace = policyInPlace<type_traits<T>>;

using Value_bool = Value_Numeric<kTypeBoolean, VALUE_CATEGORY::UInteger, InPlace<bool>>;
using Value_byte = Value_Numeric<kTypeByte, VALUE_CATEGORY::UInteger, InPlace<unsigned char>>;
using Value_short = Value_Numeric<kTypeShort, VALUE_CATEGORY::Integer, InPlace<short>>;
using Value_ushort = Value_Numeric<kTypeUShort, VALUE_CATEGORY::UInteger, InPlace<unsigned short>>;
using Value_medium = Value_Numeric<kTypeMedium, VALUE_CATEGORY::Integer, InPlace<int>>;
using Value_umedium = Value_Numeric<kTypeUMedium, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;
using Value_long = Value_Numeric<kTypeLong, VALUE_CATEGORY::Integer, InPlace<int>>;
using Value_ulong = Value_Numeric<kTypeULong, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;
using Value_llong = Value_Numeric<kTypeLLong, VALUE_CATEGORY::Integer, InPlace<long long>>;
using Value_ullong = Value_Numeric<kTypeULLong, VALUE_CATEGORY::UInteger, InPlace<unsigned long long>>;
using Value_objectptr = Value_Numeric<kTypeObjectPtr, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;

using Value_bool_null = Value_Numeric_Nullable<kTypeBoolean, VALUE_CATEGORY::UInteger, InPlace<bool>>;
using Value_byte_null = Value_Numeric_Nullable<kTypeByte, VALUE_CATEGORY::UInteger, InPlace<unsigned char>>;
using Value_short_null = Value_Numeric_Nullable<kTypeShort, VALUE_CATEGORY::Integer, InPlace<short>>;
using Value_ushort_null = Value_Numeric_Nullable<kTypeUShort, VALUE_CATEGORY::UInteger, InPlace<unsigned short>>;
using Value_medium_null = Value_Numeric_Nullable<kTypeMedium, VALUE_CATEGORY::Integer, InPlace<int>>;
using Value_umedium_null = Value_Numeric_Nullable<kTypeUMedium, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;
using Value_long_null = Value_Numeric_Nullable<kTypeLong, VALUE_CATEGORY::Integer, InPlace<int>>;
using Value_ulong_null = Value_Numeric_Nullable<kTypeULong, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;
using Value_llong_null = Value_Numeric_Nullable<kTypeLLong, VALUE_CATEGORY::Integer, InPlace<long long>>;
using Value_ullong_null = Value_Numeric_Nullable<kTypeULLong, VALUE_CATEGORY::UInteger, InPlace<unsigned long long>>;
using Value_objectptr_null = Value_Numeric_Nullable<kTypeObjectPtr, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;

extern template class Value_Numeric<kTypeBoolean, VALUE_CATEGORY::UInteger, InPlace<bool>>;
extern template class Value_Numeric<kTypeByte, VALUE_CATEGORY::UInteger, InPlace<unsigned char>>;
extern template class Value_Numeric<kTypeShort, VALUE_CATEGORY::Integer, InPlace<short>>;
extern template class Value_Numeric<kTypeUShort, VALUE_CATEGORY::UInteger, InPlace<unsigned short>>;
extern template class Value_Numeric<kTypeMedium, VALUE_CATEGORY::Integer, InPlace<int>>;
extern template class Value_Numeric<kTypeUMedium, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;
extern template class Value_Numeric<kTypeLong, VALUE_CATEGORY::Integer, InPlace<int>>;
extern template class Value_Numeric<kTypeULong, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;
extern template class Value_Numeric<kTypeLLong, VALUE_CATEGORY::Integer, InPlace<long long>>;
extern template class Value_Numeric<kTypeULLong, VALUE_CATEGORY::UInteger, InPlace<unsigned long long>>;
extern template class Value_Numeric<kTypeObjectPtr, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;
extern template class Value_Numeric<kTypeFloat, VALUE_CATEGORY::Real, InPlace<float>>;
extern template class Value_Numeric<kTypeDouble, VALUE_CATEGORY::Real, InPlace<double>>;
extern template class Value_Numeric<kTypeDate, VALUE_CATEGORY::Date, InPlace<int>>;
extern template class Value_Numeric<kTypeTime, VALUE_CATEGORY::Time, InPlace<unsigned int>>;
extern template class Value_Numeric<kTypeDateTime, VALUE_CATEGORY::DateTime, InPlace<long long>>;
extern template class Value_Numeric<kTypeMoney, VALUE_CATEGORY::Money, InPlace<long long>>;

extern template class Value_Numeric_Nullable<kTypeBoolean, VALUE_CATEGORY::UInteger, InPlace<bool>>;
extern template class Value_Numeric_Nullable<kTypeByte, VALUE_CATEGORY::UInteger, InPlace<unsigned char>>;
extern template class Value_Numeric_Nullable<kTypeShort, VALUE_CATEGORY::Integer, InPlace<short>>;
extern template class Value_Numeric_Nullable<kTypeUShort, VALUE_CATEGORY::UInteger, InPlace<unsigned short>>;
extern template class Value_Numeric_Nullable<kTypeMedium, VALUE_CATEGORY::Integer, InPlace<int>>;
extern template class Value_Numeric_Nullable<kTypeUMedium, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;
extern template class Value_Numeric_Nullable<kTypeLong, VALUE_CATEGORY::Integer, InPlace<int>>;
extern template class Value_Numeric_Nullable<kTypeULong, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;
extern template class Value_Numeric_Nullable<kTypeLLong, VALUE_CATEGORY::Integer, InPlace<long long>>;
extern template class Value_Numeric_Nullable<kTypeULLong, VALUE_CATEGORY::UInteger, InPlace<unsigned long long>>;
extern template class Value_Numeric_Nullable<kTypeObjectPtr, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;

}  // namespace qmx
