#include "quor/documents/json/json_parse.h"

#include <array>
#include <charconv>
#include <cstring>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "quor/core/text/algorithm/number_text.h"
#include "quor/core/text/encoding/utf.h"
#include "quor/core/text/object_value_string.h"
#include "quor/documents/json/json_escapes.h"
#include "quor/documents/json/json_storage.h"

namespace quor::internal {
namespace {

constexpr char kEndOfData[] = "Unexpected end of data.";
constexpr char kExpectedName[] = "Expected property name or '}'";
constexpr size_t kHexDigits = 4;

/// The bytes that pass a test, as a table.
class byte_set {
public:
    consteval explicit byte_set(bool (*test)(unsigned char)) {
        for (size_t byte = 0; byte < members_.size(); ++byte) members_[byte] = test(static_cast<unsigned char>(byte));
    }

    /// The first byte of the text that is not in the set, which never holds the terminator.
    char const* skip(char const* text) const noexcept {
        while (members_[static_cast<unsigned char>(*text)]) ++text;
        return text;
    }

private:
    std::array<bool, 256> members_{};
};

constexpr byte_set kBlanks([](unsigned char byte) { return byte == ' ' || (byte >= '\t' && byte <= '\r'); });

/// Those that stand for themselves inside a string.
constexpr byte_set kLiterals([](unsigned char byte) { return !needs_json_escape(byte); });
constexpr byte_set kAsciiLiterals([](unsigned char byte) { return byte < 0x80 && !needs_json_escape(byte); });

constexpr bool is_digit(char byte) noexcept { return byte >= '0' && byte <= '9'; }

struct hex_reading {
    char32_t unit = 0;
    size_t digits = 0;  ///< Fewer than `kHexDigits` in a faulty escape.
};

hex_reading read_hex_unit(char const* text) noexcept {
    uint32_t unit = 0;
    char const* const end = std::from_chars(text, text + strnlen(text, kHexDigits), unit, 16).ptr;
    return {unit, static_cast<size_t>(end - text)};
}

/// Lets the objects of one text share the Strings of keys that recur.
class key_cache {
public:
    /// `key` is not empty.
    Any const& get(std::string_view key) {
        // A few bytes tell most keys apart, and a collision only costs a String.
        size_t hash = key.size();
        for (char const byte : {key.front(), key[key.size() / 2], key.back()}) hash = 31 * hash + byte;
        Any& cached = keys_[hash % keys_.size()];
        if (!cached || cached.object<object_value_string>().u8() != key) cached = key;
        return cached;
    }

private:
    std::array<Any, 128> keys_;
};

/// One pass, without recursion. The values of all open containers lie on one stack, an object's as key, value, key...
class json_reader {
public:
    explicit json_reader(char const* text) noexcept : start_(text), position_(text) {}

    Result<JsonValue> read() {
        while (values_.empty() || !open_.empty())
            if (!read_token()) return Error(std::move(failure_));
        return as_handle<JsonValue>(std::move(values_.back()));
    }

private:
    enum class container : bool { array, object };

    struct open_container {
        container kind;
        size_t first_value;
    };

    // Each step returns false once it has set `failure_`.

    bool read_token() {
        position_ = kBlanks.skip(position_);
        switch (*position_++) {
            case '"': return read_string();
            case '[': return open(container::array);
            case '{': return open(container::object);
            case ']': return close(container::array);
            case '}': return close(container::object);
            case ',': return !has_pending_key() || fail_here("Expected property value");
            case ':': return has_pending_key() || fail_here(kExpectedName);
            default: --position_; return read_word();
        }
    }

    bool read_word() {
        char const byte = *position_;
        if (byte == '\0') return fail(kEndOfData);
        if (byte == '-' || is_digit(byte)) return read_number();
        if (skip("false")) return complete(false);
        if (skip("null")) return complete(Any());
        if (skip("true")) return complete(true);
        ++position_;
        return fail_here(kExpectedName);
    }

    bool read_number() {
        auto const number = read_float(position_);
        if (!number) return fail("Expected number");
        position_ = number->tail;
        return complete(number->value);
    }

    bool read_string() {
        std::string_view text = take_run(kAsciiLiterals);
        if (*position_ != '"' && !read_beyond_ascii(text)) return false;
        ++position_;

        if (!expects_key()) {
            values_.emplace_back(text);
            return true;
        }
        if (text.empty()) return fail_here("Expected non-empty key");
        values_.push_back(keys_.get(text));
        return true;
    }

