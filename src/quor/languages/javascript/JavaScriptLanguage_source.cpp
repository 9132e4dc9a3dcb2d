#include "quor/builtins/scalars/Float.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/inspection/display.h"
#include "quor/core/inspection/qualname.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/signature/Signature.h"
#include "quor/languages/bridge/native_names.h"
#include "quor/languages/bridge/source_writer.h"
#include "quor/languages/javascript/JavaScriptLanguage.h"

namespace quor {

using namespace internal;

namespace {

std::string javascript_escape(char16_t unit) { return unit == u'/' ? "\\/" : short_escape(unit); }

class javascript_writer final : public source_writer {
    void spell(Any const& value) override {
        using enum object_kind;
        switch (value.kind()) {
            case boolean: return put(value.isTrue() ? "true" : "false");
            case byte_array: return put("ArrayBuffer( {} )"_string.arg(as_handle<ByteArray>(value).length()));
            case callable: return spell_function(as_handle<I_Callable_Generic>(value));
            case class_: return put(qualname(as_handle<Class_Generic>(value)));
            case float_: return put(as_handle<Float>(value).toString());
            case hash_map: return spell_map(entries_of(value));
            case hash_set: return spell_set(items_of(value));
            case instance: return put(qualname(class_of(value)), "()");
            case integer: return put(display(value));
            case list:
            case tuple: return spell_array(items_of(value));
            case string: return write_literal(as_handle<String>(value), javascript_escape);
            case boxed:
            case computed:
            case external: return put("?");
            case weak_ref: return write(target_of(value));
            case none: return put("null");
            case undefined: return put("undefined");
        }
        fail(Error("Unsupported JavaScript code conversion."_string));
    }

    void spell_function(I_Callable_Generic const& function) {
        put("function (", joined_names(function.signature().parameter_vector(), ", ", &Parameter::name), "){...}");
    }

    void spell_array(value_vector const& items) {
        if (items.empty()) return put("[]");
        put("[ ");
        write_items(items);
        put(" ]");
    }

    void spell_set(value_vector const& items) {
        put("Set(");
        spell_array(items);
        put(")");
    }

    void spell_map(value_pairs const& entries) {
        if (entries.empty()) return put("Map([])");
        put("Map([ ");
        write_entries(entries, {"[ ", ", ", " ]"});
        put(" ])");
    }
};

}  // namespace

Result<String> JavaScriptLanguage::toCode(Any const& value) { return javascript_writer().render(value); }

}  // namespace quor
