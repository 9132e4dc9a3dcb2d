#include "QMX/publ/Util_classes/Strings/String.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <stdexcept>

#include "QMX/publ/Base/Singleton.h"
#include "QMX/publ/Util_classes/Strings/MissingEngine.h"

namespace qmx {
namespace {

I_StringFactory& Factory() {
    if (!String::sFactory) ThrowMissingEngine();
    return *String::sFactory;
}

class EmptyString_Singleton : public Singleton<EmptyString_Singleton> {
public:
    String const text;
};

/// An engine may give any number as an order; cutting it to 16 bits could change its sign.
short ToShortOrder(int order) {
    using Limits = std::numeric_limits<short>;
    return static_cast<short>(std::clamp<int>(order, Limits::min(), Limits::max()));
}

}  // namespace

void ThrowMissingEngine() { throw std::logic_error("no engine has installed a string factory"); }

I_StringFactory* String::sFactory = nullptr;
UChar const* String::sEmptyPtr = ""_u;
char const* String::sEmptyPtrA = "";
unsigned String::sFactoryConsumersCount = 0;

String const& String::sEmpty() { return EmptyString_Singleton::Instance().text; }

void String::Cleanup() { EmptyString_Singleton::CleanUp(); }

String::String() : mText(Factory().CreateString(nullptr)) {}

String::String(UChar const* text, int length) : mText(Factory().CreateString(text, length)) {}

String::String(char16_t const* text, int length) : String(reinterpret_cast<UChar const*>(text), length) {}

String::String(UChar const* begin, UChar const* end) : mText(Factory().CreateString(begin, end)) {}

String::String(char const* text, int length, char const* encoding, EStringImpType type)
    : mText(Factory().CreateString(text, length, encoding, type)) {}

String::String(char const* text, int length, I_Converter* converter, EStringImpType type)
    : mText(Factory().CreateString(text, length, converter, type)) {}

String::String(int capacity, UChar unit, int count) : mText(Factory().CreateString(capacity, unit, count)) {}

String::String(int capacity, char character, int count) : mText(Factory().CreateString(capacity, character, count)) {}

String::~String() {
    // Without the factory, the code behind the object may have been unloaded.
    if (sFactory) std::default_delete<I_String>()(mText);
}

String& String::operator=(String&& other) noexcept {
    String taken(std::move(other));
    std::swap(mText, taken.mText);
    return *this;
}

String& String::setTo(String const& other) {
    if (this != &other) edit().assign(other.text());
    return *this;
}

I_String& String::edit() {
    if (!mText) mText = Factory().CreateString(nullptr);
    return *mText;
}

UChar const* String::end() const {
    UChar const* const first = begin();
    return first ? first + length() : nullptr;
}

int String::caseCompare(UChar const* other, int length, unsigned max) const {
    return text().caseCompare(other, length, max);
}

int String::caseCompare(char const* other, int length, unsigned max) const {
    return text().caseCompare(other, length, max);
}

String& String::setTo(UChar const* text, int length) {
    edit().setTo(text, length);
    return *this;
}

String& String::setTo(char const* text, int length) {
    edit().setTo(text, length);
    return *this;
}

String& String::clear() {
    edit().clear();
    return *this;
}

String& String::setInt(int value) {
    edit().setInt(value);
    return *this;
}

String& String::setUInt(unsigned value) {
    edit().setUInt(value);
    return *this;
}

String& String::setLLong(long long value) {
    edit().setLLong(value);
    return *this;
}

String& String::setULLong(unsigned long long value) {
    edit().setULLong(value);
    return *this;
}

String& String::setDouble(double value) {
    edit().setDouble(value);
    return *this;
}

String& String::setIntAsHex(int value) {
    edit().setIntAsHex(value);
    return *this;
}

String& String::setLLongAsHex(long long value) {
    edit().setLLongAsHex(value);
    return *this;
}

String& String::addInt(int value) {
    edit().addInt(value);
    return *this;
}

String& String::addUInt(unsigned value) {
    edit().addUInt(value);
    return *this;
}

String& String::addLLong(long long value) {
    edit().addLLong(value);
    return *this;
}

String& String::addULLong(unsigned long long value) {
    edit().addULLong(value);
    return *this;
}

String& String::addDouble(double value) {
    edit().addDouble(value);
    return *this;
}

String& String::append(String const& other) {
    edit().append(other.text());
    return *this;
}

String& String::append(UChar const* text, int length) {
    edit().append(text, length);
    return *this;
}

String& String::append(char const* text, int length) {
    edit().append(text, length);
    return *this;
}

String& String::operator+=(UChar unit) {
    edit().append(unit);
    return *this;
}

String& String::insert(int position, String const& other) {
    edit().insert(position, other.text());
    return *this;
}

String& String::remove(int position, int count) {
    edit().remove(position, count);
    return *this;
}

String& String::replace(int position, int count, String const& other) {
    edit().replace(position, count, other.text());
    return *this;
}

String& String::truncate(int length) {
    edit().truncate(length);
    return *this;
}

String& String::setCharAt(int position, UChar unit) {
    edit().setCharAt(position, unit);
    return *this;
}

String& String::setCharAt(int position, char character) {
    edit().setCharAt(position, character);
    return *this;
}

String& String::reverse() {
    edit().reverse();
    return *this;
}

String& String::trim() {
    edit().trim();
    return *this;
}

String& String::toUpper() {
    edit().toUpper();
    return *this;
}

String& String::toLower() {
    edit().toLower();
    return *this;
}

String& String::addXmlEncoding() {
    edit().addXmlEncoding();
    return *this;
}

String& String::removeXmlEncoding() {
    edit().removeXmlEncoding();
    return *this;
}

String& String::addJsonEncoding() {
    edit().addJsonEncoding();
    return *this;
}

String& String::escape(UChar unit) {
    edit().escape(unit);
    return *this;
}

short StringCompare(String const& a, String const& b, bool caseSensitive) {
    return ToShortOrder(caseSensitive ? a.compare(b) : a.caseCompare(b));
}

short StringCompare(String const& a, UChar const* b, int length, bool caseSensitive) {
    return ToShortOrder(caseSensitive ? a.compare(b, length) : a.caseCompare(b, length));
}

}  // namespace qmx
