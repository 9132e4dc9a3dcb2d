/*
 * Implements arrays as a list of shared, unchanging items next to their packed bytes. A typical
 * change copies the unpacked contents, alters the copy and hands it to ToBinary, so an exception
 * on the way leaves the array as it was. Values enter through ToItem, which clones or converts
 * them, and leave as clones or as fresh NULL values. Item types and dimensions are checked before
 * anything is packed with them.
 */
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
constexpr unsigned int kTooBigSize = std::numeric_limits<unsigned int>::max();

/// The name under which a type is refused whether or not the factory knows it.
char const* RefusedFamilyOf(unsigned int type) {
    return type == kPseudoTypeSegmentNumber ? "PseudoTypeSegmentNumber" : FactsOf(type).refusedByArrays;
}

[[noreturn]] void RefuseItemsType(String name) {
    name += "-type values as Array items";
    throw xFeatureError(kErrFeatureNotSupported, name.c_str());
}

void RequireItemsType(unsigned int itemsType) {
    if (itemsType == kTypeEmpty) throw xFeatureError(kErrFeatureNotSupported, "Undefined array values type");
}

I_ValueArray& AsArray(I_Value const& value) {
    if (auto* const array = query<I_ValueArray>(&value)) return *array;
    throw xFeatureError(kErrFeatureNotSupported, "Non-Array-type value as Array");
}

// Text gets room for one character more than the converted length: a length of 10 asks for 11
// times the size of UChar. The product is formed in 64 bits and capped, so that a huge length
// cannot wrap to a small allocation.
void MakeRoomFor(I_Value const& source, I_Value& item) {
    if (item.get_Category() == VALUE_CATEGORY::Binary) item.put_Allocated(ConvertedLength(source));
    if (item.get_Category() == VALUE_CATEGORY::String)
        item.put_Allocated(static_cast<unsigned int>(std::min<std::uint64_t>(
            (std::uint64_t{ConvertedLength(source)} + 1) * sizeof(UChar), std::numeric_limits<unsigned int>::max())));
}

int CompareItems(I_Value_Ptr const& left, I_Value_Ptr const& right) {
    // The sign is turned so that a NULL item comes after any other, the reverse of how Compare
    // orders whole arrays that are NULL.
    if (auto const nullFirst = CompareNulls(*left, *right)) return -*nullFirst;
    return SmartCompare(left, right);
}

}  // namespace

bool IsSupportedArrayType(unsigned int type) {
    if (RefusedFamilyOf(type)) return false;
    // Text and pictures are accepted without a trial; for any other type the factory must be able
    // to make a value.
    return IsTextType(type) || type == kTypePicture || I_Value_Ptr(internal::CreateValueOfSize(type, true, 0));
}

void CheckSupportedArrayTypes(unsigned int type) {
    if (IsSupportedArrayType(type)) return;
    char const* const family = RefusedFamilyOf(type);
    RefuseItemsType(family ? String(family) : TypeCode2String(type));
}

void CheckSupportedArraySize(unsigned int size) {
    // AddTo caps a sum that is too large at this very size, so this one test also catches
    // overflow.
    if (size == kTooBigSize) throw xFeatureError(kErrFeatureNotSupported, "Too big array size");
}

bool IsSameArrayBinaryRepresentationFor(unsigned int type1, unsigned int type2) {
    return type1 == type2 || (IsTextType(type1) && IsTextType(type2));
}

Value_Array_imp::Value_Array_imp(unsigned int itemsType, unsigned int dimSize, smart_ptr<I_Database> database)
    : mDatabase(std::move(database)) {
    // An empty type passes, because put_ItemsType can still set it later.
    if (itemsType != kTypeEmpty) CheckSupportedArrayTypes(itemsType);
    CheckSupportedArraySize(dimSize);
    ToBinary({itemsType, dimSize}, false);
}

VALUE_CATEGORY Value_Array_imp::get_Category() const { return VALUE_CATEGORY::Array; }

unsigned int Value_Array_imp::get_Type() const { return kTypeArray; }

void Value_Array_imp::put_IsNull(bool isNull) {
    Contents const& contents = Unpacked();
    // Only a nullable array becomes NULL; another one merely loses its items, so that each
    // position reads as NULL.
    if (isNull)
        ToBinary({contents.itemsType, contents.dimension}, get_IsNullable());
    else
        ToBinary(contents, false);
}

// The shape

unsigned int Value_Array_imp::get_ItemsType() const { return Unpacked().itemsType; }

