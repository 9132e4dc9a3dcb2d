#include "hosts/engine/text/EngineString.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <cstdlib>
#include <forward_list>
#include <memory>
#include <mutex>

#include "QMX/publ/Base/Eternal.h"
#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Base/smart_ptr.h"
#include "QMX/publ/Util_classes/Strings/Escaping.h"
#include "QMX/publ/Util_classes/Strings/NumberText.h"
#include "QMX/publ/Util_classes/Strings/String.h"
#include "hosts/engine/text/Converters.h"
#include "hosts/engine/text/Unicode.h"

namespace kestrimor::engine {
namespace {

using namespace qmx::literals;
using qmx::I_Converter;
using qmx::I_String;

UStringView TextOf(I_String const& string) { return View(string.c_str(), string.length()); }

UStringView Prefix(UStringView text, unsigned max) { return max == 0 ? text : text.substr(0, max); }

int Position(std::size_t found) { return found == UStringView::npos ? -1 : static_cast<int>(found); }

std::size_t NotNegative(int number) { return static_cast<std::size_t>(std::max(number, 0)); }

/// `options` are those of `std::to_chars`.
template <class Number, class... Options>
UString NumberText(Number value, Options... options) {
    char text[400];  // Enough for every double in digits.
    return UString(text, std::to_chars(text, std::end(text), value, options...).ptr);
}

/// Has no exponent, as `parseLLong` reads none.
UString NumberText(double value) { return NumberText(value, std::chars_format::fixed); }

/// Where writing into a buffer ended: at `length`, or at the first zero when that is negative.
template <class Buffer>
std::size_t WrittenLength(Buffer const& buffer, int length) {
    return std::min(length < 0 ? buffer.find(typename Buffer::value_type{}) : NotNegative(length), buffer.size());
}

template <class Buffer>
auto* CopyForCaller(Buffer const& buffer) {
    auto copy = std::make_unique<typename Buffer::value_type[]>(buffer.size() + 1);
    buffer.copy(copy.get(), buffer.size());
    return copy.release();
}

UString JsonEscaped(UStringView text) {
    constexpr UStringView kSpecials = "\"\\\b\f\n\r\t"_u;
    constexpr UStringView kLetters = "\"\\bfnrt"_u;
    UString escaped;
    for (UChar const unit : text) {
        if (std::size_t const index = kSpecials.find(unit); index != UStringView::npos) {
            escaped.append({'\\', kLetters[index]});
        } else if (unit < ' ') {
            escaped.append(unit < 0x10 ? "\\u000"_u : "\\u00"_u).append(NumberText(unit, 16));
        } else {
            escaped += unit;
        }
    }
    return escaped;
}

class EngineString final : public I_String {
public:
    explicit EngineString(UString text) : mText(std::move(text)) { qmx::TextLength(mText.size()); }

    static I_String* Make(UString text) { return std::make_unique<EngineString>(std::move(text)).release(); }
    static I_String* Make(UStringView text) { return Make(UString(text)); }

    I_String* clone() const override { return Make(mText); }
    void assign(I_String const& other) override { Set(TextOf(other)); }
    void setTo(UChar const* text, int length) override { Set(View(text, length)); }
    void setTo(char const* text, int length) override { Set(Decode(View(text, length))); }

    int compare(I_String const& other) const override { return mText.compare(TextOf(other)); }
    int compare(UChar const* text, int length) const override { return mText.compare(View(text, length)); }
    int compare(char const* text, int length) const override { return mText.compare(Decode(View(text, length))); }

    int caseCompare(I_String const& other, unsigned max) const override { return CaseOrder(TextOf(other), max); }

    int caseCompare(UChar const* text, int length, unsigned max) const override {
        return CaseOrder(View(text, length), max);
    }

    int caseCompare(char const* text, int length, unsigned max) const override {
        return CaseOrder(Decode(View(text, length)), max);
    }

    bool startsWith(I_String const& prefix) const override { return mText.starts_with(TextOf(prefix)); }
    bool endsWith(I_String const& suffix) const override { return mText.ends_with(TextOf(suffix)); }

    int getCapacity() const override { return static_cast<int>(std::min<std::size_t>(mText.capacity(), INT_MAX)); }
    int length() const override { return static_cast<int>(mText.size()); }
    bool isEmpty() const override { return mText.empty(); }
    UChar const* c_str() const override { return mText.c_str(); }

    UChar* getBuffer(int size) override {
        Edit().resize(std::max(mText.size(), NotNegative(size)));
        return mText.data();
    }

