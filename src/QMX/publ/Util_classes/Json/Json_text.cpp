#include <cJSON.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <limits>
#include <new>
#include <string_view>

#include "QMX/publ/Threads/GlobalLocks.h"
#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "QMX/publ/Util_classes/Json/Json.h"
#include "QMX/publ/Util_classes/Json/JsonSyntax.h"
#include "QMX/publ/Util_classes/Strings/NumberText.h"

// cJSON ends a text at its first zero and keeps a number as a double. So a zero stands in the tree as an overlong UTF-8
// form, which no other character has, and a number that a double might change keeps its text.

namespace qmx {
namespace {

constexpr std::string_view kZeroInTree = "\xC0\x80";
constexpr std::string_view kZeroInJson = "\\u0000";
constexpr std::string_view kUnicodeEscape = "\\u";

std::string ReplaceAll(std::string_view text, std::string_view sought, std::string_view substitute) {
    std::string result;
    for (std::size_t at; (at = text.find(sought)) != text.npos; text.remove_prefix(at + sought.size()))
        result.append(text, 0, at).append(substitute);
    return result += text;
}

/// Whether the document starts with the likes of `\users`, which cJSON takes for an escaped zero.
bool StartsWithFalseEscape(std::string_view json) {
    if (!json.starts_with(kUnicodeEscape)) return false;
    std::string_view const digits = json.substr(kUnicodeEscape.size(), 4);
    return digits.find('"') == digits.npos && digits.find_first_not_of("0123456789ABCDEFabcdef") != digits.npos;
}

/// The document with the tree's form for each escaped zero, and with an escaped backslash where no escape follows one.
std::string AdaptEscapes(std::string_view json) {
    std::string result;
    for (std::size_t at; (at = json.find('\\')) != json.npos;) {
        result += json.substr(0, at);
        json.remove_prefix(at);
        bool const isZero = json.starts_with(kZeroInJson);
        if (StartsWithFalseEscape(json)) result += '\\';
        result += isZero ? kZeroInTree : json.substr(0, 2);
        json.remove_prefix(std::min(json.size(), isZero ? kZeroInJson.size() : 2));
    }
    return result += json;
}

bool IsDigit(char character) { return character >= '0' && character <= '9'; }

/// Finds the numbers of a valid document, in the order in which they stand there.
class NumberTexts {
public:
    explicit NumberTexts(char const* json) : mNext(json) {}

    std::string_view Take() {
        while (*mNext != '-' && !IsDigit(*mNext))
            if (*mNext++ == '"') SkipString();
        std::string_view const number(mNext, std::strspn(mNext, "+-.0123456789Ee"));
        mNext += number.size();
        return number;
    }

private:
    /// Goes on after the closing quotation mark.
    void SkipString() {
        while (*mNext != '"') mNext += *mNext == '\\' ? 2 : 1;
        ++mNext;
    }

    char const* mNext;
};

/// Whether the number survives as a double that is printed with 15 digits.
bool FitsDouble(std::string_view number) {
    constexpr std::size_t kDigits = std::numeric_limits<double>::digits10;
    if (number.find('.') != number.npos) number = number.substr(0, number.find_last_not_of('0') + 1);
    return number.size() <= kDigits && number.find_first_of("eE") == number.npos;
}

void KeepText(cJSON& item, std::string_view text) {
    item.valuestring = static_cast<char*>(cJSON_malloc(text.size() + 1));
    if (!item.valuestring) throw std::bad_alloc();
    *std::ranges::copy(text, item.valuestring).out = 0;
    item.type = cJSON_Raw;
}

void KeepNumbers(cJSON* item, NumberTexts& texts) {
    for (; item; item = item->next) {
        if (cJSON_IsNumber(item)) {
            std::string_view const text = texts.Take();
            // cJSON also takes some that JSON does not allow, such as "01." and prints those in order.
            if (!FitsDouble(text) && IsOneJsonValue(String(text).view())) KeepText(*item, text);
        }
        KeepNumbers(item->child, texts);
    }
}

}  // namespace

Json::Tree Json::Parse(char const* text, char const** stop) {
    StPlainNumbers const numbers;
    errno = 0;  // The parser reports a lack of memory as an error in the text.
    Tree tree(cJSON_ParseWithOpts(text, stop, true));
    if (!tree && errno == ENOMEM) throw std::bad_alloc();
    return tree;
}

bool Json::IsDocument(char const* text) { return Parse(text, nullptr) != nullptr; }

Json::Json(char const* text) {
    std::string adapted;
    if (text && std::strstr(text, kUnicodeEscape.data())) text = (adapted = AdaptEscapes(text)).c_str();

    char const* stop = nullptr;
    mRoot = Parse(text, &stop);
    if (!mRoot && stop) mErrorText = ReplaceAll(stop, kZeroInTree, kZeroInJson);

    NumberTexts numbers(text);
    KeepNumbers(mRoot.get(), numbers);
}

String Json::PrintItem(cJSON const* item, bool indented, int maxChars) {
    if (!item) return {};
    StPlainNumbers const numbers;
    std::unique_ptr<char, void (*)(void*)> const printed(indented ? cJSON_Print(item) : cJSON_PrintUnformatted(item),
                                                         cJSON_free);
    if (!printed) throw std::bad_alloc();
    // The one control character that cJSON does not escape.
    std::string const text = ReplaceAll(ReplaceAll(printed.get(), "\x7F", "\\u007f"), kZeroInTree, kZeroInJson);
    return String(std::string_view(text).substr(0, maxChars < 0 ? text.npos : static_cast<std::size_t>(maxChars)));
}

String Json::TextOf(cJSON const& string) {
    std::string const text = ReplaceAll(string.valuestring, kZeroInTree, {"\0", 1});
    StEngineLock const lock;
    return String(text.data(), static_cast<int>(text.size()), GetConverter_UTF8());
}

std::string Json::NameOf(String const& key) {
    UStringView rest = key.view();
    std::string name;
    for (std::size_t zero; (zero = rest.find(UChar{0})) != rest.npos; rest.remove_prefix(zero + 1))
        name.append(String(rest.substr(0, zero)).getBufferA()).append(kZeroInTree);
    return name += String(rest).getBufferA();
}

bool Json::IsNumber(cJSON const* item) { return cJSON_IsNumber(item) || cJSON_IsRaw(item); }

}  // namespace qmx
