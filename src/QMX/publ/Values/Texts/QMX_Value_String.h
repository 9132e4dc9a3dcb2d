#pragma once

#include <cstdint>
#include <string_view>

#include "QMX/publ/Util_classes/Conversions/I_Localizable.h"
#include "QMX/publ/Values/Buffers/Value_Buffered.h"
#include "QMX/publ/Values/NativeAccessors.h"
#include "QMX/publ/Values/Numbers/ShortText.h"
#include "QMX/publ/Values/Texts/TextBuffer.h"
#include "QMX/publ/Values/policyNullable.h"

namespace qmx {

/// Text of a bounded length; serves both String and VarChar, and reports String.
///
/// The text is UTF-16. Only a remote value keeps 8-bit input as it comes, for the server to convert, and
/// `DoAssignFromUTF16` stores 8-bit text for an index. What does not fit is cut without an error; packets and flat
/// forms alone enlarge the buffer. Neither of those carries the NULL state.
class Value_string : public NativeAccessors<Value_string, Value_Buffered<TextBuffer>> {
public:
    /// A value without a buffer, which stays empty.
    Value_string();
    /// A length of -1 gives no buffer. The localizable object is borrowed and must outlive the value and its clones;
    /// without one, the system's shared one serves.
    explicit Value_string(int maxChars, smart_ptr<I_Localizable> localizable = nullptr,
                          COMPARE_TYPE compareType = NatureCompare);

    I_Value_Ptr Clone(bool copyData) const override;

    /// A size other than the present one drops the text.
    bool put_Allocated(unsigned int bytes) override;
    /// For whoever has written text through `begin()`. Leaves room for the terminator and writes it.
    void put_ByteLength(unsigned int bytes) override;
    unsigned int get_ByteLengthForIndex() const override;
    VALUE_CATEGORY get_Category() const override;
    void put_IsNull(bool isNull) override;
    unsigned int get_Length() const override;
    /// -1, as an unsigned number, without a buffer.
    unsigned int get_MaxChars() const override;
    unsigned int get_StorageSize() const override;
    unsigned int get_Type() const override;
    COMPARE_TYPE get_CompareType() const override;
    void put_CompareType(COMPARE_TYPE compareType) override;

    I_Localizable* get_Localizable() const { return mLocalizable; }
    bool get_IsSingleByte() const { return mBuffer.isSingleByte(); }
    /// Says how the bytes in the buffer are to be read, without touching them.
    void put_IsSingleByte(bool isSingleByte) { mBuffer.Mark(isSingleByte); }
    /// Rewrites the text as 8-bit text of the default encoding or as UTF-16, enlarging the buffer if need be.
    void Recode(bool singleByte) { mBuffer.Recode(singleByte); }

    /// Replaces the buffer with an empty one.
    void Allocate(unsigned int bytes);
    /// Ends the text at its first zero and returns that position.
    char* LocateEnd();

    // Text forms

    String get_String(int limit = -1) const override;
    /// Null for a remote value that holds UTF-16.
    char* get_String(char* buffer, int maxChars) const override;
    UChar* get_String(UChar* buffer, int maxChars) const override;
    /// Here the size of the buffer includes the terminator.
    virtual char* get_String(char* buffer, int bufferLength, I_Converter* converter) const;

    void put_String(String const& text) override;
    /// A null text makes the value NULL.
    void put_String(UChar const* begin, UChar const* end = nullptr) override;
    void put_String(char const* begin, char const* end = nullptr) override;
    /// Without a converter, the input/output converter of the localizable object or of the system serves.
    virtual void put_String(char const* begin, char const* end, I_Converter* converter);

    using Value_Base::Assign;
    /// Stores the text, or NULL for a null one, and returns the buffer.
    UChar* Assign(UChar const* begin, UChar const* end);
    /// Stores the text and leaves the NULL state alone.
    void DoAssign(UChar const* begin, UChar const* end);
    /// Stores the source's text as 8-bit text in the converter's encoding, and takes its NULL state.
    virtual void DoAssignFromUTF16(Value_string const* source, I_Converter* converter);

    /// For converters: stores as much as fits the present buffer and leaves the NULL state alone.
    void StoreConverted(UStringView text);
    void StoreConverted(ShortText const& text);

