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

/// An array that cannot be NULL reads the header alone as that many NULL items. No bytes back that number, so it is
/// believed only up to here.
constexpr unsigned int kMaxUnbackedDimension = 0xFFFF;

/// The NULL map, checked against the bytes that are left and against the dimension.
Bits ReadNullMap(StorageReader& ioPacked, unsigned int inDimension) {
    char const* const form = ioPacked.rest().data();
    unsigned int const byteLength = ioPacked.ReadULong();
    unsigned int const maximum = ioPacked.ReadULong();
    if (maximum != inDimension || byteLength % 4 != 0 || std::uint64_t{byteLength} * 8 < maximum) ioPacked.Refuse();
    ioPacked.ReadBytes(byteLength);

    Bits map;
    map.FromBinaryRepresentation(form);
    return map;
}

/// A map of no bits when no item is NULL.
Bits MakeNullMap(std::span<Const_I_Value_Ptr const> inItems, unsigned int inDimension) {
    if (inItems.size() == inDimension && std::ranges::find(inItems, nullptr) == inItems.end()) return Bits();

    Bits map(inDimension);
    map.SetAll();
    for (unsigned int slot = 0; slot < inItems.size(); ++slot) {
        if (inItems[slot]) map.ClearBit(slot + 1);
    }
    return map;
}

std::uint64_t CalculateBinarySize(std::span<Const_I_Value_Ptr const> inItems, Bits const& inNullMap) {
    std::uint64_t size = kHeaderSize + 1;
    if (inNullMap.get_Count() > 0) size += inNullMap.get_BinaryRepresentationByteLength();
    for (Const_I_Value_Ptr const& item : inItems) size += item ? item->get_BinaryRepresentationByteLength() : 0;
    return size;
}

void WriteItems(std::span<Const_I_Value_Ptr const> inItems, Bits const& inNullMap, char* outData) {
    bool const hasNulls = inNullMap.get_Count() > 0;
    *outData++ = hasNulls;
    if (hasNulls) {
        inNullMap.ToBinaryRepresentation(outData);
        outData += inNullMap.get_BinaryRepresentationByteLength();
    }
    for (Const_I_Value_Ptr const& item : inItems) {
        if (!item) continue;
        item->ToBinaryRepresentation(outData);
        outData += item->get_BinaryRepresentationByteLength();
    }
}

}  // namespace

// The packed form

bool IsPackedNullArray(std::string_view inPacked) { return inPacked.size() == kHeaderSize; }

void Value_Array_imp::ToBinary(Contents inContents, bool inIsNull) {
    Bits const nullMap = inIsNull ? Bits() : MakeNullMap(inContents.items, inContents.dimension);
    ByteBuffer packed = ByteBuffer::OfSize(inIsNull ? kHeaderSize : CalculateBinarySize(inContents.items, nullMap));
    char* const body = StoreULong(inContents.dimension, StoreULong(inContents.itemsType, packed.begin()));
    if (!inIsNull) WriteItems(inContents.items, nullMap, body);

    mBuffer = std::move(packed);
    mIsNull = inIsNull;
    mItemsType = inContents.itemsType;
    mContents = std::move(inContents);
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
    else if (!get_IsNullable() && contents.dimension > kMaxUnbackedDimension)
        packed.Refuse();
    return contents;
}

void Value_Array_imp::ReadItems(StorageReader& ioPacked, Contents& ioContents) const {
    bool const hasNulls = ioPacked.ReadBytes(1).front() != 0;
    Bits const nullMap = hasNulls ? ReadNullMap(ioPacked, ioContents.dimension) : Bits();

    // Every item takes a byte at least.
    unsigned int remaining = ioContents.dimension - nullMap.get_Count();
    if (remaining > ioPacked.rest().size()) ioPacked.Refuse();
    if (ioContents.itemsType == kTypeEmpty) return;

    for (unsigned int index = 1; remaining > 0; ++index) {
        if (nullMap.IsSet(index)) continue;
        I_Value_Ptr item = Create_ArrayItem_Value(ioContents.itemsType);
        ioPacked.ReadValue(*item);
        ioContents.items.resize(index);
        if (!item->get_IsNull()) ioContents.items.back() = std::move(item);
        --remaining;
    }
}

// Packets: a flag for the packed form, or else the item type, the dimension, and for each item its length, a NULL
// flag and the item itself.

bool Value_Array_imp::TravelsItemByItem(I_PacketSnd const& inPacket) const {
    // Only the packed form can say that the array itself is NULL.
    if (get_IsNull()) return false;
    if (get_IsRemote()) return get_SingleByteStrings() && IsTextType(get_ItemsType());
    return ConvertsText(get_ItemsType(), inPacket);
}

void Value_Array_imp::To(I_PacketSnd* inPacket, bool inFlag) const {
    StCountedValue const counted(inPacket);
    bool const isWhole = !TravelsItemByItem(*inPacket);
    inPacket->PutBoolean(isWhole);
    if (isWhole) return Value_Container::To(inPacket, inFlag);

    inPacket->PutULong(get_ItemsType());
    inPacket->PutULong(get_DimSize());
    for (unsigned int index = 1; index <= get_DimSize(); ++index) {
        I_Value_Ptr const item = get_ValueAt(index);
        inPacket->PutULong(item->get_Length());
        inPacket->PutBoolean(item->get_IsNull());
        if (item->get_IsNull()) continue;
        // A host's own text class chooses the encoding by itself.
        if (auto const* const text = dynamic_cast<Value_string const*>(item.get()))
            text->Send(inPacket, nullptr);
        else
            query<I_Serializable>(item)->To(inPacket, inFlag);
    }
}

void Value_Array_imp::From(I_PacketRcv* inPacket, bool inFlag) {
    if (inPacket->GetBoolean())
        Value_Container::From(inPacket, inFlag);
    else
        ReceiveItems(inPacket);
    Unpacked();
}

void Value_Array_imp::ReceiveItems(I_PacketRcv* inPacket) {
    Contents contents{inPacket->GetULong(), inPacket->GetULong()};
    if (!IsTextType(contents.itemsType)) ThrowMalformedStorage(ToCharPtr(contents.itemsType).c_str());

    while (contents.items.size() < contents.dimension) {
        inPacket->GetULong();  // The length: an item makes room for the text that really comes.
        I_Value_Ptr const item = Create_ArrayItem_Value(contents.itemsType);
        item->put_IsNull(inPacket->GetBoolean());
        // Like a server's, the items of an array that keeps UTF-16 decode 8-bit text by the packet's converter.
        item->put_IsRemote(get_SingleByteStrings());
        if (!item->get_IsNull()) dynamic_cast<Value_string&>(*item).Receive(inPacket, nullptr);
        item->put_IsRemote(get_IsRemote());
        contents.items.push_back(item->get_IsNull() ? nullptr : InOwnTextKind(item));
    }
    ToBinary(std::move(contents), false);
}

}  // namespace qmx
