#include "quor/builtins/protocols/I_HasCode.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/container/object_value_hash_set.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/inspection/display.h"
#include "quor/core/inspection/qualname.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/support/backtrace.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/type_part.h"
#include "quor/languages/CppLanguage.h"
#include "quor/languages/bridge/native_names.h"
#include "quor/languages/bridge/source_writer.h"

namespace quor {

using namespace internal;

namespace {

constexpr char const* kEndless = "/*...*/";

String native_type_name(Type const& type);

String native_type_part_name(Any const& part) {
    if (kind_of_part(part) == part_kind::type) return native_type_name(as_handle<Type>(part));
    auto const* cls = part.object_if<object_value_class>();
    if (!cls) return "/*function*/"_string;
    if (!cls->generic_class() || cls->type_arguments().empty()) return cls->name();
    return "{}<{}>"_string.arg(cls->generic_class()->name(),
                               joined_names(cls->type_arguments(), ", ", native_type_name));
}

String native_type_name(Type const& type) {
    recursion_guard const guard(recursive_operation::reflection);
    if (guard.refused()) return kEndless;

    value_vector const parts = type_parts_unsafe(type);
    if (parts.empty()) return "Any"_string;
    if (parts.size() == 1) return native_type_part_name(parts[0]);
    if (parts.size() == 2 && !type.isIntersection())
        for (size_t const i : {0, 1})
            if (is_class_of<None>(parts[i])) return "Option<{}>"_string.arg(native_type_part_name(parts[1 - i]));
    return "{}<{}>"_string.arg(type.isIntersection() ? "Intersection" : "Union",
                               joined_names(parts, ", ", native_type_part_name));
}

// Octal, because a hexadecimal escape would swallow the digits that follow it.
std::string cpp_escape(char16_t unit) {
    if (unit == u'"' || unit == u'\\' || unit == u'\n') return short_escape(unit);
    if (!is_ascii_control(unit)) return {};
    return "\\" + String::fromInteger(unit, 8).paddedLeft(3, u'0').toStdString();
}

/// Empty unless the object carries C++ source text.
String own_source_of(Any const& instance) {
    I_HasCode const source = I_HasCode::cast(instance);
    return source && compare_objects_value(source.language(), CppLanguage::instance()) == 0 ? source.code() : String();
}

/// The declared types; the native ones when the declaration does not fit them.
std::vector<Type> parameter_types_of(object_value_callable const& callable) {
    try {
        return callable.signature().parameter_type_vector();
    } catch (Error const&) {
        std::vector<Type> const native = callable.generate_signature(nullptr);
        return {native.begin() + (native.empty() ? 0 : 1), native.end()};
    }
}

class cpp_writer final : public source_writer {
    void spell(Any const& value) override {
        using enum object_kind;
        switch (value.kind()) {
            case boolean: return put(value.isTrue() ? "true" : "false");
            case byte_array: return spell_bytes(as_handle<ByteArray>(value));
            case callable: return spell_callable(value.object<object_value_callable>());
            case class_: return put(native_type_part_name(value), "::getClass()");
            case float_: return put(as_handle<Float>(value).toString());
            case hash_map: return spell_map(value);
            case hash_set: return spell_items("HashSet", value.object<object_value_hash_set>().elements_type(), value);
            case instance: return spell_instance(value);
            case integer: return put(display(value));
            case list: return spell_items("List", value.object<object_value_list>().elements_type(), value);
            case string: return write_literal(as_handle<String>(value), cpp_escape);
            case tuple: return spell_tuple(value);
            case boxed: return spell_box(value.object<object_value_boxed_base>());
            case computed: return write(evaluate_result(value));
            case external: return put("/*external*/");
            case weak_ref: return spell_weak_reference(value);
            case none: return put("None()");
            case undefined: return put("Undefined()");
        }
    }

    void spell_endless() override { put(kEndless); }

    void spell_bytes(ByteArray const& bytes) {
        if (bytes.isEmpty()) return put("ByteArray()");
        put("ByteArray::fromBase64(\"", bytes.toBase64(), "\"_string)");
    }

    void spell_callable(object_value_callable const& callable) {
        if (Option<String> const code = callable.code()) return put(code.unwrap());
        put("[](", joined_names(parameter_types_of(callable), ", ", native_type_name), "){/*code*/}");
    }

    void spell_map(Any const& value) {
        auto const& map = value.object<object_value_hash_map>();
        put("HashMap<", native_type_name(map.keys_type()), ", ", native_type_name(map.values_type()), ">");
        value_pairs const entries = entries_of(value);
        if (entries.empty()) return put("()");
        put("({");
        write_entries(entries, {"{", ", ", "}"});
        put("})");
    }

    void spell_items(char const* container, Type const& element, Any const& value) {
        put(container, "<", native_type_name(element), ">");
        value_vector const items = items_of(value);
        if (items.empty()) return put("()");
        put("({");
        write_items(items);
        put("})");
    }

    // Leading items whose text is empty get no separator.
    void spell_tuple(Any const& value) {
        put("Tuple({");
        size_t const start = length();
        for (Any const& item : items_of(value)) {
            if (length() > start) put(", ");
            write(item);
        }
        put("})");
    }

    void spell_instance(Any const& value) {
        if (String const code = own_source_of(value); !code.isEmpty()) return put(code);
        Error const error = Error::cast(value);
        if (!error) return put("/*", native_type_part_name(class_of(value)), "*/");
        put("Error( ");
        write(error.message());
        put(" )");
    }

    void spell_box(object_value_boxed_base const& box) {
        put("/*", String(cpp_demangle_name(box.raw_type_name())), "*/");
    }

    void spell_weak_reference(Any const& value) {
        put("WeakRef(");
        write(target_of(value));
        put(")");
    }
};

String type_name(Type const& type) {
    Class_Generic const cls = type.toClass().unwrapOr();
    Option<Type> const boxed = cls ? type_argument_of(class_object(cls), Boxed_Generic::definition) : Option<Type>();
    return boxed ? boxed.unwrap().toClass().unwrapOr(None::getClass()).name() : qualname(type);
}

}  // namespace

String CppLanguage::toCode(Any const& value) noexcept {
    return catching([&] { return cpp_writer().render(value); }).unwrapOr();
}

String CppLanguage::nativeTypeName(Type const& type) noexcept {
    return catching([&]() -> Result<String> { return type_name(type); }).unwrapOr();
}

String CppLanguage::builtInTypeName(Type const& type) {
    String const annotation = "@cppNativeName"_string;
    if (String const name = String::cast(type.annotationValue(annotation))) return name;
    Class_Generic const cls = type.toClass().unwrapOr();
    return cls ? String::cast(cls.annotationValue(annotation)) : empty_handle<String>();
}

}  // namespace quor
