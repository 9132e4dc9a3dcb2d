// The text of a Type, in both directions. They are close but not inverse: the reader knows no parentheses, no
// differences and no negative numbers.

#include <string_view>

#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/builtins/scalars/None.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/display.h"
#include "quor/core/module/lookup.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/text/string_builder.h"
#include "quor/core/type/kinds/TypeVariable.h"
#include "quor/core/type/kinds/Untyped.h"
#include "quor/core/type/part_naming.h"
#include "quor/core/type/type_part.h"

namespace quor {

using namespace internal;

namespace {

constexpr part_naming kPlainNames{.of_class = [](object_value_class const& cls) -> String { return cls.name(); },
                                  .of_type = [](Type const& type) { return type.name(); }};

String name_of_part(Any const& part, part_naming const& naming) {
    switch (kind_of_part(part)) {
        case part_kind::class_: return naming.of_class(part.object<object_value_class>());
        case part_kind::type: return naming.of_type(as_handle<Type>(part));
        case part_kind::value: return display(value_of_part(part));
        default: break;
    }
    I_HasName const named = I_HasName::cast(part);
    return named ? named.name() : String();
}

bool is_union_of_several(Any const& part) {
    Type const type = Type::cast(part);
    return type.isUnion() && type_parts_unsafe(type).size() > 1;
}

class type_parser {
public:
    explicit type_parser(std::u16string_view text) noexcept : text_(text) {}

    /// Reads up to a comma or a closing bracket. Within brackets, a word right after a part begins the next argument;
    /// elsewhere it is skipped.
    Type read_type() {
        recursion_guard const guard(recursive_operation::parsing);
        if (guard.refused()) throw error_recursion();

        std::vector<Any> parts{read_part()};
        for (token next = peek_token(); !next.empty() && next != u"," && !is_closer(next); next = peek_token()) {
            bool const is_difference = next == u"-";
            if (open_brackets_ > 0 && !is_delimiter(next.front()) && !is_difference) break;
            next_token();
            if (is_difference) read_name(next_token());  // "A - B" is read as A.
            if (next == u"|") parts.push_back(read_part());
            if (next == u"&") parts.back() = type_intersection_unsafe({parts.back(), read_part()});
            if (next == u"?") parts.push_back(None::getClass());
        }
        return type_union_of_unsafe(parts);
    }

private:
    using token = std::u16string_view;

    static bool is_closer(token word) noexcept { return word == u">" || word == u"]"; }
    static bool is_blank(char16_t unit) noexcept { return unit == u' ' || unit == u'\t'; }
    static bool is_delimiter(char16_t unit) noexcept { return token(u"&,<>?[]|").find(unit) != token::npos; }

    [[noreturn]] static void fail(String const& reason) { throw Error("[Type::__init__] {}"_string.arg(reason)); }

    /// 0.25 is written ".25".
    static bool is_number(token word) noexcept {
        if (word.front() == u'.') word.remove_prefix(1);
        return !word.empty() && u'0' <= word.front() && word.front() <= u'9';
    }

    /// Empty at the end of the text.
    token next_token() noexcept {
        while (position_ < text_.size() && is_blank(text_[position_])) ++position_;
        size_t const start = position_;
        if (position_ < text_.size() && is_delimiter(text_[position_])) return text_.substr(position_++, 1);

        for (bool quoted = false; position_ < text_.size(); ++position_) {
            char16_t const unit = text_[position_];
            if (unit == u'\'') quoted = !quoted;
            if (!quoted && (is_blank(unit) || is_delimiter(unit))) break;
        }
        return text_.substr(start, position_ - start);
    }

    token peek_token() const noexcept { return type_parser(*this).next_token(); }

    /// The next token of a list in brackets, which the text must not cut short.
    token peek_in_brackets() const {
        token const word = peek_token();
        if (word.empty()) fail("Unexpected end of string.");
        return word;
    }

