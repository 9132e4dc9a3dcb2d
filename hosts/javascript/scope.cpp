#include "hosts/javascript/scope.h"

#include <string_view>

#include "hosts/javascript/Converter.h"

namespace kestrimor::javascript {
namespace {

/// How often the text is a constant in the bytecode, where its length precedes it. Each function has its own constants.
int count_constants(std::string_view bytecode, std::string_view text) {
    int count = 0;
    for (size_t at = bytecode.find(text, 4); at != std::string_view::npos; at = bytecode.find(text, at + 1)) {
        size_t length = 0;
        for (size_t i = at - 4; i < at; ++i) length = length << 8 | static_cast<unsigned char>(bytecode[i]);
        count += length == text.size();
    }
    return count;
}

/// Pushes the bytecode of the source, with each name in the array on top as one more constant of the script itself.
/// Gives nothing if that is no code.
std::string_view push_bytecode(duk_context* context, duk_idx_t source) {
    duk_dup_top(context);
    duk_json_encode(context, -1);
    duk_push_string(context, ";");
    duk_dup(context, source);
    duk_concat(context, 3);
    duk_push_string(context, "");
    if (duk_pcompile(context, 0) != DUK_EXEC_SUCCESS) return {};
    duk_dump_function(context);
    duk_size_t size = 0;
    auto const* const data = static_cast<char const*>(duk_get_buffer(context, -1, &size));
    return {data, size};
}

void drop_unnamed(duk_context* context, duk_idx_t variables, duk_idx_t source) {
    // Without a prototype, on which a script may define `toJSON`.
    duk_idx_t const names = duk_push_bare_array(context);
    duk_uarridx_t count = 0;
    duk_enum(context, variables, DUK_ENUM_OWN_PROPERTIES_ONLY);
    while (duk_next(context, -1, /*get_value=*/false)) duk_put_prop_index(context, names, count++);
    duk_pop(context);

    std::string_view const bytecode = push_bytecode(context, source);
    // With these, a function finds a variable by any text.
    if (bytecode.empty() || count_constants(bytecode, "eval") + count_constants(bytecode, "Function") > 0) return;
    for (duk_uarridx_t index = 0; index < count; ++index) {
        duk_get_prop_index(context, names, index);
        duk_size_t size = 0;
        char const* const name = duk_get_lstring(context, -1, &size);
        duk_push_undefined(context);
        if (count_constants(bytecode, {name, size}) > 1) {
            duk_pop_2(context);
        } else {
            duk_def_prop(context, variables, DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_FORCE);
        }
    }
}

}  // namespace

void push_scope(duk_context* context, PlainValue::Object const& locals, PlainValue::Object const& globals) {
    Converter converter(context);
    converter.push_object(locals);
    converter.push_object(globals);
    duk_push_global_object(context);
    duk_set_prototype(context, -2);
    duk_set_prototype(context, -2);
}

duk_uint_t count_references(duk_context* context, duk_idx_t scope) {
    duk_inspect_value(context, scope);
    duk_get_prop_string(context, -1, "refc");
    duk_uint_t const count = duk_require_uint(context, -1);
    duk_pop_2(context);
    return count;
}

void drop_unnamed_variables(duk_context* context, duk_idx_t scope, duk_idx_t source) {
    duk_get_prototype(context, scope);
    duk_idx_t const globals = duk_get_top_index(context);
    for (duk_idx_t const variables : {scope, globals}) {
        drop_unnamed(context, variables, source);
        duk_set_top(context, globals + 1);
    }
    duk_pop(context);
}

void count_scope(duk_context* context) {
    constexpr int kScopesPerCollection = 128;
    static constinit int count = 0;
    if (++count % kScopesPerCollection == 0) duk_gc(context, 0);
}

}  // namespace kestrimor::javascript
