#pragma once

#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "QMX/publ/Values/Containers/I_ValueArray.h"
#include "QMX/publ/Values/Containers/Value_Container.h"
#include "qmx_engine_interfaces/I_Database.h"

namespace qmx {

class StorageReader;

/// Whether an array can hold items of a type: the factory makes them, and they stand on their own.
bool IsSupportedArrayType(unsigned int type);
/// Throws `xFeatureError` for any other type.
void CheckSupportedArrayTypes(unsigned int type);
/// Throws `xFeatureError` for the one dimension that is too big.
void CheckSupportedArraySize(unsigned int size);
/// Whether a value of the one type can stand for an item of the other without a conversion.
bool IsSameArrayBinaryRepresentationFor(unsigned int type1, unsigned int type2);
/// Whether the bytes are the packed form of an array that is itself NULL.
bool IsPackedNullArray(std::string_view packed);

/// A fixed number of items of one type, each a value or NULL.
///
/// The array's state is its packed form, the bytes of the binary value:
///
///     item type, dimension      32 bits each; a NULL array ends here
///     whether any item is NULL  one byte
///     the NULL items            as the binary form of `Bits`, only when there are any
///     the other items           their flat forms, in order
///
/// The items are unpacked when first needed, and every change packs all of them again: fill a long array with
/// `put_Values`, not item by item.
class Value_Array_imp : public Extends<Value_Container, I_ValueArray> {
public:
    VALUE_CATEGORY get_Category() const override;
    unsigned int get_Type() const override;
    /// True makes every item NULL; the item type and the dimension stay.
    void put_IsNull(bool isNull) override;
    /// The array keeps its item type and its dimension: items are converted, dropped or left NULL to suit them.
    void Assign(I_Value const& source) override;
    /// Item by item, where a NULL item is greater than any other; then the shorter array is smaller.
    int Compare(I_Value const& other, COMPARE_TYPE how = NatureCompare) const override;

    unsigned int get_ItemsType() const override;
    void put_ItemsType(unsigned int type) override;
    unsigned int get_DimSize() const override;
    void put_DimSize(unsigned int size) override;
    I_Value_Ptr get_ValueAt(unsigned int index) const override;
    void put_ValueAt(unsigned int index, I_Value_Ptr value) override;
    /// Replaces all items as `put_ValueAt` would and makes the dimension their number, but packs only once.
    void put_Values(std::span<I_Value_Ptr const> values);
    /// Adds the items at the end, or none of them, and packs once.
    void AppendValues(std::span<I_Value_Ptr const> values);
    /// Replaces all items with the source's, keeping the item type and the dimension, and packs once. Positions that
    /// the source lacks, and items that the item type refuses, become NULL.
    void ConvertItemsFrom(I_ValueArray const& source);

    /// Text that must be converted for the peer travels item by item; all else as the packed form.
    /// The receiver takes the sender's item type and dimension.
    void From(I_PacketRcv* packet, bool flag) override;
    void To(I_PacketSnd* packet, bool flag) const override;

    /// Whether the unpacked items, if there are any, suit the item type and the dimension.
    bool Invariant() const;

protected:
    /// All items are NULL. The database, which may be empty, serves dates, times and variants.
    Value_Array_imp(unsigned int itemsType, unsigned int dimSize, smart_ptr<I_Database> database);

    void OnBytesChanged() override;

    template <class Self>
    static I_Value_Ptr CloneArray(Self const& source, bool copyData) {
        if (copyData) return make_smart<Self>(source);
        auto clone = make_smart<Self>(source.get_ItemsType(), source.get_DimSize(), source.mDatabase);
        clone->put_IsRemote(source.get_IsRemote());
        clone->put_SingleByteStrings(source.get_SingleByteStrings());
        return clone;
    }

private:
    struct Contents {
        unsigned int itemsType = kTypeEmpty;
        unsigned int dimension = 0;
        /// An empty holder is a NULL item, and so is every position past the last holder. Items never change, so
        /// copies of the array share them.
        std::vector<Const_I_Value_Ptr> items{};
    };

    Contents const& Unpacked() const;
    Contents FromBinary() const;
    void ReadItems(StorageReader& packed, Contents& contents) const;
    /// Makes `contents` the array's state; a failure changes nothing.
    void ToBinary(Contents contents, bool isNull);

    /// Makes the contents with the values after them the array's state.
    void AddTo(Contents contents, std::span<I_Value_Ptr const> values);
    void CheckIndex(unsigned int index) const;
    /// A NULL value of the item type.
    I_Value_Ptr Create_ArrayItem_Value(unsigned int itemsType) const;
    /// What the array keeps for a value.
    Const_I_Value_Ptr ToItem(I_Value const* value, unsigned int itemsType) const;

    bool TravelsItemByItem(I_PacketSnd const& packet) const;
    void ReceiveItems(I_PacketRcv* packet);

    smart_ptr<I_Database> mDatabase;
    mutable std::optional<Contents> mContents;
    /// The item type last packed or unpacked, which an array keeps when it is left without bytes.
    mutable unsigned int mItemsType = kTypeEmpty;
};

class Value_Array : public Value_Array_imp {
public:
    /// Without an item type or items.
    explicit Value_Array(smart_ptr<I_Database> database);
    Value_Array(unsigned int itemsType, unsigned int dimSize, smart_ptr<I_Database> database);

    I_Value_Ptr Clone(bool copyData) const override;
};

class Value_Array_null final : public Value_Array {
public:
    explicit Value_Array_null(smart_ptr<I_Database> database);
    Value_Array_null(unsigned int itemsType, unsigned int dimSize, smart_ptr<I_Database> database);

    I_Value_Ptr Clone(bool copyData) const override;
};

/// The matrix's converter between arrays; see `Value_Array_imp::ConvertItemsFrom`.
void Convert_array_array(I_Value const* source, I_Value* target);

}  // namespace qmx
