#include "quor/core/inspection/display.h"

#include "quor/builtins/protocols/I_HasName.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/bytes/object_value_byte_array.h"
#include "quor/core/class/conversion.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_hash_set.h"
#include "quor/core/container/object_value_sequence.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/object/object_value_enum_value.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/support/backtrace.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/text/plain_string.h"
#include "quor/core/text/string_builder.h"

namespace quor {
namespace {

using namespace internal;

String escaped(std::string_view bytes) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    std::string text;
    for (unsigned char const byte : bytes) {
        if (0x20 <= byte && byte < 0x80) {
            text += static_cast<char>(byte);
        } else {
            text += {'\\', 'x', kDigits[byte >> 4], kDigits[byte & 0xF]};
        }
    }
    return text;
}

String content_of(object_value_boxed_base& box) {
    if (auto const text = box.to_string()) return *text;
    if (auto const integer = box.to_int64()) return String::fromInteger(*integer);
    if (auto const number = box.to_double()) return String::fromFloat(*number);
    return String::fromInteger(reinterpret_cast<intptr_t>(box.to_pointer()), 16);
}

/// What follows the class name of an instance.
Option<String> description_of(Any const& instance, size_t limit) {
    object_value_class const& cls = instance.object<object_value_instance>().class_value();
    if (auto const print = cls.origin() ? cls.origin()->print_beginning() : nullptr)
        return catching([&]() -> Any { return print(instance, limit); }).asOr<String>();
    if (auto const* method = cls.find_method(Any::$__display__)) return method->callOn(instance).asOr<String>();
    if (I_HasName const named = I_HasName::cast(instance)) return named.name();
    if (Error const error = Error::cast(instance)) return error.message();
    if (auto const text = try_convert_to(instance, String::getClass())) return text->asOr<String>();
    return {};
}

class value_writer {
public:
    value_writer(string_builder& out, bool repr, size_t limit) noexcept : out_(out), repr_(repr), limit_(limit) {}

    void write(Any const& wrapped) {
        Any const value = unwrap(wrapped);
        switch (value.kind()) {
            case object_kind::none: return put("none");
            case object_kind::undefined: return put("undefined");
            case object_kind::boolean: return value.isTrue() ? put("true") : put("false");
            case object_kind::float_: return put(String::fromFloat(as_handle<Float>(value).value()));
            case object_kind::integer: return write_integer(value);
            case object_kind::string: return write_quoted("'", as_handle<String>(value));
            case object_kind::byte_array:
                return write_quoted("b'", escaped(value.object<object_value_byte_array>().bytes().substr(0, limit_)));
            case object_kind::class_: return write_class(value.object<object_value_class>());
            case object_kind::boxed: return write_box(value.object<object_value_boxed_base>());
            case object_kind::external: return;
            default: return write_nested(value);
        }
    }

private:
    template <class... Texts>
    void put(Texts const&... texts) {
        (out_.append(String(texts)), ...);
    }

    void write_integer(Any const& value) {
        if (auto const* enumerator = object_value_enum_value::of(value)) return put(enumerator->name());
        put(as_handle<Integer>(value).toString());
    }

    void write_quoted(char const* opening, String const& text) {
        String const beginning = as_string(plain_string(text)->beginning(limit_));
        repr_ ? put(opening, beginning, "'") : put(beginning);
    }

    void write_class(object_value_class const& cls) {
        put(cls.parameter_count() ? "<generic " : "<class ", cls.name(), ">");
    }

    void write_box(object_value_boxed_base& box) {
        put("<", cpp_demangle_name(box.raw_type_name()), " ", content_of(box), ">");
    }

    void write_nested(Any const& value) {
        recursion_guard const guard(recursive_operation::display, value.get());
        if (guard.refused()) return put("...");
        switch (value.kind()) {
            case object_kind::callable: return write_callable(value.object<object_value_callable>());
            case object_kind::instance: return write_instance(value);
            case object_kind::tuple:
                return write_items("(", object_value_sequence::of(value)->copy_and_load_items(limit_), ")");
            default: return write_collection(value);
        }
    }

    void write_callable(object_value_callable const& callable) {
        put("<function ", callable.name());
        try {
            put(callable.signature().toString());
        } catch (Error const&) {
            // A script has given it a signature that does not fit. The name alone must do.
        }
        put(">");
    }

    void write_instance(Any const& value) {
        put("<", class_of(value).name());
        if (Option<String> const description = description_of(value, limit_)) put(" ", description.unwrap());
        put(">");
    }

    void write_collection(Any const& value) {
        if (repr_) put("<", class_of(value).name(), " ");
        if (auto const* list = object_value_sequence::of(value)) {
            write_items("[", list->copy_and_load_items(limit_), "]");
        } else if (auto const* set = value.object_if<object_value_hash_set>()) {
            write_items("{", set->to_list(limit_), "}");
        } else {
            write_items("{", value.object<object_value_hash_map>().copy_and_load_pairs(limit_), "}");
        }
        if (repr_) put(">");
    }

    template <class Items>
    void write_items(char const* opening, Items const& items, char const* closing) {
        put(opening);
        for (auto const& item : items) {
            if (out_.length() >= limit_) return;
            if (&item != items.data()) put(",");
            write(item);
        }
        put(closing);
    }

    void write(std::pair<Any, Any> const& entry) {
        write(entry.first);
        put(":");
        write(entry.second);
    }

    string_builder& out_;
    bool const repr_;
    size_t const limit_;
};

void define_functions(module_builder& m) {
    m.function<&display>("display", "obj").doc("Returns description of an object.");
}

module_registration const registration("quor", define_functions);

}  // namespace

void internal::format_arg(string_builder& out, Any const& value, bool repr, size_t limit) {
    value_writer(out, repr, limit).write(value);
}

String internal::format_args(std::span<Any const> values) {
    string_builder out;
    for (Any const& value : values) format_arg(out, value, false);
    return out.build();
}

String display(Any const& value) {
    string_builder out;
    format_arg(out, value, true);
    return out.build();
}

}  // namespace quor
