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
    /// `storageOverhead` is what a stored field needs beyond the bytes.
    explicit Value_Raw_imp(unsigned int capacity, unsigned int storageOverhead = 0);
    /// Holds exactly the range.
    Value_Raw_imp(char const* begin, char const* end);

    /// Replaces the buffer with an empty one; 0 leaves none.
    void Alloc(unsigned int capacity);
    /// Replaces the buffer with one that holds exactly the range, unless that is empty. Returns the buffer.
    char* AllocCopy(char const* begin, char const* end);
    /// Leave no buffer.
    void Clear();
    void InitSelf() { Clear(); }
    /// Changes the capacity, keeping what fits. True when that fills the buffer.
    bool TruncateTo(unsigned int capacity);
    void GrowBy(unsigned int bytes);
    /// Sets the length, at most to the capacity, and returns it.
    virtual unsigned int put_Length(unsigned int length);

    /// Keeps the bytes that fit. False when the buffer shrinks and they do not fill it.
    bool put_Allocated(unsigned int bytes) override;
    void put_ByteLength(unsigned int bytes) override;
    unsigned int get_ByteLengthForIndex() const override;
    VALUE_CATEGORY get_Category() const override;
    bool get_IsNullable() const override;
    bool get_IsNull() const override;
    void put_IsNull(bool isNull) override;
    unsigned int get_Length() const override;
    /// No limit: the largest number.
    unsigned int get_MaxChars() const override;
    unsigned int get_StorageSize() const override;

    void Assign(I_Value const& source) override;

    unsigned int CopyToIndex(void* key, bool swapBytes) const override;
    void CopyFromIndex(void const* key, bool swapBytes) override;
    /// Byte by byte; a value comes before the longer ones that start with it.
    int Compare(I_Value const& other, COMPARE_TYPE how = NatureCompare) const override;
    int CompareToIndexValue(I_Value const* value, void const* key, unsigned int maxChars,
                            bool swapBytes) const override;
    int CompareIndexValues(void const* key1, void const* key2, bool swapBytes) const override;

    String get_String(int limit = -1) const override;
    /// Both buffer forms copy at most `maxChars` bytes as they are, and write no terminator.
    char* get_String(char* buffer, int maxChars) const override;
    UChar* get_String(UChar* buffer, int maxChars) const override;
    /// Stores the text in the default 8-bit encoding, so that `get_String` gives it back.
    void put_String(String const& text) override;
    /// Both range forms store the bytes of the text as they are.
    void put_String(UChar const* begin, UChar const* end = nullptr) override;
    void put_String(char const* begin, char const* end = nullptr) override;

    void FromBinaryRepresentation(char const* data) override;

    /// Fills the whole buffer with the letter a.
    void Init() override;
    /// Turns every byte into the letter after the first one.
    void Increment() override;

    /// Only a value without a buffer, or a NULL one that has read no bytes, travels as NULL.
    void From(I_PacketRcv* packet, bool flag) override;
    void To(I_PacketSnd* packet, bool flag) const override;

    unsigned int get_Data(unsigned char* data, unsigned int maxLength) const override;
    void put_Data(unsigned char const* data, unsigned int length) override;

protected:
    /// Called after any operation of this class has changed the bytes.
    virtual void OnBytesChanged() {}
    /// The order of two values, or of two keys, given their bytes.
    virtual int CompareBytes(std::string_view left, std::string_view right) const;

    /// Stores bytes that were read and must not be cut; a value that gets none is NULL.
    virtual void Adopt(ByteBuffer bytes);
    /// Takes a buffer in place of the present one.
    void Replace(ByteBuffer buffer);
    /// For the constructors of nullable classes.
    void StartAsNull() { mIsNullable = mIsNull = true; }

    /// Kept in every class, but reported only by a nullable one.
    bool mIsNull = false;

private:
    void PutBytes(std::string_view bytes);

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

    I_Value_Ptr Clone(bool copyData) const override { return CloneBytes(*this, copyData); }
    unsigned int get_Type() const override { return Type; }

protected:
    template <class Self>
    static I_Value_Ptr CloneBytes(Self const& source, bool copyData) {
        if (copyData) return make_smart<Self>(source);
        unsigned int const capacity = source.get_Allocated();
        I_Value_Ptr clone = make_smart<Self>(capacity, source.get_StorageSize() - capacity);
        clone->put_IsRemote(source.get_IsRemote());
        return clone;
    }
};

template <class Traits, unsigned int Type>
class Value_Raw_Null_T final : public Value_Raw_T<Traits, Type> {
public:
    explicit Value_Raw_Null_T(unsigned int capacity = 0, unsigned int storageOverhead = 0)
        : Value_Raw_T<Traits, Type>(capacity, storageOverhead) {
        this->StartAsNull();
    }

    I_Value_Ptr Clone(bool copyData) const override { return this->CloneBytes(*this, copyData); }
};

using Value_fixedbinary = Value_Raw_T<type_traits<unsigned char>, kTypeFixedBinary>;
using Value_varbinary = Value_Raw_T<type_traits<unsigned char>, kTypeVarBinary>;
using Value_picture = Value_Raw_T<type_traits<unsigned char>, kTypePicture>;

using Value_fixedbinary_null = Value_Raw_Null_T<type_traits<unsigned char>, kTypeFixedBinary>;
using Value_varbinary_null = Value_Raw_Null_T<type_traits<unsigned char>, kTypeVarBinary>;
using Value_picture_null = Value_Raw_Null_T<type_traits<unsigned char>, kTypePicture>;
using Value_JSONB_null = Value_Raw_Null_T<type_traits<unsigned char>, kTypeJSONB>;

/// The matrix's converter between binary values: copies as many bytes as the target has room for.
void Convert_bin_bin(I_Value const* source, I_Value* target);

}  // namespace qmx