    void releaseBuffer(int length) override { Edit().resize(WrittenLength(mText, length)); }

    UChar* getBufferOwnership() override {
        UChar* const buffer = CopyForCaller(mText);
        clear();
        return buffer;
    }

    char* getBufferA(int size) override {
        mWritableBytes = Encode(mText);
        mWritableBytes.resize(std::max(mWritableBytes.size(), NotNegative(size)));
        return mWritableBytes.data();
    }

    char const* getBufferA(char const* encoding) const override {
        I_Converter const& converter = SharedConverter(encoding);
        std::lock_guard const lock(mEncodedMutex);
        auto const known = std::ranges::find(mEncoded, &converter, &Encoded::converter);
        if (known != mEncoded.end()) return known->bytes.c_str();
        mEncoded.push_front({&converter, Encode(mText, converter)});
        return mEncoded.front().bytes.c_str();
    }

    void releaseBufferA(int length) override {
        std::string const bytes = std::exchange(mWritableBytes, {});
        Set(Decode({bytes.data(), WrittenLength(bytes, length)}));
    }

    char* getBufferOwnershipA() override {
        char* const buffer = CopyForCaller(Encode(mText));
        clear();
        return buffer;
    }

    void setInt(int value) override { Set(NumberText(value)); }
    void setUInt(unsigned value) override { Set(NumberText(value)); }
    void setLLong(long long value) override { Set(NumberText(value)); }
    void setULLong(unsigned long long value) override { Set(NumberText(value)); }
    void setIntAsHex(int value) override { setLLongAsHex(static_cast<unsigned>(value)); }

    void setLLongAsHex(long long value) override {
        Set(ToUpper(NumberText(static_cast<unsigned long long>(value), 16)));
    }

    void setDouble(double value) override { Set(NumberText(value)); }
    void addInt(int value) override { Append(NumberText(value)); }
    void addUInt(unsigned value) override { Append(NumberText(value)); }
    void addLLong(long long value) override { Append(NumberText(value)); }
    void addULLong(unsigned long long value) override { Append(NumberText(value)); }
    void addDouble(double value) override { Append(NumberText(value)); }

    int parseInt() const override { return qmx::va_atol(Encode(mText).c_str()); }
    unsigned parseUInt() const override { return qmx::va_atoul(Encode(mText).c_str()); }
    long long parseLLong() const override { return std::strtoll(Encode(mText).c_str(), nullptr, 10); }
    unsigned long long parseULLong() const override { return qmx::va_atoull(Encode(mText).c_str()); }
    double parseDouble() const override { return qmx::va_atof(Encode(mText).c_str()); }

    void append(I_String const& other) override { Append(TextOf(other)); }
    void append(UChar const* text, int length) override { Append(View(text, length)); }
    void append(UChar unit) override { Append({&unit, 1}); }

    void append(char const* text, int length) override { Append(Decode(View(text, length))); }

    I_String* mid(int start, int count) const override { return Make(mText.substr(Clamp(start), CountOrRest(count))); }
    I_String* left(int count) const override { return Make(mText.substr(0, Clamp(count))); }
    I_String* right(int count) const override { return Make(mText.substr(mText.size() - Clamp(count))); }

    void insert(int position, I_String const& other) override { replace(position, 0, other); }
    void clear() override { Edit().clear(); }
    void remove(int position, int count) override { Edit().erase(Clamp(position), CountOrRest(count)); }
    void truncate(int length) override { Edit().resize(Clamp(length)); }
    void toUpper() override { Set(ToUpper(mText)); }
    void toLower() override { Set(ToLower(mText)); }

    void replace(int position, int count, I_String const& other) override {
        UStringView const removed = UStringView(mText).substr(Clamp(position), CountOrRest(count));
        UStringView const added = TextOf(other);
        EditFor(mText.size() - removed.size() + added.size()).replace(Clamp(position), removed.size(), added);
    }

    void reverse() override {
        std::ranges::reverse(Edit());
        for (std::size_t i = 1; i < mText.size(); ++i) {
            if (IsLowSurrogate(mText[i - 1]) && IsHighSurrogate(mText[i])) {
                std::swap(mText[i - 1], mText[i]);
                ++i;
            }
        }
    }

    void trim() override {
        UStringView kept = mText;
        while (!kept.empty() && IsWhiteSpace(kept.front())) kept.remove_prefix(1);
        while (!kept.empty() && IsWhiteSpace(kept.back())) kept.remove_suffix(1);
        Set(UString(kept));
    }

