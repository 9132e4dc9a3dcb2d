#pragma once

#include <compare>
#include <string_view>
#include <utility>

#include "QMX/publ/Base/UChar.h"
#include "QMX/publ/Util_classes/Strings/I_String.h"
#include "QMX/publ/Util_classes/Strings/TextLength.h"

namespace qmx {

class I_IStream;
class I_OStream;

/// The foundation's text: a handle that owns one of the engine's UTF-16 strings.
///
/// Each operation forwards to `I_String`, which gives the contracts. A handle without an object
/// (one that was moved from) is an empty string. No `String` can be made before the engine has set
/// `sFactory` (the constructors throw `std::logic_error`), so none may live at namespace scope.
class String {
public:
    /// Set by the engine. Once it is null again, handles forget their objects instead of destroying them.
    static I_StringFactory* sFactory;

    /// For the engine's own bookkeeping; the foundation does not use these three.
    static UChar const* sEmptyPtr;
    static char const* sEmptyPtrA;
    static unsigned sFactoryConsumersCount;

    /// The shared empty string.
    static String const& sEmpty();
    /// Destroys the shared empty string; the engine calls this before it removes its factory.
    static void Cleanup();

    String();
    String(String const& other) : mText(other.text().clone()) {}
    String(String&& other) noexcept : mText(std::exchange(other.mText, nullptr)) {}
    /// Takes the object over.
    explicit String(I_String* text) noexcept : mText(text) {}

    String(UChar const* text, int length = -1);
    String(char16_t const* text, int length = -1);
    String(UChar const* begin, UChar const* end);
    explicit String(UStringView text) : String(text.data(), text.data() + text.size()) {}

    String(char const* text, int length = -1, char const* encoding = nullptr, EStringImpType type = kStringImpDefault);
    String(char const* text, int length, I_Converter* converter, EStringImpType type = kStringImpDefault);
    explicit String(std::string_view text) : String(text.data(), TextLength(text.size())) {}

    /// `count` times the character, with room for `capacity` units.
    String(int capacity, UChar unit, int count);
    String(int capacity, char character, int count);

    ~String();

    // Setting.
    String& operator=(String const& other) { return setTo(other); }
    String& operator=(String&& other) noexcept;
    String& operator=(UChar const* text) { return setTo(text); }
    String& operator=(char const* text) { return setTo(text); }
    String& setTo(String const& other);
    String& setTo(UChar const* text, int length = -1);
    String& setTo(char const* text, int length = -1);
    String& clear();
    String& remove() { return clear(); }

    // Comparing.
    int compare(String const& other) const { return text().compare(other.text()); }
    int compare(UChar const* other, int length = -1) const { return text().compare(other, length); }
    int compare(char const* other, int length = -1) const { return text().compare(other, length); }
    int caseCompare(String const& other, unsigned max = 0) const { return text().caseCompare(other.text(), max); }
    int caseCompare(UChar const* other, int length = -1, unsigned max = 0) const;
    int caseCompare(char const* other, int length = -1, unsigned max = 0) const;
    bool startsWith(String const& prefix) const { return text().startsWith(prefix.text()); }
    bool endsWith(String const& suffix) const { return text().endsWith(suffix.text()); }

    bool operator==(String const& other) const { return compare(other) == 0; }
    bool operator==(UChar const* other) const { return compare(other) == 0; }
    bool operator==(char const* other) const { return compare(other) == 0; }
    std::strong_ordering operator<=>(String const& other) const { return compare(other) <=> 0; }

    // Size and buffers.
    int length() const { return text().length(); }
    int getCapacity() const { return text().getCapacity(); }
    bool isEmpty() const { return !mText || mText->isEmpty(); }
    bool isSingleByte() const { return text().isSingleByte(); }

    UChar const* c_str() const { return text().c_str(); }
    UChar const* begin() const { return c_str(); }
    UChar const* end() const;
    UStringView view() const { return {begin(), end()}; }

