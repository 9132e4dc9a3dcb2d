/*
 * Implements enumeration values that store an enumerator's number and turn it into a name, or a
 * name into the number, through the enumerated type they hold. Text enters by `GetEnumValueAsInt`
 * and native numbers by `StoreChecked`; both look the input up first and call `StoreDatum` last,
 * so a lookup that throws leaves the old datum and NULL state. All text getters start from `Name`,
 * which settles what NULL, 0 and a missing type look like. The nullable variant adds only its
 * starting state and its own `Clone`.
 */
#include "QMX/publ/Values/Enums/Value_enum.h"

#include <algorithm>
#include <utility>

#include "QMX/publ/Util_classes/Strings/TextHooks.h"
#include "QMX/publ/Values/Enums/EnumNames.h"
#include "QMX/publ/Values/Numbers/BoundedText.h"
#include "QMX/publ/Values/Texts/TextViews.h"

namespace qmx {
namespace {

// Overloads on the buffer type keep `WriteName` a single template: UTF-16 units are copied as they
// are, an 8-bit buffer gets them converted.
void CopyUnits(UChar const* units, UChar* buffer, int count) { pku_strncpy(buffer, units, count); }

void CopyUnits(UChar const* units, char* buffer, int count) { pku_u2a(units, buffer, count, true); }

// For a name of 5 units, limit -1 gives 5, limit 3 gives 3 and limit 9 gives 5.
int CutLength(String const& text, int limit) { return limit < 0 ? text.length() : std::min(text.length(), limit); }

}  // namespace

// `mTypeView` is obtained from `mEnumType`, not from `type`, which has been moved from by then.
// This needs `mEnumType` to stay declared first in the class, because members are initialized in
// declaration order.
template <unsigned int StorageType, class Storage, unsigned int Type>
Value_enum<StorageType, Storage, Type>::Value_enum(smart_ptr<I_Type_Enumerated> type)
    : mEnumType(std::move(type)), mTypeView(query<I_Type>(mEnumType.get())) {
    if (!mTypeView) return;
    String const& name = mTypeView->get_DefaultValue();
    // An empty default name means there is no default, and the datum keeps its initial state.
    if (!name.isEmpty()) this->mDatum = static_cast<Native>(mEnumType->get_ValueByName(name));
}

template <unsigned int StorageType, class Storage, unsigned int Type>
smart_ptr<I_Type_Enumerated> Value_enum<StorageType, Storage, Type>::get_EnumType() const {
    return mEnumType;
}

template <unsigned int StorageType, class Storage, unsigned int Type>
I_Value_Ptr Value_enum<StorageType, Storage, Type>::Clone(bool copyData) const {
    return Value_Base::CloneOf(*this, copyData);
}

template <unsigned int StorageType, class Storage, unsigned int Type>
VALUE_CATEGORY Value_enum<StorageType, Storage, Type>::get_Category() const {
    return VALUE_CATEGORY::Enum;
}

template <unsigned int StorageType, class Storage, unsigned int Type>
unsigned int Value_enum<StorageType, Storage, Type>::get_MaxChars() const {
    return mTypeView ? mTypeView->get_MaxChars() : 0;
}

// `Type` is the enumeration's identifier; `StorageType` names only the integer type that the
// numeric base works with.
template <unsigned int StorageType, class Storage, unsigned int Type>
unsigned int Value_enum<StorageType, Storage, Type>::get_Type() const {
    return Type;
}

template <unsigned int StorageType, class Storage, unsigned int Type>
String Value_enum<StorageType, Storage, Type>::get_TypeString(char const*) const {
    return GetEnumTypeName(mEnumType.get());
}

// The type is not asked for a name when the datum is 0 or NULL; the shared empty string answers
// instead.
template <unsigned int StorageType, class Storage, unsigned int Type>
String const& Value_enum<StorageType, Storage, Type>::Name() const {
    if (!mEnumType || this->mDatum == 0 || this->get_IsNull()) return String::sEmpty();
    return mEnumType->get_ValueName(this->mDatum);
}

template <unsigned int StorageType, class Storage, unsigned int Type>
String Value_enum<StorageType, Storage, Type>::get_String(int limit) const {
    return String(WholeCharacters(Name().view(), limit));
}

// With the name "green" and `maxChars` 3, `count` is 3: "gre" is copied, the terminator goes to
// `buffer[3]`, and the result is `buffer + 3`. The buffer therefore needs `count + 1` units.
template <unsigned int StorageType, class Storage, unsigned int Type>
template <class Char>
Char* Value_enum<StorageType, Storage, Type>::WriteName(Char* buffer, int maxChars) const {
    if (!buffer) return buffer;
    if (this->get_IsNull() && maxChars > 0) *buffer = 0;

    String const& name = Name();
    int const count = CutLength(name, maxChars);
    // Nothing is written for an empty name, so a limit of 0 never touches the buffer. Only NULL
    // with a positive limit has left a terminator above; otherwise callers must go by the returned
    // position.
    if (count == 0) return buffer;
    CopyUnits(name.c_str(), buffer, count);
    buffer[count] = 0;
    return buffer + count;
}

template <unsigned int StorageType, class Storage, unsigned int Type>
char* Value_enum<StorageType, Storage, Type>::get_String(char* buffer, int maxChars) const {
    return WriteName(buffer, maxChars);
}

template <unsigned int StorageType, class Storage, unsigned int Type>
UChar* Value_enum<StorageType, Storage, Type>::get_String(UChar* buffer, int maxChars) const {
    return WriteName(buffer, maxChars);
}

// The cast to `Native` relies on the type's identifiers fitting the storage, at most 255 for
// `Value_enum8`.
template <unsigned int StorageType, class Storage, unsigned int Type>
void Value_enum<StorageType, Storage, Type>::put_String(String const& text) {
    this->StoreDatum(static_cast<Native>(GetEnumValueAsInt(text, mEnumType)));
}

template <unsigned int StorageType, class Storage, unsigned int Type>
void Value_enum<StorageType, Storage, Type>::put_String(UChar const* begin, UChar const* end) {
    put_String(begin && end ? String(begin, end) : String(begin));
}

// A null text becomes the empty text here, which stands for no value.
template <unsigned int StorageType, class Storage, unsigned int Type>
void Value_enum<StorageType, Storage, Type>::put_String(char const* begin, char const* end) {
    put_String(String(BoundedText(begin, end)));
}

template <unsigned int StorageType, class Storage, unsigned int Type>
void Value_enum<StorageType, Storage, Type>::StoreChecked(unsigned short value) {
    CheckValue(value, mEnumType);
    this->StoreDatum(static_cast<Native>(value));
}

template <unsigned int StorageType, class Storage, unsigned int Type>
void Value_enum<StorageType, Storage, Type>::Init() {}

template <unsigned int StorageType, class Storage, unsigned int Type>
void Value_enum<StorageType, Storage, Type>::Increment() {}

// The base constructor has already looked up the default, so a datum of 0 here means that none was
// found. A default with identifier 3 starts as 3 and not NULL.
template <unsigned int StorageType, class Storage, unsigned int Type>
Value_enum_null<StorageType, Storage, Type>::Value_enum_null(smart_ptr<I_Type_Enumerated> type)
    : Value_enum_null::policyNullable(std::move(type)) {
    this->put_IsNull(this->mDatum == 0);
}

// Repeated here so that `CloneOf` receives the object as a `Value_enum_null`, not as its base.
template <unsigned int StorageType, class Storage, unsigned int Type>
I_Value_Ptr Value_enum_null<StorageType, Storage, Type>::Clone(bool copyData) const {
    return Value_Base::CloneOf(*this, copyData);
}

// The member bodies exist only in this source file, and the header declares these same four as
// `extern template`. Another width needs a line in both places.
template class Value_enum<kTypeByte, InPlace<unsigned char>, kTypeEnum8>;
template class Value_enum<kTypeUShort, InPlace<unsigned short>, kTypeEnum16>;
template class Value_enum_null<kTypeByte, InPlace<unsigned char>, kTypeEnum8>;
template class Value_enum_null<kTypeUShort, InPlace<unsigned short>, kTypeEnum16>;

// The two widths are separate classes, so each needs its own cast. Casting pointers gives null on
// a mismatch, where a reference cast would throw.
smart_ptr<I_Type_Enumerated> GetEnumType(I_Value const& value) {
    if (auto const* const narrow = dynamic_cast<Value_enum8 const*>(&value)) return narrow->get_EnumType();
    if (auto const* const wide = dynamic_cast<Value_enum16 const*>(&value)) return wide->get_EnumType();
    return nullptr;
}

}  // namespace qmx