    /// A class or a Type.
    Any read_part() {
        token const word = next_token();
        if (word.empty()) fail("Expected a class' name.");
        if (word == u"Any") return Any::getType();
        if (word == u"Untyped") return Untyped::getType();
        if (word == u"UNDEFINED") return Undefined::getClass();
        if (Any const value = literal_value(word)) return Type(TypeValue(value));
        if (word.front() == u'@') return Type(TypeVariable(String(word.substr(1))));
        if (word.front() == u'^') return read_boxed_class(word.substr(1));

        // The lookup takes a level of its own, and would pass its refusal off as a class not found.
        if (recursion_guard(recursive_operation::parsing).refused()) throw error_recursion();

        String const name(word);
        if (Option<Class_Generic> const cls = find_class(name)) return read_type_arguments(cls.unwrap());
        if (Option<Type> const type = find_type(name)) return type;
        fail("Unable to find a class: {}."_string.arg(name));
    }

    /// Empty for a word that is no literal.
    static Any literal_value(token word) {
        if (word == u"TRUE" || word == u"FALSE") return word == u"TRUE";
        if (is_number(word)) {
            if (word.find(u'.') != token::npos) return String(word).toFloat().unwrap();
            return String(word).toInteger().unwrap();
        }
        if (word.size() < 2 || word.front() != u'\'' || word.back() != u'\'') return {};
        return String(word.substr(1, word.size() - 2)).replaced("\\'"_string, u'\'');
    }

    /// The name that starts with this word, with what follows it in angle brackets.
    std::u16string read_name(token start) {
        std::u16string name(start);
        if (peek_token() == u"<") {
            int64_t depth = 0;
            do {
                token const word = peek_in_brackets();
                depth += (word == u"<") - (word == u">");
                name += next_token();
            } while (depth > 0);
        }
        return name;
    }

    Class_Generic read_boxed_class(token start) {
        Type const placeholder(get_placeholder_class(String(read_name(start)).toStdString()));
        return class_object(Boxed_Generic::getClass()).instantiate({placeholder}).unwrap();
    }

    Class_Generic read_type_arguments(Class_Generic const& cls) {
        if (class_object(cls).parameter_count() == 0 || (peek_token() != u"<" && peek_token() != u"[")) return cls;
        next_token();
        ++open_brackets_;

        type_vector arguments;
        for (token word = peek_in_brackets(); !is_closer(word); word = peek_in_brackets()) {
            if (word == u",") {
                next_token();
            } else {
                arguments.push_back(read_type());
            }
        }
        next_token();
        --open_brackets_;
        return class_object(cls).instantiate(std::move(arguments)).unwrap();
    }

    std::u16string_view text_;
    size_t position_ = 0;
    int open_brackets_ = 0;
};

}  // namespace

String internal::join_parts(Type const& type, part_naming const& naming) {
    String const separator = type.isIntersection() ? " & "_string : type.isDifference() ? " - "_string : " | "_string;
    string_builder text;
    bool is_first = true;
    for (Any const& part : type_parts_unsafe(type)) {
        if (!std::exchange(is_first, false)) text.append(separator);
        String const name = name_of_part(part, naming);
        if (name.isEmpty()) {
            text.append_literal(u"{function}");
        } else if (type.isIntersection() && is_union_of_several(part)) {
            text.append_literal(u"( ").append(name).append_literal(u" )");
        } else {
            text.append(name);
        }
    }
    return text.build();
}

String Type::name() const {
    if (Any stored = $_name.raw(*this); stored.is(object_kind::string)) return as_handle<String>(std::move(stored));

    recursion_guard const guard(recursive_operation::display, get(), &$_name);
    if (guard.refused()) return "..."_string;
    String const name = join_parts(*this, kPlainNames);

    // A name given meanwhile stays.
    if (auto const* instance = object_if<object_value_instance>();
        instance && $_name.index() < instance->slot_count()) {
        spin_guard const lock(instance->lock());
        if (Any& slot = instance->slots_unsafe()[$_name.index()]; !slot) slot = name;
    }
    return name;
}

Result<Type> Type::parse(String const& text) noexcept {
    return catching([&]() -> Result<Type> {
        try {
            String const plain = text.toString();
            return plain.view().empty() ? type_void() : type_parser(plain.view()).read_type();
        } catch (Error const& error) {
            return error;
        } catch (std::exception const&) {
            throw;
        } catch (...) {
            return Error("Unknown exception.");
        }
    });
}

}  // namespace quor
