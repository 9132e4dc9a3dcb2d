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

bool is(char c, int classes) { return ctype[static_cast<uint8_t>(c)] & classes; }

bool ends_value(char c) { return is(c, kJsonSpace | kJsonDelimiter); }

char* skip_spaces(char* at) {
    while (is(*at, kJsonSpace)) ++at;
    return at;
}

/// The first quotation mark, backslash or terminator.
char* skip_plain_text(char* at) {
    while (*at != '"' && *at != '\\' && *at != '\0') ++at;
    return at;
}

double power(double base, unsigned exponent) {
    double result = 1;
    for (; exponent != 0; exponent >>= 1, base *= base)
        if (exponent & 1) result *= base;
    return result;
}

/// The UTF-16 unit of the escape "\uXXXX" at `at`, if there is one.
std::optional<char32_t> escaped_unit(char const* at) {
    if (at[0] != '\\' || at[1] != 'u') return std::nullopt;
    char32_t unit = 0;
    for (int i = 2; i < 6; ++i) {
        if (!is(at[i], kJsonDigit | kJsonHexLetter)) return std::nullopt;
        unit = unit << 4 | (is(at[i], kJsonDigit) ? at[i] - '0' : (at[i] | 0x20) - 'a' + 10);
    }
    return unit;
}

class Reader {
public:
    Reader(char* text, JsonAllocator& allocator) : mAt(text), mAllocator(allocator) {}

    char* position() const { return mAt; }

    JsonParseStatus read(JsonValue& document) {
        for (;;) {
            char* const start = mAt = skip_spaces(mAt);
            JsonValue value;
            JsonParseStatus status;
            switch (*mAt) {
                case '[':
                case '{':
                    if (mDepth == kMaxDepth) return kJsonTooDeep;
                    mOpen[mDepth++] = {.tag = bracket_kind(*mAt++), .first = nullptr, .last = nullptr, .key = nullptr};
                    mAfterValue = false;
                    continue;
                case ',':
                case ':':
                    if (!mAfterValue || (*mAt == ':') != (innermost().key != nullptr)) return kJsonUnexpectedCharacter;
                    ++mAt;
                    mAfterValue = false;
                    continue;
                case ']':
                case '}': status = close(value); break;
                case '"': status = read_string(value); break;
                case 't': status = read_word("true", JsonValue(true), value); break;
                case 'f': status = read_word("false", JsonValue(false), value); break;
                case 'n': status = read_word("null", JsonValue(), value); break;
                case '\0': return kJsonUnexpectedEnd;
                default:
                    if (*mAt != '-' && !is(*mAt, kJsonDigit)) return kJsonUnexpectedCharacter;
                    status = read_number(value);
            }
            if (status != kJsonOk) return status;
            if (mDepth == 0) {
                document = value;
                return kJsonOk;
            }
            if (!add(value)) {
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

    static JsonTag bracket_kind(char c) { return c == '[' || c == ']' ? JsonTag::kArray : JsonTag::kObject; }

    Container& innermost() { return mOpen[mDepth - 1]; }

    JsonParseStatus close(JsonValue& value) {
        if (mDepth == 0) return kJsonNothingOpen;
        if (innermost().tag != bracket_kind(*mAt)) return kJsonWrongBracket;
        value = JsonValue(innermost().tag, innermost().first);
        --mDepth;
        ++mAt;
        return kJsonOk;
    }

    /// False for a value that would have to be a key and is no string.
    bool add(JsonValue value) {
        Container& container = innermost();
        if (container.tag == JsonTag::kArray) {
            link(container, JsonNode{value, nullptr});
        } else if (container.key) {
            link(container, JsonMember{{value, nullptr}, container.key});
            container.key = nullptr;
        } else {
            if (value.tag() != JsonTag::kString) return false;
            container.key = value.text();
        }
        return true;
    }

    template <class Node>
    void link(Container& container, Node const& node) {
        void* const memory = mAllocator.allocate(sizeof(Node), alignof(Node));
        if (!memory) throw std::bad_alloc();
        JsonNode*& tail = container.last ? container.last->next : container.first;
        container.last = tail = new (memory) Node(node);
    }

    JsonParseStatus read_word(std::string_view word, JsonValue meaning, JsonValue& value) {
        for (char c : word) {
            if (*mAt != c) return kJsonBadWord;
            ++mAt;
        }
        value = meaning;
        return ends_value(*mAt) ? kJsonOk : kJsonBadWord;
    }

    JsonParseStatus read_number(JsonValue& value) {
        bool const negative = *mAt == '-';
        if (negative) ++mAt;
        if (*mAt != '.' && !is(*mAt, kJsonDigit)) return kJsonBadNumber;

        double number = 0;
        while (is(*mAt, kJsonDigit)) number = number * 10 + (*mAt++ - '0');
        if (*mAt == '.') {
            ++mAt;
            for (double weight = 0.1; is(*mAt, kJsonDigit); weight *= 0.1) number += (*mAt++ - '0') * weight;
        }
        if (*mAt == 'e' || *mAt == 'E') {
            ++mAt;
            double const scale = read_exponent();
            // Zero times infinity would be a NaN.
            number = number == 0 || scale == 0 ? 0 : number * scale;
        }
        value = JsonValue(negative ? -number : number);
        return ends_value(*mAt) ? kJsonOk : kJsonBadNumber;
    }

    /// Returns the factor that the exponent stands for.
    double read_exponent() {
        double const base = *mAt == '-' ? 0.1 : 10;
        if (is(*mAt, kJsonSign)) ++mAt;
        unsigned exponent = 0;
        while (is(*mAt, kJsonDigit)) exponent = std::min(kMaxExponent, exponent * 10 + (*mAt++ - '0'));
        return power(base, exponent);
    }

    JsonParseStatus read_string(JsonValue& value) {
        char* const text = mAt + 1;
        char* out = mAt = skip_plain_text(text);
        while (*mAt == '\\') {
            if (!read_escape(out)) return kJsonBadString;
            char* const run = mAt;
            mAt = skip_plain_text(run);
            out = std::copy(run, mAt, out);
        }
        if (*mAt == '\0') return kJsonUnexpectedEnd;
        *out = '\0';
        ++mAt;
        value = JsonValue(JsonTag::kString, text);
        return ends_value(*mAt) ? kJsonOk : kJsonBadString;
    }

    /// An escape is always longer than its decoded form, so `out` stays behind the reading position.
    bool read_escape(char*& out) {
        if (auto const code_point = read_code_point()) {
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
    std::optional<char32_t> read_code_point() {
        constexpr size_t kEscapeLength = 6;
        auto const first = escaped_unit(mAt);
        if (!first) return std::nullopt;
        mAt += kEscapeLength;
        auto const second = escaped_unit(mAt);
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
    JsonParseStatus const status = reader.read(*value);
    *end = reader.position();
    return status;
}

}  // namespace qmx