void Value_Array_imp::put_ItemsType(unsigned int type) {
    // The type can be set only once, so no items of an earlier type ever need converting here.
    if (get_ItemsType() != kTypeEmpty) throw xFeatureError(kErrFeatureNotSupported, "Changing array values type");
    CheckSupportedArrayTypes(type);
    ToBinary({type, get_DimSize()}, get_IsNull());
}

unsigned int Value_Array_imp::get_DimSize() const { return Unpacked().dimension; }

void Value_Array_imp::put_DimSize(unsigned int size) {
    CheckSupportedArraySize(size);
    Contents contents = Unpacked();
    contents.dimension = size;
    // Growing needs no new holders, since positions past the last one count as NULL. Going from 5
    // to 3 drops two items; going back to 5 leaves positions 4 and 5 NULL.
    if (contents.items.size() > size) contents.items.resize(size);
    ToBinary(std::move(contents), get_IsNull());
}

bool Value_Array_imp::Invariant() const {
    if (!mContents) return true;
    auto const& [itemsType, dimension, items] = *mContents;
    if (itemsType == kTypeEmpty) return items.empty();
    if (!IsSupportedArrayType(itemsType) || items.size() > dimension) return false;

    // Items are checked against the type that a newly made item reports, not against the item type
    // itself.
    unsigned int const storedType = Create_ArrayItem_Value(itemsType)->get_Type();
    return std::ranges::all_of(items, [storedType](Const_I_Value_Ptr const& item) {
        // A NULL item must be an empty holder; a held value that is itself NULL breaks the
        // invariant.
        return !item || (!item->get_IsNull() && IsSameArrayBinaryRepresentationFor(item->get_Type(), storedType));
    });
}

// The items

void Value_Array_imp::CheckIndex(unsigned int index) const {
    // Zero must be refused too, because callers subtract 1 from the index to find the holder.
    if (index == 0 || index > get_DimSize())
        throw xValueError(kErrArrayIndex, ToCharPtr(index).c_str(), ToCharPtr(get_DimSize()).c_str());
}

I_Value_Ptr Value_Array_imp::Create_ArrayItem_Value(unsigned int itemsType) const {
    RequireItemsType(itemsType);
    return MakeReader(itemsType, true, mDatabase.get());
}

Const_I_Value_Ptr Value_Array_imp::ToItem(I_Value const* value, unsigned int itemsType) const {
    if (!value || value->get_IsNull()) return nullptr;
    // Any two text types count as the same here, so text is cloned and then brought to the array's
    // own text kind instead of being converted.
    if (IsSameArrayBinaryRepresentationFor(value->get_Type(), itemsType)) return InOwnTextKind(value->Clone(true));

    I_Value_Ptr const item = Create_ArrayItem_Value(itemsType);
    // A new item starts as NULL, so it is made a value and given room before the conversion writes
    // to it.
    item->put_IsNull(false);
    MakeRoomFor(*value, *item);
    return ConvertValue(value, item.get()) && !item->get_IsNull() ? InOwnTextKind(item) : nullptr;
}

I_Value_Ptr Value_Array_imp::get_ValueAt(unsigned int index) const {
    CheckIndex(index);
    Contents const& contents = Unpacked();
    // The clone keeps callers from changing an item that copies of this array may share.
    if (index <= contents.items.size() && contents.items[index - 1]) return contents.items[index - 1]->Clone(true);
    return Create_ArrayItem_Value(contents.itemsType);
}

void Value_Array_imp::put_ValueAt(unsigned int index, I_Value_Ptr value) {
    RequireItemsType(get_ItemsType());
    CheckIndex(index);
    Contents contents = Unpacked();
    if (contents.items.size() < index) contents.items.resize(index);
    contents.items[index - 1] = ToItem(value.get(), contents.itemsType);
    // Storing an item ends the NULL state of the array, even when the item stored is itself NULL.
    ToBinary(std::move(contents), false);
}

// Starting from contents of dimension 0 makes the new values the only ones.
void Value_Array_imp::put_Values(std::span<I_Value_Ptr const> values) { AddTo({get_ItemsType()}, values); }

void Value_Array_imp::AppendValues(std::span<I_Value_Ptr const> values) { AddTo(Unpacked(), values); }

