#include <algorithm>
#include <utility>

#include "QMX/publ/Base/I_Packet.h"
#include "QMX/publ/Base/I_Serializable.h"
#include "QMX/publ/Sets/Bits.h"
#include "QMX/publ/Util_classes/Strings/NumberText.h"
#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/Containers/Value_Array.h"
#include "QMX/publ/Values/Texts/QMX_Value_String.h"

namespace qmx {
namespace {

/// The item type and the dimension: all that a NULL array packs to.
constexpr unsigned int kHeaderSize = 8;

/// A packed NULL array has no items to check its dimension against. One above this limit is refused, because the array
/// becomes that many NULL items once it is no longer NULL.
constexpr unsigned int kMaxUnbackedDimension = 1'000'000;

/// The NULL map, checked against the bytes that are left and against the dimension.
Bits ReadNullMap(StorageReader& packed, unsigned int dimension) {
    char const* const form = packed.rest().data();
    unsigned int const byteLength = packed.ReadULong();
    unsigned int const maximum = packed.ReadULong();
    if (maximum != dimension || byteLength % 4 != 0 || std::uint64_t{byteLength} * 8 < maximum) packed.Refuse();
    packed.ReadBytes(byteLength);

    Bits map;
    map.FromBinaryRepresentation(form);
    return map;
}

/// A map of no bits when no item is NULL.
Bits MakeNullMap(std::span<Const_I_Value_Ptr const> items, unsigned int dimension) {
    if (items.size() == dimension && std::ranges::find(items, nullptr) == items.end()) return Bits();

    Bits map(dimension);
    map.SetAll();
    for (unsigned int slot = 0; slot < items.size(); ++slot) {
        if (items[slot]) map.ClearBit(slot + 1);
    }
    return map;
}

std::uint64_t CalculateBinarySize(std::span<Const_I_Value_Ptr const> items, Bits const& nullMap) {
    std::uint64_t size = kHeaderSize + 1;
    if (nullMap.get_Count() > 0) size += nullMap.get_BinaryRepresentationByteLength();
    for (Const_I_Value_Ptr const& item : items) size += item ? item->get_BinaryRepresentationByteLength() : 0;
    return size;
}

void WriteItems(std::span<Const_I_Value_Ptr const> items, Bits const& nullMap, char* data) {
    bool const hasNulls = nullMap.get_Count() > 0;
    *data++ = hasNulls;
    if (hasNulls) {
        nullMap.ToBinaryRepresentation(data);
        data += nullMap.get_BinaryRepresentationByteLength();
    }
    for (Const_I_Value_Ptr const& item : items) {
        if (!item) continue;
        item->ToBinaryRepresentation(data);
        data += item->get_BinaryRepresentationByteLength();
    }
}

}  // namespace

// The packed form

bool IsPackedNullArray(std::string_view packed) { return packed.size() == kHeaderSize; }

void Value_Array_imp::ToBinary(Contents contents, bool isNull) {
    Bits const nullMap = isNull ? Bits() : MakeNullMap(contents.items, contents.dimension);
    ByteBuffer packed = ByteBuffer::OfSize(isNull ? kHeaderSize : CalculateBinarySize(contents.items, nullMap));
    char* const body = StoreULong(contents.dimension, StoreULong(contents.itemsType, packed.begin()));
    if (!isNull) WriteItems(contents.items, nullMap, body);

    mBuffer = std::move(packed);
    mIsNull = isNull;
    mItemsType = contents.itemsType;
    mContents = std::move(contents);
}

void Value_Array_imp::OnBytesChanged() {
    mContents.reset();
    if (IsPackedNullArray(mBuffer.view())) mIsNull = true;
}

Value_Array_imp::Contents const& Value_Array_imp::Unpacked() const {
    if (!mContents) {
        mContents = FromBinary();
        mItemsType = mContents->itemsType;
    }
    return *mContents;
}

Value_Array_imp::Contents Value_Array_imp::FromBinary() const {
    if (mBuffer.size() == 0) return {mItemsType};

    StorageReader packed(mBuffer.view());
    Contents contents{packed.ReadULong(), packed.ReadULong()};
    if (contents.itemsType != kTypeEmpty && !IsSupportedArrayType(contents.itemsType)) packed.Refuse();

    if (!packed.rest().empty())
        ReadItems(packed, contents);
    else if (contents.dimension > kMaxUnbackedDimension)
        packed.Refuse();
    return contents;
}

void Value_Array_imp::ReadItems(StorageReader& packed, Contents& contents) const {
    bool const hasNulls = packed.ReadBytes(1).front() != 0;
    Bits const nullMap = hasNulls ? ReadNullMap(packed, contents.dimension) : Bits();

    // Every item takes a byte at least.
    unsigned int remaining = contents.dimension - nullMap.get_Count();
    if (remaining > packed.rest().size()) packed.Refuse();
    if (contents.itemsType == kTypeEmpty) return;

    for (unsigned int index = 1; remaining > 0; ++index) {
        if (nullMap.IsSet(index)) continue;
        I_Value_Ptr item = Create_ArrayItem_Value(contents.itemsType);
        packed.ReadValue(*item);
        contents.items.resize(index);
        if (!item->get_IsNull()) contents.items.back() = std::move(item);
        --remaining;
    }
}

// Packets: a flag for the packed form, or else the item type, the dimension, and for each item its length, a NULL
// flag and the item itself.

bool Value_Array_imp::TravelsItemByItem(I_PacketSnd const& packet) const {
    // Only the packed form can say that the array itself is NULL.
    if (get_IsNull()) return false;
    if (get_IsRemote()) return get_SingleByteStrings() && IsTextType(get_ItemsType());
    return ConvertsText(get_ItemsType(), packet);
}

void Value_Array_imp::To(I_PacketSnd* packet, bool flag) const {
    StCountedValue const counted(packet);
    bool const isWhole = !TravelsItemByItem(*packet);
    packet->PutBoolean(isWhole);
    if (isWhole) return Value_Container::To(packet, flag);

    packet->PutULong(get_ItemsType());
    packet->PutULong(get_DimSize());
    for (unsigned int index = 1; index <= get_DimSize(); ++index) {
        I_Value_Ptr const item = get_ValueAt(index);
        packet->PutULong(item->get_Length());
        packet->PutBoolean(item->get_IsNull());
        if (item->get_IsNull()) continue;
        // A host's own text class chooses the encoding by itself.
        if (auto const* const text = dynamic_cast<Value_string const*>(item.get()))
            text->Send(packet, nullptr);
        else
            query<I_Serializable>(item)->To(packet, flag);
    }
}

void Value_Array_imp::From(I_PacketRcv* packet, bool flag) {
    if (packet->GetBoolean())
        Value_Container::From(packet, flag);
    else
        ReceiveItems(packet);
    Unpacked();
}

void Value_Array_imp::ReceiveItems(I_PacketRcv* packet) {
    Contents contents{packet->GetULong(), packet->GetULong()};
    if (!IsTextType(contents.itemsType)) ThrowMalformedStorage(ToCharPtr(contents.itemsType).c_str());

    while (contents.items.size() < contents.dimension) {
        packet->GetULong();  // The length: an item makes room for the text that really comes.
        I_Value_Ptr const item = Create_ArrayItem_Value(contents.itemsType);
        item->put_IsNull(packet->GetBoolean());
        // Like a server's, the items of an array that keeps UTF-16 decode 8-bit text by the packet's converter.
        item->put_IsRemote(get_SingleByteStrings());
        if (!item->get_IsNull()) dynamic_cast<Value_string&>(*item).Receive(packet, nullptr);
        item->put_IsRemote(get_IsRemote());
        contents.items.push_back(item->get_IsNull() ? nullptr : InOwnTextKind(item));
    }
    ToBinary(std::move(contents), false);
}

}  // namespace qmx
