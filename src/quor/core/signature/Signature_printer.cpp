#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/inspection/qualname.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/text/string_builder.h"
#include "quor/languages/I_Language.h"

namespace quor {

using namespace internal;

namespace {

using Format = Signature::Format;

String quoted_if_short(String const& text) {
    constexpr size_t kMaxLength = 12;
    if (text.view().size() > kMaxLength) return "{string}";
    return "'{}'"_string.arg(text.replaced(u'\'', "''"_string));
}

String default_to_string(Any const& wrapped) {
    switch (Any const value = unwrap(wrapped); value.kind()) {
            // clang-format off
        case object_kind::boolean:    return value.isTrue() ? "true" : "false";
        case object_kind::float_:     return String::fromFloat(as_handle<Float>(value).value());
        case object_kind::integer:    return as_handle<Integer>(value).toString();
        case object_kind::string:     return quoted_if_short(as_handle<String>(value));
        case object_kind::instance:   return string_builder(u'{', value.object<object_value_instance>().class_value().name(), u'}').build();
        case object_kind::byte_array: return "{bytea}";
        case object_kind::callable:   return "{function}";
        case object_kind::class_:     return "{class}";
        case object_kind::hash_map:   return "{hash-map}";
        case object_kind::hash_set:   return "{hash-set}";
        case object_kind::list:       return "{list}";
        case object_kind::tuple:      return "{tuple}";
        case object_kind::boxed:      return "{boxed}";
        case object_kind::none:       return "none";
        case object_kind::undefined:  return "undefined";
        case object_kind::computed:
        case object_kind::external:
        case object_kind::weak_ref:   break;
            // clang-format on
    }
    return {};
}

class signature_printer {
public:
    signature_printer(uint32_t format, Option<I_Language> const& language) : format_(format), language_(language) {}

    String print(Signature const& signature) {
        std::vector<Parameter> const parameters = signature.parameter_vector();
        std::vector<Any> const defaults = has(Format::WITH_DEFAULTS) ? signature.default_vector() : std::vector<Any>();
        bool const braces = !has(Format::REMOVE_BRACES);

        if (braces) text_.append(parameters.empty() ? u"(" : u"( ");
        for (size_t i = 0; i < parameters.size(); ++i) {
            if (i > 0) text_.append_literal(u", ");
            write_parameter(parameters[i], i == 0);
            if (Any const* value = default_for(i, parameters.size(), defaults))
                text_.append_literal(u" = ").append(default_text(*value));
        }
        if (braces) text_.append(parameters.empty() ? u")" : u" )");

        Type const result = signature.resultType();
        if (!has(Format::REMOVE_RESULT_TYPE) && (has(Format::WITH_NONE_RESULT_TYPE) || result != None::getType()))
            text_.append_literal(u" -> ").append(type_text(result));
        return text_.build();
    }

private:
    bool has(Format::Value flag) const noexcept { return format_ & flag; }

    void write_parameter(Parameter const& parameter, bool is_first) {
        Type const type = parameter.type();
        if (String const name = parameter.name(); !name.isEmpty()) {
            text_.append(name).append(parameter.isEllipsis() ? u"..." : parameter.isOptional() ? u"?" : u"");
            if (is_first && has(Format::REMOVE_SELF_TYPE) && name == "self" && type.toClass()) return;
            text_.append_literal(u": ");
        }
        text_.append(type_text(variadic_element_type(type).unwrapOr(type)));
    }

    String type_text(Type const& type) const {
        if (language_) return language_.unwrap().nativeTypeName(type);
        if (has(Format::QUALNAMES)) return qualname(type);
        return type.name();
    }

    String default_text(Any const& value) const {
        String const code = language_ ? language_.unwrap().toCode(value).unwrapOr() : String();
        return code.isEmpty() ? default_to_string(value) : code;
    }

    uint32_t const format_;
    Option<I_Language> const language_;
    string_builder text_;
};

}  // namespace

String Signature::toString(uint32_t format, Option<I_Language> const& language) const {
    return signature_printer(format, language).print(*this);
}

}  // namespace quor
