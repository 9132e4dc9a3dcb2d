#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "QMX/publ/Base/UChar.h"

namespace qmx {

class I_Converter;

/// Asks the engine for a kind of string implementation; it means nothing to the foundation.
enum EStringImpType : int { kStringImpDefault = 0 };

/// The engine's UTF-16 string, behind every `String`.
///
/// Lengths and positions are in code units and positions count from 0. A length of -1 means "up to
/// the terminating zero"; a search gives -1 when it finds nothing. 8-bit text is in the engine's
/// default encoding unless one is named. Every `I_String*` result is a new object that the caller owns.
class I_String {
public:
    virtual ~I_String() = default;

    virtual I_String* clone() const = 0;
    virtual void assign(I_String const& other) = 0;
    virtual void setTo(UChar const* text, int length) = 0;
    virtual void setTo(char const* text, int length) = 0;

    /// Below 0, 0 or above 0.
    virtual int compare(I_String const& other) const = 0;
    virtual int compare(UChar const* text, int length) const = 0;
    virtual int compare(char const* text, int length) const = 0;
    /// Ignores case and looks at no more than `max` units; 0 means no limit.
    virtual int caseCompare(I_String const& other, unsigned max) const = 0;
    virtual int caseCompare(UChar const* text, int length, unsigned max) const = 0;
    virtual int caseCompare(char const* text, int length, unsigned max) const = 0;
    virtual bool startsWith(I_String const& prefix) const = 0;
    virtual bool endsWith(I_String const& suffix) const = 0;

    virtual int getCapacity() const = 0;
    virtual int length() const = 0;
    virtual bool isEmpty() const = 0;

    /// The text, writable, with room for at least `size` units, until `releaseBuffer`.
    virtual UChar* getBuffer(int size) = 0;
    /// The zero-terminated text; null when the string has no buffer.
    virtual UChar const* c_str() const = 0;
    virtual void releaseBuffer(int length) = 0;
    /// Hands the text over to the caller, who frees it with `delete[]`, and leaves the string empty.
    virtual UChar* getBufferOwnership() = 0;

    /// An 8-bit buffer of at least `size` bytes, which `releaseBufferA` makes the text.
    virtual char* getBufferA(int size) = 0;
    /// The text in an encoding (null: the default one). Valid until the string's next change.
    virtual char const* getBufferA(char const* encoding) const = 0;
    virtual void releaseBufferA(int length) = 0;
    virtual char* getBufferOwnershipA() = 0;

    virtual void setInt(int value) = 0;
    virtual void setUInt(unsigned value) = 0;
    virtual void setLLong(long long value) = 0;
    virtual void setULLong(unsigned long long value) = 0;
    virtual void setIntAsHex(int value) = 0;
    virtual void setLLongAsHex(long long value) = 0;
    virtual void setDouble(double value) = 0;
    virtual void addInt(int value) = 0;
    virtual void addUInt(unsigned value) = 0;
    virtual void addLLong(long long value) = 0;
    virtual void addULLong(unsigned long long value) = 0;
    virtual void addDouble(double value) = 0;

    /// The number that the text starts with, or 0.
    virtual int parseInt() const = 0;
    virtual unsigned parseUInt() const = 0;
    virtual long long parseLLong() const = 0;
    virtual unsigned long long parseULLong() const = 0;
    virtual double parseDouble() const = 0;

    virtual void append(I_String const& other) = 0;
    virtual void append(UChar const* text, int length) = 0;
    virtual void append(char const* text, int length) = 0;
    virtual void append(UChar unit) = 0;

    /// A negative `count` takes the rest.
    virtual I_String* mid(int start, int count) const = 0;
    virtual I_String* left(int count) const = 0;
    virtual I_String* right(int count) const = 0;

    virtual void insert(int position, I_String const& other) = 0;
    virtual void clear() = 0;
    virtual void remove(int position, int count) = 0;
    virtual void reverse() = 0;
    virtual void truncate(int length) = 0;
    /// Removes white space at both ends.
    virtual void trim() = 0;
    virtual void replace(int position, int count, I_String const& other) = 0;
    virtual void toUpper() = 0;
    virtual void toLower() = 0;

    virtual int find(UChar unit, int start) const = 0;
    virtual int reverseFind(UChar unit) const = 0;
    virtual int findOneOf(UChar const* set, int start) const = 0;
    virtual int findOneOf(char const* set, int start) const = 0;
    virtual int find(UChar const* text, int start) const = 0;
    virtual int indexOf(I_String const& other) const = 0;

    virtual UChar charAt(int position) const = 0;
    virtual void setCharAt(int position, UChar unit) = 0;
    virtual void setCharAt(int position, char character) = 0;

    virtual void addXmlEncoding() = 0;
    virtual void removeXmlEncoding() = 0;
    /// Escapes the text for use between the quotes of a JSON string.
    virtual void addJsonEncoding() = 0;
    /// Puts a backslash before every `unit` and every backslash.
    virtual void escape(UChar unit) = 0;

    /// Whether the text in the default encoding has one byte for each unit.
    virtual bool isSingleByte() const = 0;
};

/// Makes the engine's strings. The caller owns every result; a null text gives an empty string.
class I_StringFactory : public I_Unknown {
public:
    virtual I_String* CreateString(UChar const* text) = 0;
    virtual I_String* CreateString(UChar const* begin, UChar const* end) = 0;
    virtual I_String* CreateString(UChar const* text, int length) = 0;
    virtual I_String* CreateString(char const* text, int length, char const* encoding, EStringImpType type) = 0;
    virtual I_String* CreateString(char const* text, int length, I_Converter* converter, EStringImpType type) = 0;

    /// `count` times the character, with room for `capacity` units.
    virtual I_String* CreateString(int capacity, UChar unit, int count) = 0;
    virtual I_String* CreateString(int capacity, char character, int count) = 0;
};

}  // namespace qmx