    int find(UChar unit, int start) const override { return Position(mText.find(unit, NotNegative(start))); }
    int reverseFind(UChar unit) const override { return Position(mText.rfind(unit)); }
    int findOneOf(char const* set, int start) const override { return findOneOf(Decode(View(set)).c_str(), start); }
    int indexOf(I_String const& other) const override { return Position(mText.find(TextOf(other))); }

    int findOneOf(UChar const* set, int start) const override {
        return Position(mText.find_first_of(View(set), NotNegative(start)));
    }

    int find(UChar const* text, int start) const override {
        return Position(mText.find(View(text), NotNegative(start)));
    }

    UChar charAt(int position) const override { return Contains(position) ? mText[position] : 0; }

    void setCharAt(int position, UChar unit) override {
        if (Contains(position)) Edit()[position] = unit;
    }

    void setCharAt(int position, char character) override {
        setCharAt(position, UChar{static_cast<unsigned char>(character)});
    }

    void addXmlEncoding() override { Recode(qmx::AddXmlEncoding_); }
    void removeXmlEncoding() override { Recode(qmx::RemoveXmlEncoding_); }
    void addJsonEncoding() override { Set(JsonEscaped(mText)); }

    void escape(UChar special) override {
        UString escaped;
        for (UChar const unit : mText) {
            if (unit == special || unit == '\\') escaped += '\\';
            escaped += unit;
        }
        Set(std::move(escaped));
    }

    bool isSingleByte() const override {
        return std::ranges::all_of(mText, [](UChar unit) { return unit <= SCHAR_MAX; });
    }

private:
    struct Encoded {
        I_Converter const* converter;
        std::string bytes;
    };

    /// Every change goes through here, which ends the life of the 8-bit forms.
    UString& Edit() {
        mEncoded.clear();
        return mText;
    }

    /// `Edit` for a change that gives the text that many units.
    UString& EditFor(std::size_t length) {
        qmx::TextLength(length);
        return Edit();
    }

    void Set(UString text) { EditFor(text.size()) = std::move(text); }
    void Set(UStringView text) { EditFor(text.size()).assign(text); }
    void Append(UStringView text) { EditFor(mText.size() + text.size()).append(text); }

    void Recode(void (*coding)(UChar const*, UChar const*, qmx::String&)) {
        qmx::String coded;
        coding(mText.data(), mText.data() + mText.size(), coded);
        Edit() = coded.view();
    }

    int CaseOrder(UStringView other, unsigned max) const {
        return CompareIgnoringCase(Prefix(mText, max), Prefix(other, max));
    }

    bool Contains(int position) const { return position >= 0 && position < length(); }
    std::size_t Clamp(int position) const { return std::min(NotNegative(position), mText.size()); }
    static std::size_t CountOrRest(int count) { return count < 0 ? UString::npos : NotNegative(count); }

    UString mText;
    std::string mWritableBytes;

    // Filled by a const operation, hence the lock.
    mutable std::forward_list<Encoded> mEncoded;
    mutable std::mutex mEncodedMutex;
};

class Factory final : public qmx::Implements<qmx::I_StringFactory> {
public:
    I_String* CreateString(UChar const* text) override { return EngineString::Make(View(text)); }
    I_String* CreateString(UChar const* text, int length) override { return EngineString::Make(View(text, length)); }

    I_String* CreateString(UChar const* begin, UChar const* end) override {
        return CreateString(begin, begin && end ? qmx::TextLength(std::max(begin, end) - begin) : -1);
    }

    I_String* CreateString(char const* text, int length, char const* encoding, qmx::EStringImpType type) override {
        return CreateString(text, length, &SharedConverter(encoding), type);
    }

    I_String* CreateString(char const* text, int length, I_Converter* converter, qmx::EStringImpType) override {
        return EngineString::Make(Decode(View(text, length), converter ? *converter : SharedConverter()));
    }

    I_String* CreateString(int capacity, UChar unit, int count) override {
        UString text(NotNegative(count), unit);
        text.reserve(NotNegative(capacity));
        return EngineString::Make(std::move(text));
    }

    I_String* CreateString(int capacity, char character, int count) override {
        return CreateString(capacity, UChar{static_cast<unsigned char>(character)}, count);
    }
};

}  // namespace

qmx::I_StringFactory& StringFactory() {
    static qmx::Eternal<qmx::smart_ptr<Factory>> const factory(qmx::make_smart<Factory>());
    return **factory;
}

}  // namespace kestrimor::engine
