#include "QMX/publ/Values/Enums/Value_enum.h"

#include <algorithm>
#include <utility>

#include "QMX/publ/Util_classes/Strings/TextHooks.h"
#include "QMX/publ/Values/Enums/EnumNames.h"
#include "QMX/publ/Values/Numbers/BoundedText.h"

namespace qmx {
namespace {

void CopyUnits(UChar const* inUnits, UChar* outBuf, int inCount) { pku_strncpy(outBuf, inUnits, inCount); }

void CopyUnits(UChar const* inUnits, char* outBuf, int inCount) { pku_u2a(inUnits, outBuf, inCount, true); }

int CutLength(String const& inText, int inLimit) {
    return inLimit < 0 ? inText.length() : std::min(inText.length(), inLimit);
}

}  // namespace

template <unsigned int StorageType, class Storage, unsigned int Type>
Value_enum<StorageType, Storage, Type>::Value_enum(smart_ptr<I_Type_Enumerated> inType)
    : mEnumType(std::move(inType)), mTypeView(query<I_Type>(mEnumType.get())) {
    if (!mTypeView) return;
    String const& name = mTypeView->get_DefaultValue();
    if (!name.isEmpty()) this->mDatum = static_cast<Native>(mEnumType->get_ValueByName(name));
}

template <unsigned int StorageType, class Storage, unsigned int Type>
smart_ptr<I_Type_Enumerated> Value_enum<StorageType, Storage, Type>::get_EnumType() const {
    return mEnumType;
}

template <unsigned int StorageType, class Storage, unsigned int Type>
I_Value_Ptr Value_enum<StorageType, Storage, Type>::Clone(bool inCopyData) const {
    return Value_Base::CloneOf(*this, inCopyData);
}

template <unsigned int StorageType, class Storage, unsigned int Type>
VALUE_CATEGORY Value_enum<StorageType, Storage, Type>::get_Category() const {
    return VALUE_CATEGORY::Enum;
}

template <unsigned int StorageType, class Storage, unsigned int Type>
unsigned int Value_enum<StorageType, Storage, Type>::get_MaxChars() const {
    return mTypeView ? mTypeView->get_MaxChars() : 0;
}

template <unsigned int StorageType, class Storage, unsigned int Type>
unsigned int Value_enum<StorageType, Storage, Type>::get_Type() const {
    return Type;
}

template <unsigned int StorageType, class Storage, unsigned int Type>
String Value_enum<StorageType, Storage, Type>::get_TypeString(char const*) const {
    return GetEnumTypeName(mEnumType.get());
}

template <unsigned int StorageType, class Storage, unsigned int Type>
String const& Value_enum<StorageType, Storage, Type>::Name() const {
    if (!mEnumType || this->mDatum == 0 || this->get_IsNull()) return String::sEmpty();
    return mEnumType->get_ValueName(this->mDatum);
}

template <unsigned int StorageType, class Storage, unsigned int Type>
String Value_enum<StorageType, Storage, Type>::get_String(int inLimit) const {
    String const& name = Name();
    return name.left(CutLength(name, inLimit));
}

template <unsigned int StorageType, class Storage, unsigned int Type>
template <class Char>
Char* Value_enum<StorageType, Storage, Type>::WriteName(Char* outBuf, int inMaxChars) const {
    if (!outBuf) return outBuf;
    if (this->get_IsNull() && inMaxChars > 0) *outBuf = 0;

    String const& name = Name();
    int const count = CutLength(name, inMaxChars);
    if (count == 0) return outBuf;
    CopyUnits(name.c_str(), outBuf, count);
    outBuf[count] = 0;
    return outBuf + count;
}

template <unsigned int StorageType, class Storage, unsigned int Type>
char* Value_enum<StorageType, Storage, Type>::get_String(char* outBuf, int inMaxChars) const {
    return WriteName(outBuf, inMaxChars);
}

template <unsigned int StorageType, class Storage, unsigned int Type>
UChar* Value_enum<StorageType, Storage, Type>::get_String(UChar* outBuf, int inMaxChars) const {
    return WriteName(outBuf, inMaxChars);
}

template <unsigned int StorageType, class Storage, unsigned int Type>
void Value_enum<StorageType, Storage, Type>::put_String(String const& inText) {
    this->StoreDatum(static_cast<Native>(GetEnumValueAsInt(inText, mEnumType)));
}

template <unsigned int StorageType, class Storage, unsigned int Type>
void Value_enum<StorageType, Storage, Type>::put_String(UChar const* inBegin, UChar const* inEnd) {
    put_String(inBegin && inEnd ? String(inBegin, inEnd) : String(inBegin));
}

template <unsigned int StorageType, class Storage, unsigned int Type>
void Value_enum<StorageType, Storage, Type>::put_String(char const* inBegin, char const* inEnd) {
    put_String(String(BoundedText(inBegin, inEnd)));
}

template <unsigned int StorageType, class Storage, unsigned int Type>
void Value_enum<StorageType, Storage, Type>::StoreChecked(unsigned short inValue) {
    CheckValue(inValue, mEnumType);
    this->StoreDatum(static_cast<Native>(inValue));
}

template <unsigned int StorageType, class Storage, unsigned int Type>
void Value_enum<StorageType, Storage, Type>::Init() {}

template <unsigned int StorageType, class Storage, unsigned int Type>
void Value_enum<StorageType, Storage, Type>::Increment() {}

template <unsigned int StorageType, class Storage, unsigned int Type>
Value_enum_null<StorageType, Storage, Type>::Value_enum_null(smart_ptr<I_Type_Enumerated> inType)
    : Value_enum_null::policyNullable(std::move(inType)) {
    this->put_IsNull(this->mDatum == 0);
}

template <unsigned int StorageType, class Storage, unsigned int Type>
I_Value_Ptr Value_enum_null<StorageType, Storage, Type>::Clone(bool inCopyData) const {
    return Value_Base::CloneOf(*this, inCopyData);
}

template class Value_enum<kTypeByte, InPlace<unsigned char>, kTypeEnum8>;
template class Value_enum<kTypeUShort, InPlace<unsigned short>, kTypeEnum16>;
template class Value_enum_null<kTypeByte, InPlace<unsigned char>, kTypeEnum8>;
template class Value_enum_null<kTypeUShort, InPlace<unsigned short>, kTypeEnum16>;

smart_ptr<I_Type_Enumerated> GetEnumType(I_Value const& inValue) {
    if (auto const* const narrow = dynamic_cast<Value_enum8 const*>(&inValue)) return narrow->get_EnumType();
    if (auto const* const wide = dynamic_cast<Value_enum16 const*>(&inValue)) return wide->get_EnumType();
    return nullptr;
}

}  // namespace qmx