void Value_Array_imp::AddTo(Contents contents, std::span<I_Value_Ptr const> values) {
    RequireItemsType(contents.itemsType);
    // The sum needs 64 bits: 4294967290 + 10 would wrap to 4 in 32 bits. Capped instead, it is
    // refused by the size check.
    std::uint64_t const size = std::uint64_t{contents.dimension} + values.size();
    contents.dimension = static_cast<unsigned int>(std::min<std::uint64_t>(size, kTooBigSize));
    CheckSupportedArraySize(contents.dimension);

    // Trailing NULLs may have no holders, so the list is first filled up to the old dimension.
    // With dimension 5, two holders and three new values, it grows to 5 and the values land at
    // positions 6 to 8.
    contents.items.resize(contents.dimension - values.size());
    for (I_Value_Ptr const& value : values) contents.items.push_back(ToItem(value.get(), contents.itemsType));
    ToBinary(std::move(contents), false);
}

// Other arrays

void Value_Array_imp::ConvertItemsFrom(I_ValueArray const& source) {
    Contents contents{get_ItemsType(), get_DimSize()};
    // With no positions to fill, the array stays as it is, NULL state included.
    if (contents.dimension == 0) return;
    RequireItemsType(contents.itemsType);

    contents.items.resize(std::min(contents.dimension, source.get_DimSize()));
    for (unsigned int index = 1; Const_I_Value_Ptr & item : contents.items) {
        I_Value_Ptr const value = source.get_ValueAt(index++);
        // Only a value error costs just the one item. Other exceptions, and errors from reading
        // the source, end the conversion before ToBinary and leave the array unchanged.
        try {
            item = ToItem(value.get(), contents.itemsType);
        } catch (xValueError const&) {
            // The item stays NULL.
        }
    }
    ToBinary(std::move(contents), false);
}

void Value_Array_imp::Assign(I_Value const& source) {
    if (source.get_IsNull()) return put_IsNull(true);

    auto const* const array = query<I_ValueArray>(&source);
    // The packed bytes can be taken over whole only if item type, dimension and text kind all
    // agree. Otherwise the items go through a conversion, and if there is none the array becomes
    // NULL.
    if (array && array->get_ItemsType() == get_ItemsType() && array->get_DimSize() == get_DimSize() &&
        SharesTextKind(source))
        Adopt(ByteBuffer(BytesOf(source)));
    else if (!ConvertValue(&source, this))
        put_IsNull(true);
}

int Value_Array_imp::Compare(I_Value const& other, COMPARE_TYPE) const {
    if (auto const order = CompareNulls(*this, other)) return *order;

    I_ValueArray const& otherArray = AsArray(other);
    unsigned int const size = get_DimSize();
    unsigned int const otherSize = otherArray.get_DimSize();
    for (unsigned int index = 1; index <= std::min(size, otherSize); ++index) {
        if (int const order = CompareItems(get_ValueAt(index), otherArray.get_ValueAt(index))) return order;
    }
    // The common positions are equal here, so the dimension decides: [1,2] comes before [1,2,3].
    return CompareNumbers(size, otherSize);
}

void Convert_array_array(I_Value const* source, I_Value* target) {
    I_ValueArray const& sourceArray = AsArray(*source);
    // The array's own classes convert all items and pack once; a foreign class is filled item by
    // item through the interface.
    if (auto* const own = dynamic_cast<Value_Array_imp*>(target)) return own->ConvertItemsFrom(sourceArray);

    // A host may register an array class of its own.
    I_ValueArray& targetArray = AsArray(*target);
    for (unsigned int index = 1; index <= targetArray.get_DimSize(); ++index)
        targetArray.put_ValueAt(index, index <= sourceArray.get_DimSize() ? sourceArray.get_ValueAt(index) : nullptr);
}

// The two classes

Value_Array::Value_Array(smart_ptr<I_Database> database) : Value_Array(kTypeEmpty, 0, std::move(database)) {}

Value_Array::Value_Array(unsigned int itemsType, unsigned int dimSize, smart_ptr<I_Database> database)
    : Value_Array_imp(itemsType, dimSize, std::move(database)) {}

// Each class overrides this so that CloneArray sees the concrete type and makes a clone of the
// same class.
I_Value_Ptr Value_Array::Clone(bool copyData) const { return CloneArray(*this, copyData); }

Value_Array_null::Value_Array_null(smart_ptr<I_Database> database)
    : Value_Array_null(kTypeEmpty, 0, std::move(database)) {}

Value_Array_null::Value_Array_null(unsigned int itemsType, unsigned int dimSize, smart_ptr<I_Database> database)
    : Value_Array(itemsType, dimSize, std::move(database)) {
    // The base constructor has packed an array that is not NULL. The next call repacks it as NULL
    // only if get_IsNullable holds by then, so the order matters.
    StartAsNull();
    put_IsNull(true);
}

I_Value_Ptr Value_Array_null::Clone(bool copyData) const { return CloneArray(*this, copyData); }

}  // namespace qmx
