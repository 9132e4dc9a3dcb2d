#pragma once

#include <cstdint>
#include <string_view>

#include "QMX/publ/Util_classes/Conversions/I_Localizable.h"
#include "QMX/publ/Values/Buffers/Value_Buffered.h"
#include "QMX/publ/Values/NativeAccessors.h"
#include "QMX/publ/Values/Numbers/ShortText.h"
#include "QMX/publ/Values/policyNullable.h"

namespace qmx {

/// Text of a bounded length; serves both String and VarChar, and reports String.
///
/// The text is UTF-16 and terminated. Only a remote value keeps 8-bit input as it comes, for the server to convert,
/// and is then marked single-byte. What does not fit is cut without an error; packets and flat forms alone enlarge
/// the buffer. Neither of those carries the NULL state.
class Value_string : public NativeAccessors<Value_string, Value_Buffered> {
public:
    /// A value without a buffer, which stays empty.
    Value_string();
    /// A length of -1 gives no buffer. The localizable object is borrowed and must outlive the value and its clones;
    /// without one, the system's shared one serves.
    explicit Value_string(int inMaxChars, smart_ptr<I_Localizable> inLocalizable = nullptr,
                          COMPARE_TYPE inCompareType = NatureCompare);

    I_Value_Ptr Clone(bool inCopyData) const override;

    /// A size other than the present one drops the text.
    bool put_Allocated(unsigned int inBytes) override;
    unsigned int get_ByteLength() const override;
    /// For whoever has written text through `begin()`. Leaves room for the terminator and writes it.
    void put_ByteLength(unsigned int inBytes) override;
    unsigned int get_ByteLengthForIndex() const override;
    VALUE_CATEGORY get_Category() const override;
    void put_IsNull(bool inIsNull) override;
    unsigned int get_Length() const override;
    /// -1, as an unsigned number, without a buffer.
    unsigned int get_MaxChars() const override;
    unsigned int get_StorageSize() const override;
    unsigned int get_Type() const override;
    COMPARE_TYPE get_CompareType() const override;
    void put_CompareType(COMPARE_TYPE inCompareType) override;

    I_Localizable* get_Localizable() const { return mLocalizable; }
    bool get_IsSingleByte() const { return mIsSingleByte; }
    /// Says how the bytes in the buffer are to be read, without touching them.
    void put_IsSingleByte(bool inIsSingleByte) { mIsSingleByte = inIsSingleByte; }
    /// Rewrites the text as 8-bit text of the default encoding or as UTF-16, enlarging the buffer if need be.
    void Recode(bool inSingleByte);

    /// Replaces the buffer with an empty one.
    void Allocate(unsigned int inBytes);
    /// Ends the text at its first zero and returns that position.
    char* LocateEnd();

    // Text forms

    String get_String(int inLimit = -1) const override;
    /// Null for a remote value that holds UTF-16.
    char* get_String(char* outBuf, int inMaxChars) const override;
    UChar* get_String(UChar* outBuf, int inMaxChars) const override;
    /// Here the size of the buffer includes the terminator.
    virtual char* get_String(char* outBuf, int inBufLen, I_Converter* inConverter) const;

    void put_String(String const& inText) override;
    /// A null text makes the value NULL.
    void put_String(UChar const* inBegin, UChar const* inEnd = nullptr) override;
    void put_String(char const* inBegin, char const* inEnd = nullptr) override;
    /// Without a converter, the input/output converter of the localizable object or of the system serves.
    virtual void put_String(char const* inBegin, char const* inEnd, I_Converter* inConverter);

    using Value_Base::Assign;
    /// Stores the text, or NULL for a null one, and returns the buffer.
    UChar* Assign(UChar const* inBegin, UChar const* inEnd);
    /// Stores the text and leaves the NULL state alone.
    void DoAssign(UChar const* inBegin, UChar const* inEnd);
    /// Fills the buffer with the source's text in the converter's encoding, and takes its NULL state.
    /// The single-byte mark stays as it is.
    virtual void DoAssignFromUTF16(Value_string const* inSource, I_Converter* inConverter);

    /// For converters: stores as much as fits the present buffer and leaves the NULL state alone.
    void StoreConverted(UStringView inText);
    void StoreConverted(ShortText const& inText);

    // Comparison and index keys. A key is a length byte and at most 255 bytes of the text as it is stored.