    /// Goes on to the closing quote of a string that starts with `text`. Not inline, for the speed of ASCII strings.
    [[gnu::noinline]] bool read_beyond_ascii(std::string_view& text) {
        text = {text.data(), text.size() + take_run(kLiterals).size()};
        if (*position_ != '"') {
            decoded_ = text;
            if (!decode_rest()) return false;
            text = decoded_;
        }
        if (!validate_utf8(text)) text = decoded_ = mended_utf8(text);
        return true;
    }

    /// Appends to `decoded_` up to the closing quote.
    bool decode_rest() {
        while (*position_ == '\\') {
            ++position_;
            if (!decode_escape()) return false;
            decoded_ += take_run(kLiterals);
        }
        if (*position_ == '\0') return fail(kEndOfData);
        return *position_ == '"' || fail_here("Invalid string literal");
    }

    bool decode_escape() {
        if (skip("u")) return decode_unicode_escape();
        std::optional<char> const byte = json_unescaped(*position_);
        if (!byte) return fail_here("Bad escaped character");
        decoded_ += *byte;
        ++position_;
        return true;
    }

    bool decode_unicode_escape() {
        auto const [unit, digits] = read_hex_unit(position_);
        position_ += digits;
        if (digits < kHexDigits) return fail_here("Bad unicode escape");

        std::u16string units(1, static_cast<char16_t>(unit));
        if (is_high_surrogate(unit) && position_[0] == '\\' && position_[1] == 'u') {
            if (hex_reading const low = read_hex_unit(position_ + 2); is_low_surrogate(low.unit)) {
                units += static_cast<char16_t>(low.unit);
                position_ += 2 + low.digits;
            }
        }
        std::u16string const character = mended_utf16(unit_span<char16_t>(units));
        decoded_ += converted<char>(unit_span<char16_t>(character));
        return true;
    }

    bool open(container kind) {
        open_.push_back({kind, values_.size()});
        return true;
    }

    bool close(container kind) {
        if (!is_inside(kind) || has_pending_key()) return fail_here("Unexpected character");
        size_t const first = open_.back().first_value;
        std::span<Any> const values = std::span(values_).subspan(first);
        Any closed = kind == container::array ? Any(array_of(values)) : Any(object_of(values));
        values_.resize(first);
        open_.pop_back();
        return complete(std::move(closed));
    }

    bool complete(Any value) {
        if (expects_key()) return fail_here("Expected key");
        values_.push_back(std::move(value));
        return true;
    }

    static JsonArray array_of(std::span<Any> values) {
        value_vector items;
        items.reserve(values.size());
        for (Any& value : values) items.push_back(std::move(value));
        return new_json_array(std::move(items));
    }

    static JsonObject object_of(std::span<Any> values) {
        auto members = new_json_members(values.size() / 2);
        for (size_t key = 0; key < values.size(); key += 2)
            members->set_unsafe(std::move(values[key]), std::move(values[key + 1]));
        return new_json_object(std::move(members));
    }

    bool is_inside(container kind) const noexcept { return !open_.empty() && open_.back().kind == kind; }
    bool expects_key() const noexcept { return is_inside(container::object) && !has_pending_key(); }
    bool has_pending_key() const noexcept {
        return is_inside(container::object) && (values_.size() - open_.back().first_value) % 2 == 1;
    }

    bool skip(std::string_view word) noexcept {
        if (*position_ != word.front() || std::strncmp(position_, word.data(), word.size()) != 0) return false;
        position_ += word.size();
        return true;
    }

    std::string_view take_run(byte_set const& bytes) noexcept {
        char const* const end = bytes.skip(position_);
        return {std::exchange(position_, end), end};
    }

    bool fail(String message) {
        failure_ = std::move(message);
        return false;
    }
    bool fail_here(char const* message) { return fail("{} at {}"_string.arg(message, position_ - start_)); }

    char const* const start_;
    char const* position_;
    std::vector<open_container> open_;
    std::vector<Any> values_;
    std::string decoded_;
    key_cache keys_;
    String failure_;
};

}  // namespace

Result<JsonValue> json_parse(char const* text) { return json_reader(text).read(); }

}  // namespace quor::internal
