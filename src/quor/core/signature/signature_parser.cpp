#include <algorithm>
#include <charconv>
#include <optional>

#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/error/Error.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/signature/signature_text.h"
#include "quor/core/support/small_vector.h"
#include "quor/core/text/algorithm/characters.h"
#include "quor/core/text/algorithm/number_text.h"
#include "quor/core/type/kinds/TypeVariable.h"

namespace quor {

using namespace internal;

namespace {

using text_view = std::u16string_view;
constexpr size_t kNotFound = text_view::npos;

text_view trimmed_view(text_view text) noexcept {
    auto const [start, length] = internal::trimmed_stretch(text, internal::trim_ends::both);
    return text.substr(start, length);
}

String trimmed(text_view text) { return String(trimmed_view(text)); }

/// The first `wanted` outside quotes and angle brackets.
size_t find_nonquoted(text_view text, char16_t wanted) noexcept {
    bool quoted = false;
    int64_t depth = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == u'\'') quoted = !quoted;
        if (quoted) continue;
        depth += (text[i] == u'<') - (text[i] == u'>');
        if (text[i] == wanted && depth == 0) return i;
    }
    return kNotFound;
}

size_t find_closing_parenthesis(text_view text, size_t open) noexcept {
    bool quoted = false;
    int64_t depth = 0;
    for (size_t i = open; i < text.size(); ++i) {
        if (text[i] == u'\'') quoted = !quoted;
        if (quoted) continue;
        depth += (text[i] == u'(') - (text[i] == u')');
        if (depth == 0) return i;
    }
    return kNotFound;
}

small_vector<text_view, 4> split_parameters(text_view list) {
    small_vector<text_view, 4> pieces;
    if (trimmed_view(list).empty()) return pieces;
    for (size_t comma; (comma = find_nonquoted(list, u',')) != kNotFound; list.remove_prefix(comma + 1))
        pieces.push_back(trimmed_view(list.substr(0, comma)));
    pieces.push_back(trimmed_view(list));
    return pieces;
}

/// The decimal number with which the text begins; empty when there is none.
Any leading_number(std::string const& text) {
    bool const negative = text.starts_with('-');
    std::string_view const digits = std::string_view(text).substr(negative || text.starts_with('+'));
    if (digits.empty() || (digits.front() != '.' && (digits.front() < '0' || digits.front() > '9'))) return {};

    if (text.find('.') != std::string::npos) {
        auto const reading = read_float(text.substr(0, text.find_first_of("xX")).c_str());
        return reading ? Any(reading->value) : Any();
    }
    int64_t number = 0;
    if (std::from_chars(digits.data() - negative, digits.data() + digits.size(), number).ec == std::errc())
        return number;
    return negative ? INT64_MIN : INT64_MAX;
}

Any default_from_string(String const& text) {
    text_view const units = text.view();
    if (units.empty() || units == u"none") return {};
    if (units == u"true" || units == u"false") return units == u"true";
    if (units.size() >= 2 && units.front() == u'\'' && units.back() == u'\'')
        return String(units.substr(1, units.size() - 2)).replaced("''"_string, u'\'');
    Any const number = leading_number(text.toStdString());
    return number ? number : text;
}

/// Cuts the default, if the parameter has one, off its text.
std::optional<Any> take_default(text_view& parameter) {
    size_t const equals = find_nonquoted(parameter, u'=');
    if (equals == kNotFound) return std::nullopt;
    Any value = default_from_string(trimmed(parameter.substr(equals + 1)));
    parameter = parameter.substr(0, equals);
    return value;
}

/// Reading goes on after a fault, and the last one is reported.
class signature_parser {
public:
    signature_parser(text_view text, std::span<Type const> known_types)
        : known_types_(known_types), result_(known_types.empty() ? None::getType() : known_types.front()) {
        size_t const open = find_nonquoted(text, u'(');
        if (open == kNotFound) {
            read_parameters(text);
        } else if (size_t const close = find_closing_parenthesis(text, open); close == kNotFound) {
            error_ = "')' not found"_string;
        } else {
            read_parameters(text.substr(open + 1, close - open - 1));
            if (size_t const arrow = text.find(u"->", close); arrow != kNotFound)
                read_result_type(trimmed(text.substr(arrow + 2)));
        }
    }

