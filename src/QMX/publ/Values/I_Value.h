#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "QMX/publ/Base/smart_ptr.h"
#include "QMX/publ/Util_classes/Strings/String.h"
#include "QMX/publ/Values/ValueTypes.h"

namespace qmx {

class I_Value;
using I_Value_Ptr = smart_ptr<I_Value>;
using Const_I_Value_Ptr = smart_ptr<I_Value const>;

/// One datum of a database type, or NULL, offered in native, text, index-key and flat binary forms.
/// Every value also answers `I_Serializable`.
///
/// Binaries, variants, arrays and compounds have no native forms: the setters do nothing and the getters give 0. The
/// last three have no text form either, and a text that is put into a variant or an array destroys what it holds: use
/// `I_ValueVariant`, `I_ValueArray` and `I_ValueCompound`.
///
/// A class is nullable or not for its whole life. Operations that store a datum end the NULL state.
/// Comparisons give a negative, zero or positive result; NULL sorts first and equals NULL.
/// A value is not locked: only its reference count may be touched by several threads at once.
class I_Value : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_Value;

    /// A new value of the same class and remote flag: a copy, or else empty (NULL when nullable).
    virtual I_Value_Ptr Clone(bool copyData) const = 0;

    // Description

    /// The largest size of the datum in bytes; for text it includes the terminator.
    virtual unsigned int get_Allocated() const = 0;
    /// Resizes the storage. Fixed-size values ignore this and return false.
    virtual bool put_Allocated(unsigned int bytes) = 0;
    virtual unsigned int get_ByteLength() const = 0;
    /// Fixed-size values ignore this.
    virtual void put_ByteLength(unsigned int bytes) = 0;
    /// The bytes that `CopyToIndex` writes for the present datum.
    virtual unsigned int get_ByteLengthForIndex() const = 0;
    virtual VALUE_CATEGORY get_Category() const = 0;
    virtual bool get_IsNullable() const = 0;
    virtual bool get_IsNull() const = 0;
    /// True empties the datum, also in a class that is not nullable; false keeps it.
    virtual void put_IsNull(bool isNull) = 0;
    /// Whether the value belongs to the client side of a connection.
    virtual bool get_IsRemote() const = 0;
    virtual void put_IsRemote(bool isRemote) = 0;
    /// The length of the text form in characters.
    virtual unsigned int get_Length() const = 0;
    /// The largest possible length of the text form.
    virtual unsigned int get_MaxChars() const = 0;
    /// The bytes that the datum takes in a storage file.
    virtual unsigned int get_StorageSize() const = 0;
    /// A `VALUE_TYPE`, or an identifier that the host registered.
    virtual unsigned int get_Type() const = 0;
    /// The display name of the type.
    virtual String get_TypeString(char const* locale = nullptr) const = 0;
    virtual COMPARE_TYPE get_CompareType() const = 0;
    virtual void put_CompareType(COMPARE_TYPE compareType) = 0;

    // Storage

    /// The datum in machine byte order. Converters read and write through it.
    virtual char* begin() const = 0;
    virtual char* end() const = 0;

    /// Takes the source's datum, converted to this type, or its NULL state. Where there is no conversion, an array
    /// becomes NULL, and other values stay as they are.
    virtual void Assign(I_Value const& source) = 0;

    // Index keys and comparison

    /// Writes the index-key form and returns its size.
    virtual unsigned int CopyToIndex(void* key, bool swapBytes) const = 0;
    virtual void CopyFromIndex(void const* key, bool swapBytes) = 0;
    /// `other` must be of this value's type; `SmartCompare` compares values of different types.
    virtual int Compare(I_Value const& other, COMPARE_TYPE how = NatureCompare) const = 0;
    /// Compares `value`, not this value, with a key. `maxChars` limits text comparisons.
    virtual int CompareToIndexValue(I_Value const* value, void const* key, unsigned int maxChars,
                                    bool swapBytes) const = 0;
    virtual int CompareIndexValues(void const* key1, void const* key2, bool swapBytes) const = 0;
    /// Compares the datum with a stored one of the same type, whatever the NULL state.
    virtual int CompareOnlyValueTo(char const* data) const = 0;

    // Text forms

    /// At most `limit` characters of the text form; all of it when the limit is negative.
    virtual String get_String(int limit = -1) const = 0;
    /// Writes at most `maxChars` characters into a buffer that has room for those and a terminator, and returns the
    /// position after the last. Only that tells where the text ends: some types write no terminator. Without a buffer
    /// or a positive limit it writes nothing, and returns `buffer` or null.
    virtual char* get_String(char* buffer, int maxChars) const = 0;
    virtual UChar* get_String(UChar* buffer, int maxChars) const = 0;
    virtual void put_String(String const& text) = 0;
    /// Without `end` the text runs to its terminator.
    virtual void put_String(UChar const* begin, UChar const* end = nullptr) = 0;
    virtual void put_String(char const* begin, char const* end = nullptr) = 0;

    // Native forms

    virtual void put_Boolean(bool value) = 0;
    virtual bool get_Boolean() const = 0;
    virtual void put_Byte(unsigned char value) = 0;
    virtual unsigned char get_Byte() const = 0;
    virtual void put_Short(short value) = 0;
    virtual short get_Short() const = 0;
    virtual void put_UShort(unsigned short value) = 0;
    virtual unsigned short get_UShort() const = 0;
    virtual void put_Medium(int value) = 0;
    virtual int get_Medium() const = 0;
    virtual void put_Long(int value) = 0;
    virtual int get_Long() const = 0;
    virtual void put_ULong(unsigned int value) = 0;
    virtual unsigned int get_ULong() const = 0;
    virtual void put_LLong(long long value) = 0;
    virtual long long get_LLong() const = 0;
    virtual void put_ULLong(unsigned long long value) = 0;
    virtual unsigned long long get_ULLong() const = 0;
    virtual void put_Float(float value) = 0;
    virtual float get_Float() const = 0;
    virtual void put_Double(double value) = 0;
    virtual double get_Double() const = 0;

    // Byte order and the flat binary form

    /// Reverses the byte order of the datum.
    virtual void SwapBytes() = 0;
    /// Reverses the byte order of a datum-sized buffer.
    virtual void SwapBytes(void* data) const = 0;
    /// Copies a datum-sized buffer with its byte order reversed.
    virtual void SwapBytes(void const* source, void* target) = 0;
    /// The flat form is self-contained: the datum's bytes, after a 32-bit length when their number varies.
    virtual unsigned int get_BinaryRepresentationByteLength() const = 0;
    virtual void FromBinaryRepresentation(char const* data) = 0;
    virtual void ToBinaryRepresentation(char* data) const = 0;

    // Sequences

    /// Stores a first datum of the type (1 for numbers).
    virtual void Init() = 0;
    /// Advances to the next datum of the type.
    virtual void Increment() = 0;
};

}  // namespace qmx
