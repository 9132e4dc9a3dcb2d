#pragma once

#include <cstdint>
#include <vector>

#include "QMX/publ/Values/Containers/I_ValueCompound.h"
#include "QMX/publ/Values/Value_Base.h"
#include "QMX/publ/Values/WithoutNumbers.h"

namespace qmx {

/// Several values that act as one in an index on several fields. It has no datum of its own: its text and native
/// forms are empty, and the flat form is refused with `xFeatureError`.
///
/// The index key is the members' keys end to end; when one of them varies in size, their 16-bit total comes first.
/// The other side of `Assign`, `Compare` and `CompareToIndexValue` must be a compound that has the members concerned,
/// or these throw `xFeatureError`.
class Value_Compound final : public Extends<WithoutNumbers<Value_Base>, I_ValueCompound> {
public:
    using Members = ArrayOfSmartPtrs<I_Value_Ptr>;

    /// Takes empty clones of the members.
    explicit Value_Compound(smart_ptr<Members> members);
    /// Likewise: the data is not copied.
    Value_Compound(Value_Compound const& other);

    I_Value_Ptr Clone(bool copyData) const override;

    unsigned int get_Allocated() const override;
    bool put_Allocated(unsigned int) override { return false; }
    unsigned int get_ByteLength() const override;
    void put_ByteLength(unsigned int) override {}
    unsigned int get_ByteLengthForIndex() const override;
    VALUE_CATEGORY get_Category() const override { return VALUE_CATEGORY::Compound; }
    /// Whether every member is.
    bool get_IsNullable() const override;
    /// Whether any member is.
    bool get_IsNull() const override;
    void put_IsNull(bool isNull) override;
    /// Whether the first member is.
    bool get_IsRemote() const override;
    void put_IsRemote(bool) override {}
    unsigned int get_MaxChars() const override { return 0; }
    unsigned int get_StorageSize() const override { return 0; }
    unsigned int get_Type() const override { return kTypeCompound; }
    char* begin() const override { return nullptr; }
    char* end() const override { return nullptr; }

    void Assign(I_Value const& source) override;

    /// The result counts two bytes for the total, whether or not the key has one.
    unsigned int CopyToIndex(void* key, bool swapBytes) const override;
    void CopyFromIndex(void const* key, bool swapBytes) override;
    int Compare(I_Value const& other, COMPARE_TYPE how = NatureCompare) const override;
    /// `count` is the number of members to compare; 0 stands for the effective count of `value`.
    int CompareToIndexValue(I_Value const* value, void const* key, unsigned int count, bool swapBytes) const override;
    int CompareIndexValues(void const* key1, void const* key2, bool swapBytes) const override;
    int CompareOnlyValueTo(char const*) const override { return 0; }

    String get_String(int = -1) const override { return {}; }
    char* get_String(char*, int) const override { return nullptr; }
    UChar* get_String(UChar*, int) const override { return nullptr; }
    void put_String(String const&) override {}
    void put_String(UChar const*, UChar const* = nullptr) override {}
    void put_String(char const*, char const* = nullptr) override {}

    void SwapBytes() override {}
    void SwapBytes(void*) const override {}
    void SwapBytes(void const*, void*) override {}
    unsigned int get_BinaryRepresentationByteLength() const override { return 0; }
    void FromBinaryRepresentation(char const* data) override;
    void ToBinaryRepresentation(char* data) const override;
    void Init() override {}
    void Increment() override {}

    /// The members one after the other and nothing else: both sides must hold compounds of the same members.
    void From(I_PacketRcv* packet, bool flag) override;
    void To(I_PacketSnd* packet, bool flag) const override;

    bool get_IsVariableLength() const override;
    I_Value* get_SubValue(unsigned short position) override;
    I_Value const* get_SubValue(unsigned short position) const override;
    unsigned int get_SubValueCount() const override;
    unsigned int get_EffectiveSubValueCount() const override;
    void put_EffectiveValueCount(unsigned int count) override;
    smart_ptr<Members> get_SubValues() const override;

private:
    void InitWithArray(smart_ptr<Members> const& members, bool copyData);
    I_Value& Member(unsigned int slot) const { return *(*mMembers)[slot]; }
    /// `sum` and the quantity of every member. Throws `xFeatureError` when that takes more than 32 bits.
    unsigned int Sum(unsigned int (I_Value::*quantity)() const, std::uint64_t sum = 0) const;

    unsigned int HeaderSize() const;
    /// The bytes that a member takes in a key, given where its part starts.
    std::size_t KeySizeAt(unsigned int slot, char const* part) const;

    smart_ptr<Members> mMembers = make_smart<Members>();
    /// For each member the size of its key, or 0 when that varies.
    std::vector<unsigned int> mKeySizes;
    bool mIsVariableLength = false;
    unsigned int mEffectiveCount = 0;
};

/// A new compound of copies of the values. The factory's own has empty members of their types.
I_Value_Ptr MakeFilledCompound(smart_ptr<Value_Compound::Members> const& values);

}  // namespace qmx
