#include <algorithm>

#include "quor/builtins/scalars/Float.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/inspection/display.h"
#include "quor/core/inspection/qualname.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/module/Module.h"
#include "quor/languages/bridge/source_writer.h"
#include "quor/languages/python/PythonLanguage.h"

namespace quor {

using namespace internal;

namespace {

std::string python_escape(char16_t unit) {
    std::string escaped = short_escape(unit);
    if (!escaped.empty() || !is_ascii_control(unit)) return escaped;
    return "\\x" + String::fromInteger(unit, 16).toUpper().paddedLeft(2, u'0').toStdString();
}

/// Whether the bytes can stand between those quotes as they are.
bool needs_no_escapes(std::string_view bytes, char quote) {
    return std::ranges::all_of(bytes, [=](char c) { return c >= ' ' && c <= '~' && c != '\\' && c != quote; });
}

class python_writer final : public source_writer {
    void spell(Any const& value) override {
        using enum object_kind;
        switch (value.kind()) {
            case boolean: return put(value.isTrue() ? "True" : "False");
            case byte_array: return spell_bytes(as_handle<ByteArray>(value));
            case callable: return put("Function: '", value.object<object_value_callable>().name(), "'.");
            case class_: return spell_class(as_handle<Class_Generic>(value));
            case float_: return put(as_handle<Float>(value).toString());
            case hash_map: return spell_dict(entries_of(value));
            case hash_set: return spell_set(items_of(value));
            case instance: return spell_instance(value);
            case integer: return put(display(value));
            case list: return spell_items("[", items_of(value), "]");
            case string: return write_literal(as_handle<String>(value), python_escape);
            case tuple: return spell_tuple(items_of(value));
            case boxed: return fail(Error("Boxed object."_string));
            case computed: return write(evaluate_result(value));
            case external: return fail(Error("External object"_string));
            case weak_ref: return write(target_of(value));
            case none: return put("None");
            case undefined: return put("NotImplemented");
        }
        fail(Error::internal());
    }

    void spell_bytes(ByteArray const& bytes) {
        for (char const* quote : {"'", "\""})
            if (needs_no_escapes(bytes.view(), *quote)) return put("b", quote, bytes.view(), quote);
        put("base64.b64decode('", bytes.toBase64(), "')");
    }

    void spell_class(Class_Generic const& cls) {
        Module const home = Module::cast(cls.declaringContext());
        if (!home || home.importanceLevel() == kImportanceInternal) return fail(Error("Non-reachable class."_string));
        put(qualname(cls));
    }

    void spell_instance(Any const& value) {
        if (is_instance_of(value, builtin_class::String)) return write_literal(as_handle<String>(value), python_escape);
        put("{", qualname(class_of(value)), "}");
    }

    void spell_dict(value_pairs const& entries) {
        put("{");
        write_entries(entries, {"", ": ", ""});
        put("}");
    }

    void spell_set(value_vector const& items) {
        if (items.empty()) return put("set()");
        spell_items("{", items, "}");
    }

    void spell_tuple(value_vector const& items) { spell_items("(", items, items.size() == 1 ? ",)" : ")"); }

    void spell_items(char const* opening, value_vector const& items, char const* closing) {
        put(opening);
        write_items(items);
        put(closing);
    }
};

}  // namespace

Result<String> PythonLanguage::toCode(Any const& value) { return python_writer().render(value); }

}  // namespace quor
