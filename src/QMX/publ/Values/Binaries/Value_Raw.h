#pragma once

#include <string_view>

#include "QMX/publ/Values/Binaries/I_ValueBinary.h"
#include "QMX/publ/Values/Buffers/ByteBuffer.h"
#include "QMX/publ/Values/Buffers/Value_Buffered.h"
#include "QMX/publ/Values/Numbers/policyInPlace.h"
#include "QMX/publ/Values/WithoutNumbers.h"

namespace qmx {

/// Whether bytes that a binary value stops using are overwritten with zeros.
extern bool const gEraseInformation;

/// A run of bytes. What exceeds the capacity is cut without an error; packets and flat forms alone enlarge it. Storing
/// no bytes makes a nullable value NULL.
///
/// As text, the bytes are read in the default 8-bit encoding. An index key is their number, as a variable-length
/// integer, and all of them.
class Value_Raw_imp : public Extends<WithoutNumbers<Value_Buffered<ByteBuffer>>, I_ValueBinary> {
public:
    /// Without a buffer.
    Value_Raw_imp() = default;
    /// `inStorageOverhead` is what a stored field needs beyond the bytes.
    explicit Value_Raw_imp(unsigned int inCapacity, unsigned int inStorageOverhead = 0);
    /// Holds exactly the range.
    Value_Raw_imp(char const* inBegin, char const* inEnd);

    /// Replaces the buffer with an empty one; 0 leaves none.
    void Alloc(unsigned int inCapacity);
    /// Replaces the buffer with one that holds exactly the range, unless that is empty. Returns the buffer.
    char* AllocCopy(char const* inBegin, char const* inEnd);
    /// Leave no buffer.
    void Clear();
    void InitSelf() { Clear(); }
    /// Changes the capacity, keeping what fits. True when that fills the buffer.
    bool TruncateTo(unsigned int inCapacity);
    void GrowBy(unsigned int inBytes);
    /// Sets the length, at most to the capacity, and returns it.
    virtual unsigned int put_Length(unsigned int inLength);

    /// Keeps the bytes that fit. False when the buffer shrinks and they do not fill it.
    bool put_Allocated(unsigned int inBytes) override;
    void put_ByteLength(unsigned int inBytes) override;
    unsigned int get_ByteLengthForIndex() const override;
    VALUE_CATEGORY get_Category() const override;
    bool get_IsNullable() const override;
    bool get_IsNull() const override;
    void put_IsNull(bool inIsNull) override;
    unsigned int get_Length() const override;
    /// No limit: the largest number.
    unsigned int get_MaxChars() const override;
    unsigned int get_StorageSize() const override;

    /// When the source has no conversion, a nullable value becomes NULL.
    void Assign(I_Value const& inSource) override;

    unsigned int CopyToIndex(void* outKey, bool inSwapBytes) const override;
    void CopyFromIndex(void const* inKey, bool inSwapBytes) override;
    /// Byte by byte; a value comes before the longer ones that start with it.
    int Compare(I_Value const& inOther, COMPARE_TYPE inHow = NatureCompare) const override;
    int CompareToIndexValue(I_Value const* inValue, void const* inKey, unsigned int inMaxChars,
                            bool inSwapBytes) const override;
    int CompareIndexValues(void const* inKey1, void const* inKey2, bool inSwapBytes) const override;

    String get_String(int inLimit = -1) const override;
    /// Both buffer forms copy at most `inMaxChars` bytes as they are, and write no terminator.
    char* get_String(char* outBuf, int inMaxChars) const override;
    UChar* get_String(UChar* outBuf, int inMaxChars) const override;
    /// Stores the text in the default 8-bit encoding, so that `get_String` gives it back.
    void put_String(String const& inText) override;
    /// Both range forms store the bytes of the text as they are.
    void put_String(UChar const* inBegin, UChar const* inEnd = nullptr) override;
    void put_String(char const* inBegin, char const* inEnd = nullptr) override;

    void FromBinaryRepresentation(char const* inData) override;

    /// Fills the whole buffer with the letter a.
    void Init() override;
    /// Turns every byte into the letter after the first one.
    void Increment() override;

    /// Only a value without a buffer, or a NULL one that has read no bytes, travels as NULL.
    void From(I_PacketRcv* inPacket, bool inFlag) override;
    void To(I_PacketSnd* inPacket, bool inFlag) const override;

    unsigned int get_Data(unsigned char* outData, unsigned int inMaxLen) const override;
    void put_Data(unsigned char const* inData, unsigned int inLen) override;

protected:
    /// Called after any operation of this class has changed the bytes.
    virtual void OnBytesChanged() {}
    /// The order of two values, or of two keys, given their bytes.
    virtual int CompareBytes(std::string_view inLeft, std::string_view inRight) const;

    /// Stores bytes that were read and must not be cut; a value that gets none is NULL.
    virtual void Adopt(ByteBuffer inBytes);
    /// Takes a buffer in place of the present one.
    void Replace(ByteBuffer inBuffer);
    /// For the constructors of nullable classes.
    void StartAsNull() { mIsNullable = mIsNull = true; }

    /// Kept in every class, but reported only by a nullable one.
    bool mIsNull = false;

private:
    void PutBytes(std::string_view inBytes);

    bool mIsNullable = false;
    /// A value that has read no bytes keeps its buffer, but travels like one without as long as it is NULL.
    bool mReadNothing = false;
    unsigned int mStorageOverhead = 0;
};

/// The binary value of one type.
template <class Traits, unsigned int Type>
class Value_Raw_T : public Value_Raw_imp {
public:
    using Value_Raw_imp::Value_Raw_imp;

    I_Value_Ptr Clone(bool inCopyData) const override { return CloneBytes(*this, inCopyData); }
    unsigned int get_Type() const override { return Type; }

protected:
    template <class Self>
    static I_Value_Ptr CloneBytes(Self const& inSource, bool inCopyData) {
        if (inCopyData) return make_smart<Self>(inSource);
        unsigned int const capacity = inSource.get_Allocated();
        I_Value_Ptr clone = make_smart<Self>(capacity, inSource.get_StorageSize() - capacity);
        clone->put_IsRemote(inSource.get_IsRemote());
        return clone;
    }
};

template <class Traits, unsigned int Type>
class Value_Raw_Null_T final : public Value_Raw_T<Traits, Type> {
public:
    explicit Value_Raw_Null_T(unsigned int inCapacity = 0, unsigned int inStorageOverhead = 0)
        : Value_Raw_T<Traits, Type>(inCapacity, inStorageOverhead) {
        this->StartAsNull();
    }

    I_Value_Ptr Clone(bool inCopyData) const override { return this->CloneBytes(*this, inCopyData); }
};

using Value_fixedbinary = Value_Raw_T<type_traits<unsigned char>, kTypeFixedBinary>;
using Value_varbinary = Value_Raw_T<type_traits<unsigned char>, kTypeVarBinary>;
using Value_picture = Value_Raw_T<type_traits<unsigned char>, kTypePicture>;

using Value_fixedbinary_null = Value_Raw_Null_T<type_traits<unsigned char>, kTypeFixedBinary>;
using Value_varbinary_null = Value_Raw_Null_T<type_traits<unsigned char>, kTypeVarBinary>;
using Value_picture_null = Value_Raw_Null_T<type_traits<unsigned char>, kTypePicture>;
using Value_JSONB_null = Value_Raw_Null_T<type_traits<unsigned char>, kTypeJSONB>;

/// The matrix's converter between binary values: copies as many bytes as the target has room for.
void Convert_bin_bin(I_Value const* inSource, I_Value* outTarget);

}  // namespace qmx
