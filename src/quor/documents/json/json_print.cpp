#include "quor/documents/json/json_print.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <map>
#include <string>

#include "quor/builtins/enums/JsonFormat.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/text/algorithm/number_text.h"
#include "quor/core/text/plain_string.h"
#include "quor/documents/json/json_escapes.h"
#include "quor/documents/json/json_storage.h"

namespace quor::internal {
namespace {

using key_order = bool (*)(String const& a, String const& b);

bool precedes_naturally(String const& a, String const& b) { return a.compareNatural(b) < 0; }
bool precedes_by_code_point(String const& a, String const& b) { return a < b; }

/// Through a tree, which unlike `std::sort` is safe where the natural order is not transitive.
value_pairs sorted_by_key(value_pairs const& members, key_order precedes) {
    std::multimap<String, Any, key_order> sorted(precedes);
    for (auto const& [key, value] : members) sorted.emplace(key.asOr<String>(), value);
    return {sorted.begin(), sorted.end()};
}

void append_escape(std::u16string& out, char16_t unit) {
    constexpr std::u16string_view kDigits = u"0123456789abcdef";
    if (std::optional<char> const letter = json_escape_letter(unit)) {
        out += {u'\\', static_cast<char16_t>(*letter)};
    } else {
        out += {u'\\', u'u', u'0', u'0', kDigits[unit / 16], kDigits[unit % 16]};
    }
}

/// Most strings need no escape, so the text is copied first and only what follows a special unit is written again.
void json_print_string(std::u16string& out, object_value_string const& text) {
    out += u'"';
    size_t const start = out.size();
    out.resize(start + text.u16_length());
    text.copy_u16(out.data() + start);

    auto const special = std::find_if(out.begin() + start, out.end(), needs_json_escape);
    std::u16string const rest(special, out.end());
    out.erase(special, out.end());
    for (char16_t const unit : rest) needs_json_escape(unit) ? append_escape(out, unit) : out.push_back(unit);
    out += u'"';
}

/// All digits, as JavaScript writes a number with decimals.
std::string decimal_text(double number) {
    auto const form = std::abs(number) < 1e-6 ? std::chars_format::scientific : std::chars_format::fixed;
    std::array<char, 32> buffer;
    std::string text(buffer.data(), std::to_chars(buffer.data(), buffer.data() + buffer.size(), number, form).ptr);
    if (size_t const exponent = text.find("e-0"); exponent != text.npos) text.erase(exponent + 2, 1);
    return text;
}

/// Writes UTF-16, so that every code unit of a string comes out as it is.
class json_printer {
public:
    json_printer(uint32_t options, size_t limit) noexcept : options_(options), limit_(limit) {}

    String text() const { return String::fromUtf16(out_); }

    void print_value(Any const& value) {
        switch (value.kind()) {
            case object_kind::boolean: return write(value.isTrue() ? "true" : "false");
            case object_kind::float_: return print_number(value.object<object_value_float>().value());
            case object_kind::string: return print_string(value.object<object_value_string>());
            case object_kind::instance: return print_instance(value);
            case object_kind::computed:
            case object_kind::weak_ref: return print_value(unwrap(value));
            default: return write("null");
        }
    }

private:
    void print_string(object_value_string const& text) { json_print_string(out_, *text.beginning(limit_)); }

    void print_number(double number) {
        if (!std::isfinite(number)) return write("null");
        bool const is_whole = number == std::trunc(number);
        std::string const digits = is_whole || !(options_ & kAllJsonDigits) ? float_text(number) : decimal_text(number);
        if (digits.starts_with('.')) write("0");
        write(digits);
    }

    void print_instance(Any const& instance) {
        if (is_error_result(instance)) throw_error(instance);
        if (is_instance_of(instance, builtin_class::String))
            return print_string(*plain_string(as_handle<String>(instance)));

        recursion_guard const guard(recursive_operation::rendering, instance.get());
        if (guard.refused()) throw error_recursion();
        if (JsonObject const object = JsonObject::cast(instance)) return print_object(object);
        if (JsonArray const array = JsonArray::cast(instance)) return print_array(array);
        JsonDocument const document = JsonDocument::cast(instance);
        print_value(document ? document.container() : JsonValue());
    }

    void print_array(JsonArray const& array) {
        print_enclosed(u'[', json_items(array, limit_), u']', [this](Any const& item) { print_value(item); });
    }

    void print_object(JsonObject const& object) {
        value_pairs members = json_members(object, limit_);
        if (has(JsonFormat::SORT_KEYS_NATURAL)) {
            members = sorted_by_key(members, precedes_naturally);
        } else if (has(JsonFormat::SORT_KEYS)) {
            members = sorted_by_key(members, precedes_by_code_point);
        }
        print_enclosed(u'{', members, u'}', [this](std::pair<Any, Any> const& member) {
            print_string(*plain_string(member.first.asOr<String>()));
            write(has(JsonFormat::COMPACT) ? ":" : ": ");
            print_value(member.second);
        });
    }

    template <class Elements, class Print>
    void print_enclosed(char16_t opening, Elements const& elements, char16_t closing, Print const& print) {
        out_ += opening;
        ++depth_;
        for (auto const& element : elements) {
            if (out_.size() >= limit_) return;
            if (&element != elements.data()) out_ += u',';
            start_line();
            print(element);
        }
        --depth_;
        if (!elements.empty()) start_line();
        out_ += closing;
    }

    void start_line() {
        if (!has(JsonFormat::COMPACT)) out_.append(1, u'\n').append(depth_, u'\t');
    }

    void write(std::string_view ascii) {
        for (char const character : ascii) out_ += static_cast<char16_t>(character);
    }

    bool has(JsonFormat::Value option) const noexcept { return options_ & option; }

    uint32_t const options_;
    size_t const limit_;
    size_t depth_ = 0;
    std::u16string out_;
};

}  // namespace

String json_print_value(Any const& value, uint32_t options, size_t limit) {
    json_printer printer(options, limit);
    printer.print_value(value);
    return printer.text();
}

}  // namespace quor::internal
