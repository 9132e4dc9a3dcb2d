/*
 * Lets several values act as one by passing each operation on to the members in slot order.
 * InitWithArray fills mMembers and, slot for slot, mKeySizes, and the loops over slots count on
 * the two having equal length. The key methods walk a key from left to right: a member handles its
 * part, then KeySizeAt tells how far to step, from a recorded fixed size or from the key bytes.
 * Comparisons stop at the first member that differs, so earlier members outweigh later ones.
 */
#include "QMX/publ/Values/Containers/Value_Compound.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <utility>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "QMX/publ/Values/Numbers/CompareNumbers.h"
#include "QMX/publ/Values/QMX_Value_Factory.h"

namespace qmx {
namespace {

using KeyTotal = std::uint16_t;

// Returns 0 when the size has to be read from the key itself, as for texts and binaries. A nested
// compound also lands in the default branch, even if its own members are all of fixed size, so a
// compound that holds another one has a key of variable length.
unsigned int CalcSizeOfSubValue(I_Value const& member) {
    using enum VALUE_CATEGORY;
    switch (member.get_Category()) {
        case Integer:
        case UInteger:
        case Real:
        case Date:
        case Time:
        case DateTime:
        case Enum:
        case Money: return member.get_StorageSize();
        default: return 0;
    }
}

[[noreturn]] void ThrowTooBig() { throw xFeatureError(kErrFeatureNotSupported, "Too big value size"); }

/// The size of a key of variable size, as the key itself tells it.
std::size_t VariableKeySize(I_Value const& member, char const* key) {
    // The view points into the key behind the length prefix, so its distance from the start is the
    // size of that prefix: 5 bytes of data at offset 2 make a part of 7 bytes.
    auto const sizeUpTo = [key](std::string_view bytes) {
        return static_cast<std::size_t>(bytes.data() - key) + bytes.size();
    };
    // A nested compound of variable size starts with its own total, which leaves out the two bytes
    // that hold it: a stored total of 10 means a part of 12 bytes. One of fixed size has no total
    // and gets its size from the default case below.
    if (auto const* const nested = query<I_ValueCompound>(&member); nested && nested->get_IsVariableLength()) {
        KeyTotal total;
        std::memcpy(&total, key, sizeof total);
        return sizeof total + total;
    }
    switch (member.get_Category()) {
        case VALUE_CATEGORY::String: return sizeUpTo(TextKeyBytes(key));
        case VALUE_CATEGORY::Binary:
        case VALUE_CATEGORY::Variant:
        case VALUE_CATEGORY::Array: return sizeUpTo(BinaryKeyBytes(key));
        default: return member.get_ByteLengthForIndex();
    }
}

/// The members of the other side of an operation, which needs `count` of them.
smart_ptr<Value_Compound::Members> MembersOf(I_Value const& value, unsigned int count) {
    auto const* const compound = query<I_ValueCompound>(&value);
    if (!compound || compound->get_SubValueCount() < count)
        throw xFeatureError(kErrFeatureNotSupported, "Value without the members of a Compound-type value");
    return compound->get_SubValues();
}

bool IsNumber(VALUE_CATEGORY category) {
    using enum VALUE_CATEGORY;
    return category == Integer || category == UInteger || category == Real;
}

/// Only numbers, texts and bytes can equal a member of another type. Converting others would make 0 equal "a".
int CompareMembers(I_Value const& left, I_Value const& right, COMPARE_TYPE how) {
    using enum VALUE_CATEGORY;
    VALUE_CATEGORY const category = left.get_Category(), other = right.get_Category();
    bool const isTextOrBytes = category == String || category == Binary;
    if (left.get_Type() == right.get_Type() || (category == other && isTextOrBytes)) return left.Compare(right, how);
    if (auto const order = CompareNulls(left, right)) return *order;
    if (IsNumber(category) && IsNumber(other)) return SmartCompare(&left, &right);
    // What remains cannot be equal. Two types of one category are ordered by type number,
    // different categories by category number, and the data plays no part.
    return category == other ? CompareNumbers(left.get_Type(), right.get_Type()) : CompareNumbers(category, other);
}

}  // namespace

Value_Compound::Value_Compound(smart_ptr<Members> members) { InitWithArray(members, false); }

Value_Compound::Value_Compound(Value_Compound const& other) : Value_Compound(other.mMembers) {}

I_Value_Ptr Value_Compound::Clone(bool copyData) const {
    // Built from nullptr, the new object is still empty, so InitWithArray fills it just once. A
    // second run on a filled object would append another set of members.
    auto clone = make_smart<Value_Compound>(nullptr);
    clone->InitWithArray(mMembers, copyData);
    return clone;
}

// A null list leaves a compound without members. The effective count ends up as the full count, so
// a clone does not take over a lower one from its source.
void Value_Compound::InitWithArray(smart_ptr<Members> const& members, bool copyData) {
    if (!members) return;
    mKeySizes.reserve(members->get_Count());
    for (I_Value_Ptr const& member : *members) {
        if (!member) throw xFeatureError(kErrFeatureNotSupported, "Compound-type value with a missing member");
        mMembers->AddItem(member->Clone(copyData));
        mKeySizes.push_back(CalcSizeOfSubValue(*member));
        mIsVariableLength |= mKeySizes.back() == 0;
    }
    mEffectiveCount = get_SubValueCount();
}

// The members

bool Value_Compound::get_IsVariableLength() const { return mIsVariableLength; }

// Positions count from 1 and slots from 0: position 1 gives slot 0, while 0 and anything past the
// last member give nullptr.
I_Value* Value_Compound::get_SubValue(unsigned short position) {
    return position >= 1 && position <= get_SubValueCount() ? &Member(position - 1U) : nullptr;
}

I_Value const* Value_Compound::get_SubValue(unsigned short position) const {
    return const_cast<Value_Compound*>(this)->get_SubValue(position);
}

unsigned int Value_Compound::get_SubValueCount() const { return static_cast<unsigned int>(mKeySizes.size()); }

unsigned int Value_Compound::get_EffectiveSubValueCount() const { return mEffectiveCount; }

void Value_Compound::put_EffectiveValueCount(unsigned int count) { mEffectiveCount = count; }

smart_ptr<Value_Compound::Members> Value_Compound::get_SubValues() const { return mMembers; }

// Adds up in 64 bits so that the total can be checked before it is narrowed. A header of 2 and
// members of 4 and 20 bytes give 26.
unsigned int Value_Compound::Sum(unsigned int (I_Value::*quantity)() const, std::uint64_t sum) const {
    for (I_Value_Ptr const& member : *mMembers) sum += (*member.*quantity)();
    if (!std::in_range<unsigned int>(sum)) ThrowTooBig();
    return static_cast<unsigned int>(sum);
}

unsigned int Value_Compound::get_Allocated() const { return Sum(&I_Value::get_Allocated); }

unsigned int Value_Compound::get_ByteLength() const { return Sum(&I_Value::get_ByteLength); }

bool Value_Compound::get_IsNullable() const { return std::ranges::all_of(*mMembers, &I_Value::get_IsNullable); }

bool Value_Compound::get_IsNull() const { return std::ranges::any_of(*mMembers, &I_Value::get_IsNull); }

void Value_Compound::put_IsNull(bool isNull) {
    for (I_Value_Ptr const& member : *mMembers) member->put_IsNull(isNull);
}

bool Value_Compound::get_IsRemote() const { return !mMembers->IsEmpty() && Member(0).get_IsRemote(); }

void Value_Compound::Assign(I_Value const& source) {
    // MembersOf checks the count before the first assignment, so a source with too few members
    // throws while this compound is still unchanged.
    auto const members = MembersOf(source, get_SubValueCount());
    for (unsigned int slot = 0; slot < get_SubValueCount(); ++slot) Member(slot).Assign(*(*members)[slot]);
}

int Value_Compound::Compare(I_Value const& other, COMPARE_TYPE how) const {
    // A compound without members equals whatever it is compared with, even a value that MembersOf
    // would refuse.
    if (mMembers->IsEmpty()) return 0;
    auto const members = MembersOf(other, get_SubValueCount());
    for (unsigned int slot = 0; slot < get_SubValueCount(); ++slot) {
        if (int const order = CompareMembers(Member(slot), *(*members)[slot], how)) return order;
    }
    return 0;
}

// Index keys

unsigned int Value_Compound::HeaderSize() const { return mIsVariableLength ? sizeof(KeyTotal) : 0; }

std::size_t Value_Compound::KeySizeAt(unsigned int slot, char const* part) const {
    return mKeySizes[slot] != 0 ? mKeySizes[slot] : VariableKeySize(Member(slot), part);
}

unsigned int Value_Compound::get_ByteLengthForIndex() const {
    return Sum(&I_Value::get_ByteLengthForIndex, HeaderSize());
}

unsigned int Value_Compound::CopyToIndex(void* key, bool swapBytes) const {
    char* const first = static_cast<char*>(key) + HeaderSize();
    char* part = first;
    unsigned int written = sizeof(KeyTotal);
    for (unsigned int slot = 0; slot < get_SubValueCount(); ++slot) {
        // The member has to write first, since KeySizeAt may read the size of the part from the
        // bytes just written.
        written += Member(slot).CopyToIndex(part, swapBytes);
        part += KeySizeAt(slot, part);
    }
    // The total comes last because the sizes are known only now. It leaves out its own two bytes,
    // goes up to 65535 and stays in native byte order whatever swapBytes says, which is how
    // VariableKeySize reads it back.
    if (mIsVariableLength) {
        if (!std::in_range<KeyTotal>(part - first)) ThrowTooBig();
        auto const total = static_cast<KeyTotal>(part - first);
        std::memcpy(key, &total, sizeof total);
    }
    return written;
}

void Value_Compound::CopyFromIndex(void const* key, bool swapBytes) {
    char const* part = static_cast<char const*>(key) + HeaderSize();
    for (unsigned int slot = 0; slot < get_SubValueCount(); ++slot) {
        Member(slot).CopyFromIndex(part, swapBytes);
        part += KeySizeAt(slot, part);
    }
}

int Value_Compound::CompareIndexValues(void const* key1, void const* key2, bool swapBytes) const {
    char const* part1 = static_cast<char const*>(key1) + HeaderSize();
    char const* part2 = static_cast<char const*>(key2) + HeaderSize();
    for (unsigned int slot = 0; slot < get_SubValueCount(); ++slot) {
        if (int const order = Member(slot).CompareIndexValues(part1, part2, swapBytes)) return order;
        // The two keys advance separately, as a variable part need not take the same number of
        // bytes in both.
        part1 += KeySizeAt(slot, part1);
        part2 += KeySizeAt(slot, part2);
    }
    return 0;
}

int Value_Compound::CompareToIndexValue(I_Value const* value, void const* key, unsigned int count,
                                        bool swapBytes) const {
    auto const* const compound = query<I_ValueCompound>(value);
    // A lower effective count makes this a search by leading fields: with 2 of 3 members
    // effective, the third part of the key is not looked at, and a match on the first two returns
    // 0. A count above the number of members is cut by the min below.
    if (count == 0 && compound) count = compound->get_EffectiveSubValueCount();
    unsigned int const compared = std::min(count, get_SubValueCount());
    auto const sought = MembersOf(*value, compared);

    char const* part = static_cast<char const*>(key) + HeaderSize();
    for (unsigned int slot = 0; slot < compared; ++slot) {
        if (int const order = Member(slot).CompareToIndexValue((*sought)[slot].get(), part, 0, swapBytes)) return order;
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

void Value_Compound::From(I_PacketRcv* packet, bool flag) {
    for (I_Value_Ptr const& member : *mMembers) query<I_Serializable>(member)->From(packet, flag);
}

void Value_Compound::To(I_PacketSnd* packet, bool flag) const {
    for (I_Value_Ptr const& member : *mMembers) query<I_Serializable>(member)->To(packet, flag);
}

I_Value_Ptr MakeFilledCompound(smart_ptr<Value_Compound::Members> const& values) {
    I_Value_Ptr compound = CreateValueCompound(values);
    // This is the array that the compound itself uses, so assigning to its elements fills the
    // compound.
    auto const members = query<I_ValueCompound>(compound)->get_SubValues();
    for (unsigned int slot = 0; slot < members->get_Count(); ++slot) {
        I_Value const& source = *(*values)[slot];
        (*members)[slot]->Assign(source);
        // Assigning empty binary data gives NULL.
        if (!source.get_IsNull()) (*members)[slot]->put_IsNull(false);
    }
    return compound;
}

}  // namespace qmx