    Option<String> const& error() const noexcept { return error_; }
    Signature signature() const { return Signature(result_, parameters_, defaults_); }

private:
    void read_parameters(text_view list) {
        size_t position = 0;
        for (text_view const piece : split_parameters(list)) {
            ++position;
            process_parameter(piece, position < known_types_.size() ? known_types_[position] : Any::getType());
        }
    }

    void read_result_type(String const& text) {
        if (text.isEmpty()) {
            error_ = "Expected type name"_string;
        } else if (Result<Type> const type = Type::parse(text); succeeded(type)) {
            result_ = type.unwrap();
        }
    }

    void process_parameter(text_view piece, Type const& known_type) {
        std::optional<Any> const given_default = take_default(piece);
        if (given_default) defaults_.push_back(*given_default);

        size_t const colon = find_nonquoted(piece, u':');
        bool const has_type = colon != kNotFound;
        String const marked_name = trimmed(piece.substr(0, colon));
        text_view name = marked_name.view();

        Result<Type> type = known_type;
        if (has_type) {
            type = Type::parse(trimmed(piece.substr(colon + 1)));
        } else if (name == u"self") {
            type = Type(TypeVariable("Self"_string));
        }

        bool const variadic = name.ends_with(u"...");
        bool const optional = has_type && name.ends_with(u'?');
        name.remove_suffix(variadic ? 3 : optional ? 1 : 0);

        bool const may_be_left_out = given_default || variadic || optional;
        if (in_tail_ && !may_be_left_out) {
            error_ = "Default argument is missing."_string;
            return;
        }
        in_tail_ = may_be_left_out;
        if (!succeeded(type)) return;
        parameters_.push_back(Parameter(String(name), variadic ? variadic_type(type.unwrap(), has_type) : type.unwrap())
                                  .setOptional(optional));
    }

    /// The native type of a variadic parameter is an `Ellipsis` already.
    static Type variadic_type(Type const& type, bool is_written) {
        if (!is_written && variadic_element_type(type)) return type;
        return Type(class_object(Ellipsis_Generic::getClass()).instantiate({type}).unwrap());
    }

    bool succeeded(Result<Type> const& type) {
        if (type.isError()) error_ = type.error().message();
        return !type.isError();
    }

    std::span<Type const> const known_types_;
    bool in_tail_ = false;
    std::vector<Any> defaults_;
    Option<String> error_;
    std::vector<Parameter> parameters_;
    Type result_;
};

}  // namespace

Result<Signature> internal::parse_signature_with_types(String const& text, std::span<Type const> known_types) noexcept {
    return catching([&]() -> Result<Signature> {
        String const plain = text.toString();
        signature_parser const parser(plain.view(), known_types);
        if (parser.error()) return Error("{}: {}"_string.arg(plain, parser.error()));
        return parser.signature();
    });
}

Result<Signature> Signature::fromString(String const& text) noexcept { return parse_signature_with_types(text, {}); }

int32_t internal::count_parameters_in_text(text_view text) {
    size_t const open = text.find(u'(');
    size_t const close = text.rfind(u')');
    if (open == kNotFound || close == kNotFound || close < open) return -1;
    return static_cast<int32_t>(
        std::min<size_t>(split_parameters(text.substr(open + 1, close - open - 1)).size(), INT32_MAX));
}

std::vector<Any> internal::defaults_in_text(String const& text) {
    std::vector<Any> defaults;
    if (text.viewUtf8().find('=') == std::string_view::npos) return defaults;

    text_view list = text.view();
    if (size_t const open = find_nonquoted(list, u'('); open != kNotFound)
        list = list.substr(open + 1, find_closing_parenthesis(list, open) - open - 1);
    for (text_view parameter : split_parameters(list))
        if (std::optional<Any> const value = take_default(parameter)) defaults.push_back(*value);
    return defaults;
}

}  // namespace quor
