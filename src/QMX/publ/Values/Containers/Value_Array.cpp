#include "QMX/publ/Values/Containers/Value_Array.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Util_classes/Strings/NumberText.h"
#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "QMX/publ/Values/Numbers/CompareNumbers.h"
#include "QMX/publ/Values/QMX_Value_Factory.h"
#include "QMX/publ/Values/Texts/TextConverters.h"
#include "QMX/publ/Values/TypeNames.h"

namespace qmx {
namespace {

constexpr unsigned int kPseudoTypeSegmentNumber = 101;

/// The name under which a type is refused whether or not the factory knows it.
char const* RefusedFamilyOf(unsigned int inType) {
    return inType == kPseudoTypeSegmentNumber ? "PseudoTypeSegmentNumber" : FactsOf(inType).refusedByArrays;
}

[[noreturn]] void RefuseItemsType(String inName) {
    inName += "-type values as Array items";
    throw xFeatureError(kErrFeatureNotSupported, inName.c_str());
}

void RequireItemsType(unsigned int inItemsType) {
    if (inItemsType == kTypeEmpty) throw xFeatureError(kErrFeatureNotSupported, "Undefined array values type");
}

I_ValueArray& AsArray(I_Value const& inValue) {
    if (auto* const array = query<I_ValueArray>(&inValue)) return *array;
    throw xFeatureError(kErrFeatureNotSupported, "Non-Array-type value as Array");
}

void MakeRoomFor(I_Value const& inSource, I_Value& ioItem) {
    if (ioItem.get_Category() == VALUE_CATEGORY::Binary) ioItem.put_Allocated(ConvertedLength(inSource));
    if (ioItem.get_Category() == VALUE_CATEGORY::String)
        ioItem.put_Allocated(static_cast<unsigned int>(std::min<std::uint64_t>(
            (std::uint64_t{ConvertedLength(inSource)} + 1) * sizeof(UChar), std::numeric_limits<unsigned int>::max())));
}

int CompareItems(I_Value_Ptr const& inLeft, I_Value_Ptr const& inRight) {
    if (auto const nullFirst = CompareNulls(*inLeft, *inRight)) return -*nullFirst;
    return SmartCompare(inLeft, inRight);
}

}  // namespace

bool IsSupportedArrayType(unsigned int inType) {
    if (RefusedFamilyOf(inType)) return false;
    return IsTextType(inType) || inType == kTypePicture || I_Value_Ptr(internal::CreateValueOfSize(inType, true, 0));
}

void CheckSupportedArrayTypes(unsigned int inType) {
    if (IsSupportedArrayType(inType)) return;
    char const* const family = RefusedFamilyOf(inType);
    RefuseItemsType(family ? String(family) : TypeCode2String(inType));
}

void CheckSupportedArraySize(unsigned int inSize) {
    if (inSize == std::numeric_limits<unsigned int>::max())
        throw xFeatureError(kErrFeatureNotSupported, "Too big array size");
}

bool IsSameArrayBinaryRepresentationFor(unsigned int inType1, unsigned int inType2) {
    return inType1 == inType2 || (IsTextType(inType1) && IsTextType(inType2));
}

Value_Array_imp::Value_Array_imp(unsigned int inItemsType, unsigned int inDimSize, smart_ptr<I_Database> inDatabase)
    : mDatabase(std::move(inDatabase)) {
    if (inItemsType != kTypeEmpty) CheckSupportedArrayTypes(inItemsType);
    CheckSupportedArraySize(inDimSize);
    ToBinary({inItemsType, inDimSize}, false);
}

VALUE_CATEGORY Value_Array_imp::get_Category() const { return VALUE_CATEGORY::Array; }

unsigned int Value_Array_imp::get_Type() const { return kTypeArray; }

void Value_Array_imp::put_IsNull(bool inIsNull) {
    Contents const& contents = Unpacked();
    if (inIsNull)
        ToBinary({contents.itemsType, contents.dimension}, get_IsNullable());
    else
        ToBinary(contents, false);
}

// The shape

unsigned int Value_Array_imp::get_ItemsType() const { return Unpacked().itemsType; }

void Value_Array_imp::put_ItemsType(unsigned int inType) {
    if (get_ItemsType() != kTypeEmpty) throw xFeatureError(kErrFeatureNotSupported, "Changing array values type");
    CheckSupportedArrayTypes(inType);
    ToBinary({inType, get_DimSize()}, get_IsNull());
}

unsigned int Value_Array_imp::get_DimSize() const { return Unpacked().dimension; }

void Value_Array_imp::put_DimSize(unsigned int inSize) {
    CheckSupportedArraySize(inSize);
    Contents contents = Unpacked();
    contents.dimension = inSize;
    if (contents.items.size() > inSize) contents.items.resize(inSize);
    ToBinary(std::move(contents), get_IsNull());
}

bool Value_Array_imp::Invariant() const {
    if (!mContents) return true;
    auto const& [itemsType, dimension, items] = *mContents;
    if (itemsType == kTypeEmpty) return items.empty();
    if (!IsSupportedArrayType(itemsType) || items.size() > dimension) return false;

    unsigned int const storedType = Create_ArrayItem_Value(itemsType)->get_Type();
    return std::ranges::all_of(items, [storedType](Const_I_Value_Ptr const& inItem) {
        return !inItem || (!inItem->get_IsNull() && IsSameArrayBinaryRepresentationFor(inItem->get_Type(), storedType));
    });
}

// The items

void Value_Array_imp::CheckIndex(unsigned int inIndex) const {
    if (inIndex == 0 || inIndex > get_DimSize())
        throw xValueError(kErrArrayIndex, ToCharPtr(inIndex).c_str(), ToCharPtr(get_DimSize()).c_str());
}

I_Value_Ptr Value_Array_imp::Create_ArrayItem_Value(unsigned int inItemsType) const {
    RequireItemsType(inItemsType);
    return MakeReader(inItemsType, true, mDatabase.get());
}

Const_I_Value_Ptr Value_Array_imp::ToItem(I_Value const* inValue, unsigned int inItemsType) const {
    if (!inValue || inValue->get_IsNull()) return nullptr;
    if (IsSameArrayBinaryRepresentationFor(inValue->get_Type(), inItemsType))
        return InOwnTextKind(inValue->Clone(true));

    I_Value_Ptr const item = Create_ArrayItem_Value(inItemsType);
    item->put_IsNull(false);
    MakeRoomFor(*inValue, *item);
    return ConvertValue(inValue, item.get()) && !item->get_IsNull() ? InOwnTextKind(item) : nullptr;
}

I_Value_Ptr Value_Array_imp::get_ValueAt(unsigned int inIndex) const {
    CheckIndex(inIndex);
    Contents const& contents = Unpacked();
    if (inIndex <= contents.items.size() && contents.items[inIndex - 1])
        return contents.items[inIndex - 1]->Clone(true);
    return Create_ArrayItem_Value(contents.itemsType);
}

void Value_Array_imp::put_ValueAt(unsigned int inIndex, I_Value_Ptr inValue) {
    RequireItemsType(get_ItemsType());
    CheckIndex(inIndex);
    Contents contents = Unpacked();
    if (contents.items.size() < inIndex) contents.items.resize(inIndex);
    contents.items[inIndex - 1] = ToItem(inValue.get(), contents.itemsType);
    ToBinary(std::move(contents), false);
}

void Value_Array_imp::put_Values(std::span<I_Value_Ptr const> inValues) {
    Contents contents{get_ItemsType(), static_cast<unsigned int>(inValues.size())};
    RequireItemsType(contents.itemsType);
    for (I_Value_Ptr const& value : inValues) contents.items.push_back(ToItem(value.get(), contents.itemsType));
    ToBinary(std::move(contents), false);
}

// Other arrays

void Value_Array_imp::ConvertItemsFrom(I_ValueArray const& inSource) {
    Contents contents{get_ItemsType(), get_DimSize()};
    if (contents.dimension == 0) return;
    RequireItemsType(contents.itemsType);

    contents.items.resize(std::min(contents.dimension, inSource.get_DimSize()));
    for (unsigned int index = 1; Const_I_Value_Ptr & item : contents.items) {
        I_Value_Ptr const value = inSource.get_ValueAt(index++);
        try {
            item = ToItem(value.get(), contents.itemsType);
        } catch (xValueError const&) {
            // The item stays NULL.
        }
    }
    ToBinary(std::move(contents), false);
}

void Value_Array_imp::Assign(I_Value const& inSource) {
    if (inSource.get_IsNull()) return put_IsNull(true);

    auto const* const source = query<I_ValueArray>(&inSource);
    if (source && source->get_ItemsType() == get_ItemsType() && source->get_DimSize() == get_DimSize() &&
        SharesTextKind(inSource))
        Adopt(ByteBuffer(BytesOf(inSource)));
    else if (!ConvertValue(&inSource, this))
        put_IsNull(true);
}

int Value_Array_imp::Compare(I_Value const& inOther, COMPARE_TYPE) const {
    if (auto const order = CompareNulls(*this, inOther)) return *order;

    I_ValueArray const& other = AsArray(inOther);
    unsigned int const size = get_DimSize();
    unsigned int const otherSize = other.get_DimSize();
    for (unsigned int index = 1; index <= std::min(size, otherSize); ++index) {
        if (int const order = CompareItems(get_ValueAt(index), other.get_ValueAt(index))) return order;
    }
    return CompareNumbers(size, otherSize);
}

void Convert_array_array(I_Value const* inSource, I_Value* outTarget) {
    I_ValueArray const& source = AsArray(*inSource);
    if (auto* const own = dynamic_cast<Value_Array_imp*>(outTarget)) return own->ConvertItemsFrom(source);

    // A host may register an array class of its own.
    I_ValueArray& target = AsArray(*outTarget);
    for (unsigned int index = 1; index <= target.get_DimSize(); ++index)
        target.put_ValueAt(index, index <= source.get_DimSize() ? source.get_ValueAt(index) : nullptr);
}

// The two classes

Value_Array::Value_Array(smart_ptr<I_Database> inDatabase) : Value_Array(kTypeEmpty, 0, std::move(inDatabase)) {}

Value_Array::Value_Array(unsigned int inItemsType, unsigned int inDimSize, smart_ptr<I_Database> inDatabase)
    : Value_Array_imp(inItemsType, inDimSize, std::move(inDatabase)) {}

I_Value_Ptr Value_Array::Clone(bool inCopyData) const { return CloneArray(*this, inCopyData); }

Value_Array_null::Value_Array_null(smart_ptr<I_Database> inDatabase)
    : Value_Array_null(kTypeEmpty, 0, std::move(inDatabase)) {}

Value_Array_null::Value_Array_null(unsigned int inItemsType, unsigned int inDimSize, smart_ptr<I_Database> inDatabase)
    : Value_Array(inItemsType, inDimSize, std::move(inDatabase)) {
    StartAsNull();
    put_IsNull(true);
}

I_Value_Ptr Value_Array_null::Clone(bool inCopyData) const { return CloneArray(*this, inCopyData); }

}  // namespace qmx
