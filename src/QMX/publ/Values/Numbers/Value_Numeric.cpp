#include "QMX/publ/Values/Numbers/Value_Numeric.h"

#include <cstring>
#include <tuple>

#include "QMX/publ/Base/I_Packet.h"
#include "QMX/publ/Values/Numbers/CompareNumbers.h"
#include "QMX/publ/Values/Numbers/NumberForms.h"

namespace qmx {
namespace {

/// What differs between the native types: the longest text and the packet operations.
template <class T>
struct NativeForm {
    unsigned int maxChars;
    void (I_PacketSnd::*put)(T);
    T (I_PacketRcv::*get)();
};

constexpr std::tuple kNativeForms{
    NativeForm<bool>{7, &I_PacketSnd::PutBoolean, &I_PacketRcv::GetBoolean},
    NativeForm<unsigned char>{3, &I_PacketSnd::PutByte, &I_PacketRcv::GetByte},
    NativeForm<short>{6, &I_PacketSnd::PutShort, &I_PacketRcv::GetShort},
    NativeForm<unsigned short>{5, &I_PacketSnd::PutUShort, &I_PacketRcv::GetUShort},
    NativeForm<int>{11, &I_PacketSnd::PutLong, &I_PacketRcv::GetLong},
    NativeForm<unsigned int>{10, &I_PacketSnd::PutULong, &I_PacketRcv::GetULong},
    NativeForm<long long>{20, &I_PacketSnd::PutLLong, &I_PacketRcv::GetLLong},
    NativeForm<unsigned long long>{20, &I_PacketSnd::PutULLong, &I_PacketRcv::GetULLong},
    NativeForm<float>{20, &I_PacketSnd::PutFloat, &I_PacketRcv::GetFloat},
    NativeForm<double>{40, &I_PacketSnd::PutDouble, &I_PacketRcv::GetDouble},
};

template <class T>
constexpr NativeForm<T> kFormOf = std::get<NativeForm<T>>(kNativeForms);

}  // namespace

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
I_Value_Ptr Value_Numeric<Type, Category, Storage>::Clone(bool copyData) const {
    return Value_Base::CloneOf(*this, copyData);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
unsigned int Value_Numeric<Type, Category, Storage>::get_Allocated() const {
    return sizeof(Native);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
bool Value_Numeric<Type, Category, Storage>::put_Allocated(unsigned int) {
    return false;
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
unsigned int Value_Numeric<Type, Category, Storage>::get_ByteLength() const {
    return sizeof(Native);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
void Value_Numeric<Type, Category, Storage>::put_ByteLength(unsigned int) {}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
VALUE_CATEGORY Value_Numeric<Type, Category, Storage>::get_Category() const {
    return Category;
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
void Value_Numeric<Type, Category, Storage>::put_IsNull(bool isNull) {
    if (isNull) this->mDatum = Native{};
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
unsigned int Value_Numeric<Type, Category, Storage>::get_MaxChars() const {
    return kFormOf<Native>.maxChars;
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
unsigned int Value_Numeric<Type, Category, Storage>::get_Type() const {
    return Type;
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
char* Value_Numeric<Type, Category, Storage>::begin() const {
    return reinterpret_cast<char*>(const_cast<Native*>(this->get_ValuePtr()));
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
char* Value_Numeric<Type, Category, Storage>::end() const {
    return begin() + sizeof(Native);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
void Value_Numeric<Type, Category, Storage>::StoreDatum(Native datum) {
    this->mDatum = datum;
    put_IsNull(false);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
bool Value_Numeric<Type, Category, Storage>::AssignDatum(I_Value const& source) {
    if (Value_Base::AssignDatum(source)) return true;
    // The matrix knows no type that a host has added.
    if (source.get_Type() != get_Type()) return false;
    StoreDatum(Load(source.begin()));
    return true;
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
auto Value_Numeric<Type, Category, Storage>::Load(void const* data, bool swapBytes) const -> Native {
    // Stored bytes need not be aligned, nor be a valid bool.
    std::conditional_t<std::is_same_v<Native, bool>, unsigned char, Native> datum;
    std::memcpy(&datum, data, sizeof datum);
    if (swapBytes) Storage::SwapBytes(&datum);
    return static_cast<Native>(datum);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
unsigned int Value_Numeric<Type, Category, Storage>::CopyToIndex(void* key, bool swapBytes) const {
    std::memcpy(key, &this->mDatum, sizeof(Native));
    if (swapBytes) Storage::SwapBytes(key);
    return sizeof(Native);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
void Value_Numeric<Type, Category, Storage>::CopyFromIndex(void const* key, bool swapBytes) {
    StoreDatum(Load(key, swapBytes));
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
int Value_Numeric<Type, Category, Storage>::Compare(I_Value const& other, COMPARE_TYPE) const {
    return other.get_IsNull() ? 1 : CompareNumbers(this->mDatum, Load(other.begin()));
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
int Value_Numeric<Type, Category, Storage>::CompareToIndexValue(I_Value const* value, void const* key, unsigned int,
                                                                bool swapBytes) const {
    return CompareNumberKeys(Load(value->begin()), Load(key, swapBytes));
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
int Value_Numeric<Type, Category, Storage>::CompareIndexValues(void const* key1, void const* key2,
                                                               bool swapBytes) const {
    return CompareNumberKeys(Load(key1, swapBytes), Load(key2, swapBytes));
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
int Value_Numeric<Type, Category, Storage>::CompareOnlyValueTo(char const* data) const {
    return CompareNumberKeys(this->mDatum, Load(data));
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
ShortText Value_Numeric<Type, Category, Storage>::Print() const {
    return PrintNumber(this->mDatum);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
String Value_Numeric<Type, Category, Storage>::get_String(int limit) const {
    return this->get_IsNull() ? String() : Print().ToString(limit);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
template <class Char>
Char* Value_Numeric<Type, Category, Storage>::WriteText(Char* buffer, int maxChars) const {
    bool const hasRoom = buffer && maxChars > 0;
    if (this->get_IsNull()) {
        if (hasRoom && !kIsInteger) *buffer = 0;
        return buffer;
    }
    if (!hasRoom) return kIsInteger ? buffer : nullptr;
    return Print().CopyTo(buffer, static_cast<std::size_t>(maxChars));
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
char* Value_Numeric<Type, Category, Storage>::get_String(char* buffer, int maxChars) const {
    return WriteText(buffer, maxChars);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
UChar* Value_Numeric<Type, Category, Storage>::get_String(UChar* buffer, int maxChars) const {
    return WriteText(buffer, maxChars);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
template <class Char>
void Value_Numeric<Type, Category, Storage>::ReadText(Char const* begin, Char const* end) {
    bool const keepsDatum = !begin && kIsInteger && this->get_IsNullable();
    StoreDatum(keepsDatum ? this->mDatum : ParseNumber<Native>(begin, end));
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
void Value_Numeric<Type, Category, Storage>::put_String(UChar const* begin, UChar const* end) {
    ReadText(begin, end);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
void Value_Numeric<Type, Category, Storage>::put_String(char const* begin, char const* end) {
    ReadText(begin, end);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
void Value_Numeric<Type, Category, Storage>::SwapBytes() {
    Storage::SwapBytes();
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
void Value_Numeric<Type, Category, Storage>::SwapBytes(void* data) const {
    Storage::SwapBytes(data);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
void Value_Numeric<Type, Category, Storage>::SwapBytes(void const* source, void* target) {
    Storage::SwapBytes(source, target);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
unsigned int Value_Numeric<Type, Category, Storage>::get_BinaryRepresentationByteLength() const {
    return sizeof(Native);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
void Value_Numeric<Type, Category, Storage>::FromBinaryRepresentation(char const* data) {
    StoreDatum(Load(data));
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
void Value_Numeric<Type, Category, Storage>::ToBinaryRepresentation(char* data) const {
    std::memcpy(data, &this->mDatum, sizeof(Native));
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
void Value_Numeric<Type, Category, Storage>::Init() {
    StoreNumber(1);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
void Value_Numeric<Type, Category, Storage>::Increment() {
    if constexpr (std::is_floating_point_v<Native>)
        this->mDatum += 1;
    else
        this->mDatum = WrappingAdd(this->mDatum, Native{1});
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
void Value_Numeric<Type, Category, Storage>::From(I_PacketRcv* packet, bool) {
    this->mDatum = (packet->*kFormOf<Native>.get)();
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
void Value_Numeric<Type, Category, Storage>::To(I_PacketSnd* packet, bool) const {
    (packet->*kFormOf<Native>.put)(this->mDatum);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
Value_Numeric_Nullable<Type, Category, Storage>::Value_Numeric_Nullable(typename Storage::Native datum) {
    this->StoreDatum(datum);
}

template <unsigned int Type, VALUE_CATEGORY Category, class Storage>
I_Value_Ptr Value_Numeric_Nullable<Type, Category, Storage>::Clone(bool copyData) const {
    return Value_Base::CloneOf(*this, copyData);
}

template class Value_Numeric<kTypeBoolean, VALUE_CATEGORY::UInteger, InPlace<bool>>;
template class Value_Numeric<kTypeByte, VALUE_CATEGORY::UInteger, InPlace<unsigned char>>;
template class Value_Numeric<kTypeShort, VALUE_CATEGORY::Integer, InPlace<short>>;
template class Value_Numeric<kTypeUShort, VALUE_CATEGORY::UInteger, InPlace<unsigned short>>;
template class Value_Numeric<kTypeMedium, VALUE_CATEGORY::Integer, InPlace<int>>;
template class Value_Numeric<kTypeUMedium, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;
template class Value_Numeric<kTypeLong, VALUE_CATEGORY::Integer, InPlace<int>>;
template class Value_Numeric<kTypeULong, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;
template class Value_Numeric<kTypeLLong, VALUE_CATEGORY::Integer, InPlace<long long>>;
template class Value_Numeric<kTypeULLong, VALUE_CATEGORY::UInteger, InPlace<unsigned long long>>;
template class Value_Numeric<kTypeObjectPtr, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;
template class Value_Numeric<kTypeFloat, VALUE_CATEGORY::Real, InPlace<float>>;
template class Value_Numeric<kTypeDouble, VALUE_CATEGORY::Real, InPlace<double>>;
template class Value_Numeric<kTypeDate, VALUE_CATEGORY::Date, InPlace<int>>;
template class Value_Numeric<kTypeTime, VALUE_CATEGORY::Time, InPlace<unsigned int>>;
template class Value_Numeric<kTypeDateTime, VALUE_CATEGORY::DateTime, InPlace<long long>>;
template class Value_Numeric<kTypeMoney, VALUE_CATEGORY::Money, InPlace<long long>>;

template class Value_Numeric_Nullable<kTypeBoolean, VALUE_CATEGORY::UInteger, InPlace<bool>>;
template class Value_Numeric_Nullable<kTypeByte, VALUE_CATEGORY::UInteger, InPlace<unsigned char>>;
template class Value_Numeric_Nullable<kTypeShort, VALUE_CATEGORY::Integer, InPlace<short>>;
template class Value_Numeric_Nullable<kTypeUShort, VALUE_CATEGORY::UInteger, InPlace<unsigned short>>;
template class Value_Numeric_Nullable<kTypeMedium, VALUE_CATEGORY::Integer, InPlace<int>>;
template class Value_Numeric_Nullable<kTypeUMedium, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;
template class Value_Numeric_Nullable<kTypeLong, VALUE_CATEGORY::Integer, InPlace<int>>;
template class Value_Numeric_Nullable<kTypeULong, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;
template class Value_Numeric_Nullable<kTypeLLong, VALUE_CATEGORY::Integer, InPlace<long long>>;
template class Value_Numeric_Nullable<kTypeULLong, VALUE_CATEGORY::UInteger, InPlace<unsigned long long>>;
template class Value_Numeric_Nullable<kTypeObjectPtr, VALUE_CATEGORY::UInteger, InPlace<unsigned int>>;

}  // namespace qmx