    UChar const* getBuffer() const { return c_str(); }
    UChar* getBuffer(int size) { return edit().getBuffer(size); }
    void releaseBuffer(int length = -1) { edit().releaseBuffer(length); }
    [[nodiscard]] UChar* getBufferOwnership() { return edit().getBufferOwnership(); }

    char const* getBufferA(char const* encoding = nullptr) const { return text().getBufferA(encoding); }
    char* getBufferA(int size) { return edit().getBufferA(size); }
    void releaseBufferA(int length = -1) { edit().releaseBufferA(length); }
    [[nodiscard]] char* getBufferOwnershipA() { return edit().getBufferOwnershipA(); }

    // Numbers.
    String& setInt(int value);
    String& setUInt(unsigned value);
    String& setLLong(long long value);
    String& setULLong(unsigned long long value);
    String& setDouble(double value);
    String& setIntAsHex(int value);
    String& setLLongAsHex(long long value);
    String& addInt(int value);
    String& addUInt(unsigned value);
    String& addLLong(long long value);
    String& addULLong(unsigned long long value);
    String& addDouble(double value);
    int parseInt() const { return text().parseInt(); }
    unsigned parseUInt() const { return text().parseUInt(); }
    long long parseLLong() const { return text().parseLLong(); }
    unsigned long long parseULLong() const { return text().parseULLong(); }
    double parseDouble() const { return text().parseDouble(); }

    // Appending.
    String& append(String const& other);
    String& append(UChar const* text, int length = -1);
    String& append(char const* text, int length = -1);
    String& operator+=(String const& other) { return append(other); }
    String& operator+=(UChar const* text) { return append(text); }
    String& operator+=(char const* text) { return append(text); }
    String& operator+=(UChar unit);
    String& operator<<(String const& other) { return append(other); }

    // Pieces.
    [[nodiscard]] String mid(int start, int count = -1) const { return String(text().mid(start, count)); }
    [[nodiscard]] String left(int count) const { return String(text().left(count)); }
    [[nodiscard]] String right(int count) const { return String(text().right(count)); }
    UChar charAt(int position) const { return text().charAt(position); }
    UChar operator[](int position) const { return charAt(position); }

    // Editing in place.
    String& insert(int position, String const& other);
    String& remove(int position, int count);
    String& replace(int position, int count, String const& other);
    String& reverse();
    String& truncate(int length);
    String& trim();
    String& toUpper();
    String& toLower();
    String& setCharAt(int position, UChar unit);
    String& setCharAt(int position, char character);
    String& addXmlEncoding();
    String& removeXmlEncoding();
    String& addJsonEncoding();
    String& escape(UChar unit);

    // Searching.
    int find(UChar unit, int start = 0) const { return text().find(unit, start); }
    int find(UChar const* other, int start = 0) const { return text().find(other, start); }
    int reverseFind(UChar unit) const { return text().reverseFind(unit); }
    int findOneOf(UChar const* set, int start = 0) const { return text().findOneOf(set, start); }
    int findOneOf(char const* set, int start = 0) const { return text().findOneOf(set, start); }
    int indexOf(String const& other) const { return text().indexOf(other.text()); }

private:
    I_String const& text() const { return mText ? *mText : *sEmpty().mText; }
    /// The object, made first if the handle has none.
    I_String& edit();

    I_String* mText;
};

/// The order of two texts, with or without regard to case.
short StringCompare(String const& a, String const& b, bool caseSensitive);
short StringCompare(String const& a, UChar const* b, int length, bool caseSensitive);

/// A string in a binary stream: its 32-bit length and, unless it is empty, whether it is single-byte,
/// and then its bytes or its UTF-16 units. From a stream that ends early, reading gives what was there.
I_OStream& operator<<(I_OStream& stream, String const& text);
I_IStream& operator>>(I_IStream& stream, String& text);

}  // namespace qmx
