#include "QMX/publ/Util_classes/Readers/json_parse.h"

#include <utf8proc.h>

#include <algorithm>
#include <new>
#include <optional>
#include <string_view>

namespace qmx {

constexpr std::array<uint8_t, 256> ctype = [] {
    using namespace std::string_view_literals;
    std::array<uint8_t, 256> table{};
    for (auto [characters, character_class] : {std::pair{"\t\n\v\f\r "sv, kJsonSpace},
                                               {"\0,:]}"sv, kJsonDelimiter},
                                               {"+-"sv, kJsonSign},
                                               {"0123456789"sv, kJsonDigit},
                                               {"ABCDEFabcdef"sv, kJsonHexLetter}})
        for (char c : characters) table[c] = character_class;
    return table;
}();

namespace {

constexpr size_t kMaxDepth = 32;

/// Past the point where the powers of ten have become infinity or zero.
constexpr unsigned kMaxExponent = 1000;

bool Is(char c, int classes) { return ctype[static_cast<uint8_t>(c)] & classes; }

bool EndsValue(char c) { return Is(c, kJsonSpace | kJsonDelimiter); }

char* SkipSpaces(char* at) {
    while (Is(*at, kJsonSpace)) ++at;
    return at;
}

/// The first quotation mark, backslash or terminator.
char* SkipPlainText(char* at) {
    while (*at != '"' && *at != '\\' && *at != '\0') ++at;
    return at;
}

double Power(double base, unsigned exponent) {
    double result = 1;
    for (; exponent != 0; exponent >>= 1, base *= base)
        if (exponent & 1) result *= base;
    return result;
}

/// The UTF-16 unit of the escape "\uXXXX" at `at`, if there is one.
std::optional<char32_t> EscapedUnit(char const* at) {
    if (at[0] != '\\' || at[1] != 'u') return std::nullopt;
    char32_t unit = 0;
    for (int i = 2; i < 6; ++i) {
        if (!Is(at[i], kJsonDigit | kJsonHexLetter)) return std::nullopt;
        unit = unit << 4 | (Is(at[i], kJsonDigit) ? at[i] - '0' : (at[i] | 0x20) - 'a' + 10);
    }
    return unit;
}

class Reader {
public:
    Reader(char* text, JsonAllocator& allocator) : mAt(text), mAllocator(allocator) {}

    char* Position() const { return mAt; }

    JsonParseStatus Read(JsonValue& document) {
        for (;;) {
            char* const start = mAt = SkipSpaces(mAt);
            JsonValue value;
            JsonParseStatus status;
            switch (*mAt) {
                case '[':
                case '{':
                    if (mDepth == kMaxDepth) return kJsonTooDeep;
                    mOpen[mDepth++] = {.tag = BracketKind(*mAt++), .first = nullptr, .last = nullptr, .key = nullptr};
                    mAfterValue = false;
                    continue;
                case ',':
                case ':':
                    if (!mAfterValue || (*mAt == ':') != (Innermost().key != nullptr)) return kJsonUnexpectedCharacter;
                    ++mAt;
                    mAfterValue = false;
                    continue;
                case ']':
                case '}': status = Close(value); break;
                case '"': status = ReadString(value); break;
                case 't': status = ReadWord("true", JsonValue(true), value); break;
                case 'f': status = ReadWord("false", JsonValue(false), value); break;
                case 'n': status = ReadWord("null", JsonValue(), value); break;
                case '\0': return kJsonUnexpectedEnd;
                default:
                    if (*mAt != '-' && !Is(*mAt, kJsonDigit)) return kJsonUnexpectedCharacter;
                    status = ReadNumber(value);
            }
            if (status != kJsonOk) return status;
            if (mDepth == 0) {
                document = value;
                return kJsonOk;
            }
            if (!Add(value)) {
                mAt = start;
                return kJsonKeyNotString;
            }
            mAfterValue = true;
        }
    }

private:
    struct Container {
        JsonTag tag;
        JsonNode* first;
        JsonNode* last;
        char const* key;  ///< The key that waits for its value.
    };

    static JsonTag BracketKind(char c) { return c == '[' || c == ']' ? JsonTag::kArray : JsonTag::kObject; }

    Container& Innermost() { return mOpen[mDepth - 1]; }

    JsonParseStatus Close(JsonValue& value) {
        if (mDepth == 0) return kJsonNothingOpen;
        if (Innermost().tag != BracketKind(*mAt)) return kJsonWrongBracket;
        value = JsonValue(Innermost().tag, Innermost().first);
        --mDepth;
        ++mAt;
        return kJsonOk;
    }