    // Comparison and index keys. A key is a length byte and at most 255 bytes of text, in the value's own encoding or
    // in that of the index.

    /// Remote values, and `BinaryCompare` on either part, order by length and then by bytes; others by collation.
    int Compare(I_Value const& other, COMPARE_TYPE how = NatureCompare) const override;
    unsigned int CopyToIndex(void* key, bool swapBytes) const override;
    void CopyFromIndex(void const* key, bool swapBytes) override;
    int CompareToIndexValue(I_Value const* value, void const* key, unsigned int maxChars,
                            bool swapBytes) const override;
    int CompareIndexValues(void const* key1, void const* key2, bool swapBytes) const override;

    /// From now on, keys are in the localizable object's storage encoding.
    void SetupConversionFlag();
    /// The two orders of keys. A limit of 0 characters is none.
    int BinaryCompareToIndexValue_(UChar const* left, unsigned char leftBytes, UChar const* right,
                                   unsigned char rightBytes, unsigned int maxChars) const;
    int NaturalCompareToIndexValue_(UChar const* left, int leftLength, UChar const* right, int rightLength,
                                    unsigned int maxChars) const;

    /// The bytes are taken as the kind of text that the value is marked to hold.
    void FromBinaryRepresentation(char const* data) override;

    /// Half the maximum length of the letter a; the whole length for single-byte text.
    void Init() override;
    /// Turns every character into the letter after the first one.
    void Increment() override;

    // Packets. A remote value speaks as the client, any other as the server.

    void From(I_PacketRcv* packet, bool flag) override;
    void To(I_PacketSnd* packet, bool flag) const override;
    /// The same, but with a converter of the caller's for 8-bit text; null stands for the packet's.
    void Receive(I_PacketRcv* packet, I_Converter* converter);
    void Send(I_PacketSnd* packet, I_Converter* converter) const;

protected:
    /// Called before text is stored, with the size that would hold all of it. A class that replaces its buffer
    /// returns the old one, in which the text to be stored may lie.
    virtual TextBuffer FitBuffer(std::uint64_t bytes);
    /// Stores what a packet or a flat form of no bytes stands for.
    virtual void StoreEmptyText();
    bool AssignDatum(I_Value const& source) override;

    /// No encoding that a localizable object may fall back on takes more for one UTF-16 unit.
    static constexpr unsigned int kWidestCharSize = 4;

    static std::uint64_t BufferSizeFor(std::uint64_t chars) { return (chars + 1) * sizeof(UChar); }
    I_Converter* InputConverter(I_Converter* preferred) const;
    /// Sizes the buffer by `FitBuffer` and stores the text.
    void StoreText(std::string_view bytes, bool singleByte);

    template <class Self>
    static I_Value_Ptr CloneText(Self const& source, bool copyData, COMPARE_TYPE emptyCompareType) {
        if (copyData) return make_smart<Self>(source);
        auto clone = make_smart<Self>();
        clone->TakeShapeOf(source, emptyCompareType);
        return clone;
    }

private:
    friend NativeAccessors<Value_string, Value_Buffered<TextBuffer>>;
    class Key;
    class KeyText;

    template <class T>
    void StoreNumber(T value);
    template <class T>
    T LoadNumber() const;

    void TakeShapeOf(Value_string const& source, COMPARE_TYPE compareType);

    /// A String's buffer may be stored whole.
    void ZeroFixedTail();
    void DecodeText(std::string_view bytes, I_Converter* converter);
    char* EncodeText(char* buffer, int capacity, I_Converter* converter) const;
    int CompareKeyTexts(KeyText const& left, KeyText const& right, unsigned int maxChars) const;
    void SendWideText(I_PacketSnd* packet) const;
    void ReceiveWideText(std::string_view bytes, I_Converter const* converter);

    I_Localizable* mLocalizable;
    bool mNeedsConversion = false;
    COMPARE_TYPE mCompareType;
};

extern template class NativeAccessors<Value_string, Value_Buffered<TextBuffer>>;

class Value_string_null : public policyNullable<Value_string> {
public:
    using policyNullable::policyNullable;

    I_Value_Ptr Clone(bool copyData) const override;
};

}  // namespace qmx
