#include "QMX/publ/Values/Containers/Value_Compound.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <utility>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/QMX_Value_Factory.h"

namespace qmx {
namespace {

using KeyTotal = std::uint16_t;

unsigned int CalcSizeOfSubValue(I_Value const& inMember) {
    using enum VALUE_CATEGORY;
    switch (inMember.get_Category()) {
        case Integer:
        case UInteger:
        case Real:
        case Date:
        case Time:
        case DateTime:
        case Enum:
        case Money: return inMember.get_StorageSize();
        default: return 0;
    }
}

/// The size of a key of variable size, as the key itself tells it.
std::size_t VariableKeySize(I_Value const& inMember, char const* inKey) {
    auto const sizeUpTo = [inKey](std::string_view inBytes) {
        return static_cast<std::size_t>(inBytes.data() - inKey) + inBytes.size();
    };
    if (auto const* const nested = query<I_ValueCompound>(&inMember); nested && nested->get_IsVariableLength()) {
        KeyTotal total;
        std::memcpy(&total, inKey, sizeof total);
        return sizeof total + total;
    }
    switch (inMember.get_Category()) {
        case VALUE_CATEGORY::String: return sizeUpTo(TextKeyBytes(inKey));
        case VALUE_CATEGORY::Binary:
        case VALUE_CATEGORY::Variant:
        case VALUE_CATEGORY::Array: return sizeUpTo(BinaryKeyBytes(inKey));
        default: return inMember.get_ByteLengthForIndex();
    }
}

/// The members of the other side of an operation, which needs `inCount` of them.
smart_ptr<Value_Compound::Members> MembersOf(I_Value const& inValue, unsigned int inCount) {
    auto const* const compound = query<I_ValueCompound>(&inValue);
    if (!compound || compound->get_SubValueCount() < inCount)
        throw xFeatureError(kErrFeatureNotSupported, "Value without the members of a Compound-type value");
    return compound->get_SubValues();
}

}  // namespace

Value_Compound::Value_Compound(smart_ptr<Members> inMembers) { InitWithArray(inMembers, false); }

Value_Compound::Value_Compound(Value_Compound const& inOther) : Value_Compound(inOther.mMembers) {}

I_Value_Ptr Value_Compound::Clone(bool inCopyData) const {
    auto clone = make_smart<Value_Compound>(nullptr);
    clone->InitWithArray(mMembers, inCopyData);
    return clone;
}

void Value_Compound::InitWithArray(smart_ptr<Members> const& inMembers, bool inCopyData) {
    if (!inMembers) return;
    mKeySizes.reserve(inMembers->get_Count());
    for (I_Value_Ptr const& member : *inMembers) {
        if (!member) throw xFeatureError(kErrFeatureNotSupported, "Compound-type value with a missing member");
        mMembers->AddItem(member->Clone(inCopyData));
        mKeySizes.push_back(CalcSizeOfSubValue(*member));
        mIsVariableLength |= mKeySizes.back() == 0;
    }
    mEffectiveCount = get_SubValueCount();
}

// The members

bool Value_Compound::get_IsVariableLength() const { return mIsVariableLength; }

I_Value* Value_Compound::get_SubValue(unsigned short inPosition) {
    return inPosition >= 1 && inPosition <= get_SubValueCount() ? &Member(inPosition - 1U) : nullptr;
}

I_Value const* Value_Compound::get_SubValue(unsigned short inPosition) const {
    return const_cast<Value_Compound*>(this)->get_SubValue(inPosition);
}

unsigned int Value_Compound::get_SubValueCount() const { return static_cast<unsigned int>(mKeySizes.size()); }

unsigned int Value_Compound::get_EffectiveSubValueCount() const { return mEffectiveCount; }

void Value_Compound::put_EffectiveValueCount(unsigned int inCount) { mEffectiveCount = inCount; }

smart_ptr<Value_Compound::Members> Value_Compound::get_SubValues() const { return mMembers; }

unsigned int Value_Compound::Sum(unsigned int (I_Value::*inQuantity)() const) const {
    unsigned int sum = 0;
    for (I_Value_Ptr const& member : *mMembers) sum += (*member.*inQuantity)();
    return sum;
}

unsigned int Value_Compound::get_Allocated() const { return Sum(&I_Value::get_Allocated); }

unsigned int Value_Compound::get_ByteLength() const { return Sum(&I_Value::get_ByteLength); }

bool Value_Compound::get_IsNullable() const { return std::ranges::all_of(*mMembers, &I_Value::get_IsNullable); }

bool Value_Compound::get_IsNull() const { return std::ranges::any_of(*mMembers, &I_Value::get_IsNull); }

void Value_Compound::put_IsNull(bool inIsNull) {
    for (I_Value_Ptr const& member : *mMembers) member->put_IsNull(inIsNull);
}

bool Value_Compound::get_IsRemote() const { return !mMembers->IsEmpty() && Member(0).get_IsRemote(); }

void Value_Compound::Assign(I_Value const& inSource) {
    auto const source = MembersOf(inSource, get_SubValueCount());
    for (unsigned int slot = 0; slot < get_SubValueCount(); ++slot) Member(slot).Assign(*(*source)[slot]);
}

int Value_Compound::Compare(I_Value const& inOther, COMPARE_TYPE inHow) const {
    if (mMembers->IsEmpty()) return 0;
    auto const other = MembersOf(inOther, get_SubValueCount());
    for (unsigned int slot = 0; slot < get_SubValueCount(); ++slot) {
        if (int const order = Member(slot).Compare(*(*other)[slot], inHow)) return order;
    }
    return 0;
}

// Index keys

unsigned int Value_Compound::HeaderSize() const { return mIsVariableLength ? sizeof(KeyTotal) : 0; }

std::size_t Value_Compound::KeySizeAt(unsigned int inSlot, char const* inPart) const {
    return mKeySizes[inSlot] != 0 ? mKeySizes[inSlot] : VariableKeySize(Member(inSlot), inPart);
}

unsigned int Value_Compound::get_ByteLengthForIndex() const {
    return HeaderSize() + Sum(&I_Value::get_ByteLengthForIndex);
}

unsigned int Value_Compound::CopyToIndex(void* outKey, bool inSwapBytes) const {
    char* const first = static_cast<char*>(outKey) + HeaderSize();
    char* part = first;
    unsigned int written = sizeof(KeyTotal);
    for (unsigned int slot = 0; slot < get_SubValueCount(); ++slot) {
        written += Member(slot).CopyToIndex(part, inSwapBytes);
        part += KeySizeAt(slot, part);
    }
    if (mIsVariableLength) {
        if (!std::in_range<KeyTotal>(part - first)) throw xFeatureError(kErrFeatureNotSupported, "Too big value size");
        auto const total = static_cast<KeyTotal>(part - first);
        std::memcpy(outKey, &total, sizeof total);
    }
    return written;
}

void Value_Compound::CopyFromIndex(void const* inKey, bool inSwapBytes) {
    char const* part = static_cast<char const*>(inKey) + HeaderSize();
    for (unsigned int slot = 0; slot < get_SubValueCount(); ++slot) {
        Member(slot).CopyFromIndex(part, inSwapBytes);
        part += KeySizeAt(slot, part);
    }
}

int Value_Compound::CompareIndexValues(void const* inKey1, void const* inKey2, bool inSwapBytes) const {
    char const* part1 = static_cast<char const*>(inKey1) + HeaderSize();
    char const* part2 = static_cast<char const*>(inKey2) + HeaderSize();
    for (unsigned int slot = 0; slot < get_SubValueCount(); ++slot) {
        if (int const order = Member(slot).CompareIndexValues(part1, part2, inSwapBytes)) return order;
        part1 += KeySizeAt(slot, part1);
        part2 += KeySizeAt(slot, part2);
    }
    return 0;
}

int Value_Compound::CompareToIndexValue(I_Value const* inValue, void const* inKey, unsigned int inCount,
                                        bool inSwapBytes) const {
    auto const* const compound = query<I_ValueCompound>(inValue);
    if (inCount == 0 && compound) inCount = compound->get_EffectiveSubValueCount();
    unsigned int const count = std::min(inCount, get_SubValueCount());
    auto const sought = MembersOf(*inValue, count);

    char const* part = static_cast<char const*>(inKey) + HeaderSize();
    for (unsigned int slot = 0; slot < count; ++slot) {
        if (int const order = Member(slot).CompareToIndexValue((*sought)[slot].get(), part, 0, inSwapBytes))
            return order;
        part += KeySizeAt(slot, part);
    }
    return 0;
}

// Flat form and packets

void Value_Compound::FromBinaryRepresentation(char const*) {
    throw xFeatureError(kErrFeatureNotSupported, "FromBinaryRepresentation() for Compound-type value");
}

void Value_Compound::ToBinaryRepresentation(char*) const {
    throw xFeatureError(kErrFeatureNotSupported, "ToBinaryRepresentation() for Compound-type value");
}

void Value_Compound::From(I_PacketRcv* inPacket, bool inFlag) {
    for (I_Value_Ptr const& member : *mMembers) query<I_Serializable>(member)->From(inPacket, inFlag);
}

void Value_Compound::To(I_PacketSnd* inPacket, bool inFlag) const {
    for (I_Value_Ptr const& member : *mMembers) query<I_Serializable>(member)->To(inPacket, inFlag);
}

I_Value_Ptr MakeFilledCompound(smart_ptr<Value_Compound::Members> const& inValues) {
    I_Value_Ptr compound = CreateValueCompound(inValues);
    auto const members = query<I_ValueCompound>(compound)->get_SubValues();
    for (unsigned int slot = 0; slot < members->get_Count(); ++slot) {
        I_Value const& source = *(*inValues)[slot];
        (*members)[slot]->Assign(source);
        // Assigning empty binary data gives NULL.
        if (!source.get_IsNull()) (*members)[slot]->put_IsNull(false);
    }
    return compound;
}

}  // namespace qmx