    /// Remote values, and `BinaryCompare` on either part, order by length and then by bytes; others by collation.
    int Compare(I_Value const& inOther, COMPARE_TYPE inHow = NatureCompare) const override;
    unsigned int CopyToIndex(void* outKey, bool inSwapBytes) const override;
    void CopyFromIndex(void const* inKey, bool inSwapBytes) override;
    int CompareToIndexValue(I_Value const* inValue, void const* inKey, unsigned int inMaxChars,
                            bool inSwapBytes) const override;
    int CompareIndexValues(void const* inKey1, void const* inKey2, bool inSwapBytes) const override;

    /// From now on, keys are taken to be in the localizable object's storage encoding.
    void SetupConversionFlag();
    /// The two orders of keys. A limit of 0 characters is none.
    int BinaryCompareToIndexValue_(UChar const* inLeft, unsigned char inLeftBytes, UChar const* inRight,
                                   unsigned char inRightBytes, unsigned int inMaxChars) const;
    int NaturalCompareToIndexValue_(UChar const* inLeft, int inLeftLen, UChar const* inRight, int inRightLen,
                                    unsigned int inMaxChars) const;

    /// The bytes are taken as the kind of text that the value is marked to hold.
    void FromBinaryRepresentation(char const* inData) override;

    /// Half the maximum length of the letter a; the whole length for single-byte text.
    void Init() override;
    /// Turns every character into the letter after the first one.
    void Increment() override;

    // Packets. A remote value speaks as the client, any other as the server.

    void From(I_PacketRcv* inPacket, bool inFlag) override;
    void To(I_PacketSnd* inPacket, bool inFlag) const override;

protected:
    /// Called before text is stored, with the size that would hold all of it. A class that replaces its buffer
    /// returns the old one, in which the text to be stored may lie.
    virtual ByteBuffer FitBuffer(std::uint64_t inBytes);
    /// Stores what a packet or a flat form of no bytes stands for.
    virtual void StoreEmptyText();
    bool AssignDatum(I_Value const& inSource) override;

    static std::uint64_t BufferSizeFor(std::uint64_t inChars) { return (inChars + 1) * sizeof(UChar); }
    I_Converter* InputConverter(I_Converter* inPreferred) const;
    /// Sizes the buffer by `FitBuffer` and stores the text.
    void StoreText(std::string_view inBytes, bool inSingleByte);

    template <class Self>
    static I_Value_Ptr CloneText(Self const& inSource, bool inCopyData, COMPARE_TYPE inEmptyCompareType) {
        if (inCopyData) return make_smart<Self>(inSource);
        auto clone = make_smart<Self>();
        clone->TakeShapeOf(inSource, inEmptyCompareType);
        return clone;
    }

private:
    friend NativeAccessors<Value_string, Value_Buffered>;
    class KeyText;

    template <class T>
    void StoreNumber(T inValue);
    template <class T>
    T LoadNumber() const;

    void TakeShapeOf(Value_string const& inSource, COMPARE_TYPE inCompareType);

    UChar* Units() const { return reinterpret_cast<UChar*>(mBuffer.begin()); }
    unsigned int CharSize() const { return mIsSingleByte ? 1 : sizeof(UChar); }
    /// The bytes of text that the buffer has room for.
    unsigned int Room() const;
    void Reserve(std::uint64_t inBytes);
    void EndTextAt(std::uint64_t inBytes);
    void CopyText(std::string_view inBytes, bool inSingleByte);
    void DecodeText(std::string_view inBytes, I_Converter* inConverter);
    char* EncodeText(char* outBuf, int inCapacity, I_Converter* inConverter) const;
    int CompareKeyTexts(KeyText const& inLeft, KeyText const& inRight, unsigned int inMaxChars) const;

    void From_OnClientSide(I_PacketRcv* inPacket);
    void From_OnServerSide(I_PacketRcv* inPacket);
    void From_OnServerSide_U(I_PacketRcv* inPacket, unsigned int inBytes);
    void To_OnClientSide(I_PacketSnd* inPacket) const;
    void To_OnServerSide(I_PacketSnd* inPacket) const;
    void To_OnServerSide_U(I_PacketSnd* inPacket, unsigned int inBytes) const;
    void ReceiveText(I_PacketRcv* inPacket, unsigned int inBytes, bool inSingleByte);

    I_Localizable* mLocalizable;
    bool mIsSingleByte = false;
    bool mNeedsConversion = false;
    COMPARE_TYPE mCompareType;
};

extern template class NativeAccessors<Value_string, Value_Buffered>;

class Value_string_null : public policyNullable<Value_string> {
public:
    using policyNullable::policyNullable;

    I_Value_Ptr Clone(bool inCopyData) const override;
};

}  // namespace qmx