    /// False for a value that would have to be a key and is no string.
    bool Add(JsonValue value) {
        Container& container = Innermost();
        if (container.tag == JsonTag::kArray) {
            Link(container, JsonNode{value, nullptr});
        } else if (container.key) {
            Link(container, JsonMember{{value, nullptr}, container.key});
            container.key = nullptr;
        } else {
            if (value.tag() != JsonTag::kString) return false;
            container.key = value.text();
        }
        return true;
    }

    template <class Node>
    void Link(Container& container, Node const& node) {
        void* const memory = mAllocator.allocate(sizeof(Node), alignof(Node));
        if (!memory) throw std::bad_alloc();
        JsonNode*& tail = container.last ? container.last->next : container.first;
        container.last = tail = new (memory) Node(node);
    }

    JsonParseStatus ReadWord(std::string_view word, JsonValue meaning, JsonValue& value) {
        for (char c : word) {
            if (*mAt != c) return kJsonBadWord;
            ++mAt;
        }
        value = meaning;
        return EndsValue(*mAt) ? kJsonOk : kJsonBadWord;
    }

    JsonParseStatus ReadNumber(JsonValue& value) {
        bool const negative = *mAt == '-';
        if (negative) ++mAt;
        if (*mAt != '.' && !Is(*mAt, kJsonDigit)) return kJsonBadNumber;

        double number = 0;
        while (Is(*mAt, kJsonDigit)) number = number * 10 + (*mAt++ - '0');
        if (*mAt == '.') {
            ++mAt;
            for (double weight = 0.1; Is(*mAt, kJsonDigit); weight *= 0.1) number += (*mAt++ - '0') * weight;
        }
        if (*mAt == 'e' || *mAt == 'E') {
            ++mAt;
            double const scale = ReadExponent();
            // Zero times infinity would be a NaN.
            number = number == 0 || scale == 0 ? 0 : number * scale;
        }
        value = JsonValue(negative ? -number : number);
        return EndsValue(*mAt) ? kJsonOk : kJsonBadNumber;
    }

    /// Returns the factor that the exponent stands for.
    double ReadExponent() {
        double const base = *mAt == '-' ? 0.1 : 10;
        if (Is(*mAt, kJsonSign)) ++mAt;
        unsigned exponent = 0;
        while (Is(*mAt, kJsonDigit)) exponent = std::min(kMaxExponent, exponent * 10 + (*mAt++ - '0'));
        return Power(base, exponent);
    }

    JsonParseStatus ReadString(JsonValue& value) {
        char* const text = mAt + 1;
        char* out = mAt = SkipPlainText(text);
        while (*mAt == '\\') {
            if (!ReadEscape(out)) return kJsonBadString;
            char* const run = mAt;
            mAt = SkipPlainText(run);
            out = std::copy(run, mAt, out);
        }
        if (*mAt == '\0') return kJsonUnexpectedEnd;
        *out = '\0';
        ++mAt;
        value = JsonValue(JsonTag::kString, text);
        return EndsValue(*mAt) ? kJsonOk : kJsonBadString;
    }

    /// An escape is always longer than its decoded form, so `out` stays behind the reading position.
    bool ReadEscape(char*& out) {
        if (auto const code_point = ReadCodePoint()) {
            out += utf8proc_encode_char(static_cast<utf8proc_int32_t>(*code_point), reinterpret_cast<uint8_t*>(out));
            return true;
        }
        constexpr std::string_view letters = "\"\\/bfnrt";
        constexpr std::string_view meanings = "\"\\/\b\f\n\r\t";
        size_t const index = letters.find(*++mAt);
        if (index == letters.npos) return false;
        *out++ = meanings[index];
        ++mAt;
        return true;
    }

    /// One "\uXXXX" escape, or two that form a surrogate pair.
    std::optional<char32_t> ReadCodePoint() {
        constexpr size_t kEscapeLength = 6;
        auto const first = EscapedUnit(mAt);
        if (!first) return std::nullopt;
        mAt += kEscapeLength;
        auto const second = EscapedUnit(mAt);
        if ((*first & 0xFC00) != 0xD800 || !second || (*second & 0xFC00) != 0xDC00) return first;
        mAt += kEscapeLength;
        return 0x10000 + ((*first & 0x3FF) << 10 | (*second & 0x3FF));
    }

    char* mAt;
    JsonAllocator& mAllocator;
    std::array<Container, kMaxDepth> mOpen;
    size_t mDepth = 0;
    bool mAfterValue = false;
};

}  // namespace

int json_parse(char* text, char** end, JsonValue* value, JsonAllocator& allocator) {
    Reader reader(text, allocator);
    JsonParseStatus const status = reader.Read(*value);
    *end = reader.Position();
    return status;
}

}  // namespace qmx
