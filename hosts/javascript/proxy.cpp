#include "hosts/javascript/proxy.h"

#include <string_view>
#include <unordered_map>

#include "hosts/javascript/Converter.h"
#include "hosts/javascript/heap.h"
#include "hosts/javascript/prelude.h"
#include "hosts/javascript/traps.h"
#include "quor/capi/boundary.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/object/object_value_scalars.h"
#include "quor/core/support/immortal.h"
#include "quor/core/text/object_value_string.h"

namespace kestrimor::javascript {
namespace {

using internal::object_kind;

constexpr char kNameCount[] = DUK_HIDDEN_SYMBOL("nameCount");
constexpr char kHidden[] = DUK_HIDDEN_SYMBOL("hidden");
constexpr char kPlace[] = DUK_HIDDEN_SYMBOL("place");

void* g_handler = nullptr;
void* g_length = nullptr;

/// The proxy of each value that has one.
internal::immortal<std::unordered_map<internal::object_value*, void*>> g_proxies;

// ---- Operations of the runtime

/// Leaves the result, or the Error. Returns whether there is a result.
bool perform(Operation operation, Any const& self, PlainValue::Array const& given, PlainValue& result) noexcept {
    Any error;
    try {
        internal::value_vector arguments;
        for (PlainValue const& value : given) arguments.push_back(to_runtime(value));
        result = operation(self, arguments);
        return true;
    } catch (...) {
        error = capi::current_failure();
    }

    result.data.emplace<Failure>().fill(error);
    return false;
}

/// Whether the value, which has been pushed, can be released while holding the interpreter: something else holds its
/// objects, or it has none.
bool is_done_with(duk_context* context, PlainValue const& pushed) {
    if (std::holds_alternative<PlainValue::Live>(pushed.data)) return value_at(context, -1) != nullptr;
    return !std::holds_alternative<PlainValue::Array>(pushed.data) &&
           !std::holds_alternative<PlainValue::Object>(pushed.data) && !std::holds_alternative<Failure>(pushed.data);
}

/// Leaves the result or the exception on the stack.
bool answer(duk_context* context, Operation operation, duk_idx_t first, duk_idx_t end) noexcept {
    PlainValue::Array arguments;
    PlainValue result;
    bool const is_read = attempt(context, [&](duk_context*) {
        for (duk_idx_t index = first; index < end; ++index) {
            duk_dup(context, index);
            Converter(context).read(arguments.emplace_back());
            duk_pop(context);
        }
    });
    bool succeeds = false;
    {
        Any const* const self = value_at(context, 0);
        Exit const exit(context);
        if (is_read) succeeds = perform(operation, self ? *self : Any(), arguments, result);
        arguments = {};
    }
    if (!is_read) return false;
    duk_pop(context);

    bool const is_pushed = attempt(context, [&](duk_context*) { Converter(context).push(result); });
    if (!is_pushed || !is_done_with(context, result)) {
        Exit const exit(context);
        result = {};
    }
    return succeeds && is_pushed;
}

// ---- What can be read while holding the interpreter, as it takes no class and runs no script

/// Pushes the value and releases it. Returns false if it cannot be pushed while holding the interpreter.
bool push_at_once(duk_context* context, Any value) {
    switch (value.kind()) {
        case object_kind::none: duk_push_null(context); return true;
        case object_kind::boolean: duk_push_boolean(context, value.isTrue()); return true;
        case object_kind::float_:
            duk_push_number(context, value.object<internal::object_value_float>().value());
            return true;
        case object_kind::integer:
            if (auto const number = exact_number(value)) return duk_push_number(context, *number), true;
            break;
        case object_kind::string:
            if (auto const* const text = &value.object<internal::object_value_string>(); text->is_ascii()) {
                // Without memory, the interpreter jumps out of here, and the text is never released.
                auto* const held = value.detach();
                duk_push_lstring(context, text->u8_data(), text->u8_length());
                Any::adopt(held);
                return true;
            }
            break;
        default: break;
    }
    auto const known = g_proxies->find(value.get());
    if (known != g_proxies->end() && !internal::is_error_result(value)) {
        duk_push_heapptr(context, known->second);
        return true;
    }
    // A callable may be a script's own function.
    auto const shape = shape_by_kind(value);
    if (shape && shape != Shape::function) {
        if (attempt(context, [&](duk_context*) { push_proxy(context, value, *shape); })) return true;
        duk_pop(context);
    }
    Exit const exit(context);
    value = {};
    return false;
}

/// The runtime's text for the property's name. The interpreter's string keeps it for the next time.
Any const& name_at(duk_context* context, duk_idx_t index) {
    Any& text = companion_of(duk_get_heapptr(context, index)).value;
    if (!text) text = Converter(context).read_text(index);
    return text;
}

/// The map's key for the name that is the trap's second argument; empty for a text that may spell an integer, which
/// might be the key instead.
Any map_key(duk_context* context) {
    if (duk_is_number(context, 1)) return static_cast<int64_t>(duk_get_number(context, 1));
    char const first = *duk_get_string(context, 1);
    return first == '-' || (first >= '0' && first <= '9') ? Any() : name_at(context, 1);
}

bool find_at_once(duk_context* context, Any const& self, Any& value) noexcept {
    try {
        if (auto const* const map = self.object_if<internal::object_value_hash_map>()) {
            Any const key = map_key(context);
            return key && map->peek(key, value);
        }
        if (auto const* const sequence = internal::object_value_sequence::of(self)) {
            if (duk_is_number(context, 1)) return sequence->peek(duk_get_int(context, 1), value);
            bool const is_length = duk_get_heapptr(context, 1) == g_length && !self.get()->has_dynamic_properties();
            if (is_length) value = sequence->length();
            return is_length;
        }
    } catch (std::bad_alloc const&) {
        // The slow way reports it.
    }
    return false;
}

// ---- The properties that only scripts see: those that are not enumerable, and those under a symbol

/// Pushes them if the target has any.
bool push_hidden(duk_context* context) {
    void* const hidden = companion_of(duk_get_heapptr(context, 0)).partner;
    if (hidden) duk_push_heapptr(context, hidden);
    return hidden != nullptr;
}

/// Pushes them if one has the name that is the trap's second argument.
bool push_hidden_with_name(duk_context* context) {
    if (!push_hidden(context)) return false;
    duk_dup(context, 1);
    if (duk_has_prop(context, -2)) return true;
    duk_pop(context);
    return false;
}

/// Pushes them, and makes room for the first one.
void push_hidden_for_change(duk_context* context, void* target) {
    void*& hidden = companion_of(target).partner;
    if (!hidden) {
        duk_push_heapptr(context, target);
        duk_push_bare_object(context);
        void* const created = duk_get_heapptr(context, -1);
        duk_put_prop_string(context, -2, kHidden);
        duk_pop(context);
        hidden = created;
    }
    duk_push_heapptr(context, hidden);
}

// ---- The traps of the proxies

/// Leaves an index as a number, and makes a text of any other name.
void normalize_name(duk_context* context) {
    bool const is_index = duk_is_number(context, 1) && duk_get_number(context, 1) == duk_get_int(context, 1);
    if (!is_index) duk_to_string(context, 1);
}

bool is_tag(duk_context* context) {
    return duk_get_string(context, 1) == std::string_view(DUK_WELLKNOWN_SYMBOL("Symbol.toStringTag"));
}

duk_ret_t run_up_to(duk_context* context, Operation operation, duk_idx_t first, duk_idx_t end) {
    return answer(context, operation, first, end) ? 1 : duk_throw(context);
}

duk_ret_t trap_get(duk_context* context) {
    if (push_hidden_with_name(context)) {
        duk_dup(context, 1);
        duk_get_prop(context, -2);
        return 1;
    }
    Any const& self = *value_at(context, 0);
    if (duk_is_symbol(context, 1)) return run_up_to(context, is_tag(context) ? inherit_tag : inherit, 1, 1);
    normalize_name(context);
    if (Any value; find_at_once(context, self, value) && push_at_once(context, std::move(value))) return 1;
    return run_up_to(context, get, 1, 2);
}

duk_ret_t trap_has(duk_context* context) {
    if (push_hidden_with_name(context)) return duk_push_true(context), 1;
    // Libraries that find a tag set it to undefined for a moment, to learn what the object would be without it.
    if (duk_is_symbol(context, 1)) return is_tag(context) ? 0 : run_up_to(context, inherit, 1, 1);
    normalize_name(context);
    return run_up_to(context, has, 1, 2);
}

duk_ret_t trap_set(duk_context* context) {
    if (duk_is_symbol(context, 1) || push_hidden_with_name(context)) {
        if (value_at(context, 0)->get()->is_frozen()) return 0;
        push_hidden_for_change(context, duk_get_heapptr(context, 0));
        duk_dup(context, 1);
        duk_dup(context, 2);
        duk_put_prop(context, -3);
        return duk_push_true(context), 1;
    }
    normalize_name(context);
    run_up_to(context, set, 1, 3);
    close_copied(context, 2);
    return 1;
}

duk_ret_t trap_delete(duk_context* context) {
    if (push_hidden_with_name(context)) {
        duk_dup(context, 1);
        duk_push_boolean(context, duk_del_prop(context, -2));
        return 1;
    }
    if (duk_is_symbol(context, 1)) return duk_push_true(context), 1;
    normalize_name(context);
    return run_up_to(context, remove, 1, 2);
}

/// Removes the names that `trap_own_keys` has defined on the target, once they are far more than the object has now.
void forget_old_names(duk_context* context, duk_uarridx_t count) {
    duk_get_prop_string(context, 0, kNameCount);
    duk_uint_t known = duk_get_uint_default(context, -1, 0);
    if (known > 10 * count + 100) {
        duk_enum(context, 0, DUK_ENUM_OWN_PROPERTIES_ONLY);
        while (duk_next(context, -1, /*get_value=*/false)) duk_del_prop(context, 0);
        duk_pop(context);
        known = 0;
    }
    duk_push_uint(context, known + count);
    duk_put_prop_string(context, 0, kNameCount);
    duk_pop(context);
}

duk_ret_t trap_own_keys(duk_context* context) {
    run_up_to(context, own_keys, 1, 1);
    duk_get_prop_index(context, -1, 1);
    bool const are_data = duk_get_boolean(context, -1) != 0;
    duk_get_prop_index(context, -2, 0);
    duk_idx_t const keys = duk_get_top_index(context);
    auto count = static_cast<duk_uarridx_t>(duk_get_length(context, keys));
    forget_old_names(context, count);

    // The interpreter leaves out those that the target does not enumerate.
    auto const enumerate = [&] {
        duk_def_prop(context, 0, DUK_DEFPROP_SET_ENUMERABLE | DUK_DEFPROP_SET_CONFIGURABLE | DUK_DEFPROP_FORCE);
    };
    for (duk_uarridx_t index = 0; are_data && index < count; ++index) {
        duk_get_prop_index(context, keys, index);
        enumerate();
    }
    if (push_hidden(context)) {
        constexpr duk_uint_t kSymbols = DUK_ENUM_OWN_PROPERTIES_ONLY | DUK_ENUM_INCLUDE_SYMBOLS;
        duk_enum(context, -1, kSymbols | DUK_ENUM_INCLUDE_NONENUMERABLE);
        while (duk_next(context, -1, /*get_value=*/false)) duk_put_prop_index(context, keys, count++);
        duk_enum(context, -2, kSymbols);
        while (duk_next(context, -1, /*get_value=*/false)) enumerate();
    }
    duk_dup(context, keys);
    return 1;
}

/// Takes the arguments out of their array, which would become a list.
duk_ret_t trap_apply(duk_context* context) {
    auto const count = static_cast<duk_idx_t>(duk_get_length(context, 2));
    duk_require_stack(context, count);
    for (duk_idx_t index = 0; index < count; ++index) duk_get_prop_index(context, 2, index);
    return run(context, call, 3);
}

duk_ret_t trap_construct(duk_context* context) {
    duk_insert(context, 1);
    duk_push_undefined(context);
    duk_insert(context, 1);
    return trap_apply(context);
}

duk_ret_t refuse_push(duk_context* context) {
    return duk_type_error(context, "This array was copied when it was stored: push to the stored one.");
}

constexpr duk_function_list_entry kTraps[] = {
    {"apply", trap_apply, 3},
    {"construct", trap_construct, 2},
    {"deleteProperty", trap_delete, 2},
    {"get", trap_get, 3},
    {"has", trap_has, 2},
    {"ownKeys", trap_own_keys, 1},
    {"set", trap_set, 3},
    {nullptr, nullptr, 0},
};

void push_target(duk_context* context, Shape shape) {
    switch (shape) {
        case Shape::function: duk_push_c_function(context, [](duk_context*) -> duk_ret_t { return 0; }, 0); break;
        case Shape::array:
        case Shape::set: duk_push_array(context); break;
        default:
            duk_push_object(context);
            push_prototype(context, shape);
            duk_set_prototype(context, -2);
    }
}

}  // namespace

duk_ret_t run(duk_context* context, Operation operation, duk_idx_t first) {
    return run_up_to(context, operation, first, duk_get_top(context));
}

void close_copied(duk_context* context, duk_idx_t index) {
    bool const is_copied = duk_is_array(context, index) && !value_at(context, index);
    if (!is_copied || duk_get_length(context, index) > 0) return;
    duk_push_string(context, "push");
    duk_push_c_lightfunc(context, refuse_push, 0, 0, 0);
    duk_def_prop(context, index,
                 DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_SET_WRITABLE | DUK_DEFPROP_SET_CONFIGURABLE | DUK_DEFPROP_FORCE);
}

void create_proxy_handler(duk_context* context) {
    duk_push_object(context);
    duk_put_function_list(context, -1, kTraps);
    g_handler = keep(context);
    duk_push_string(context, "length");
    g_length = keep(context);
}

void push_proxy(duk_context* context, Any const& value, Shape shape) {
    if (auto const known = g_proxies->find(value.get()); known != g_proxies->end()) {
        duk_push_heapptr(context, known->second);
        return;
    }

    push_target(context, shape);
    void* const target = duk_get_heapptr(context, -1);
    companion_of(target).value = value;
    duk_push_heapptr(context, g_handler);
    duk_push_proxy(context, 0);

    void* const proxy = duk_get_heapptr(context, -1);
    companion_of(proxy).value = value;
    companion_of(proxy).partner = target;
    push_prototype(context, shape);
    duk_set_prototype(context, -2);
    g_proxies->try_emplace(value.get(), proxy);
}

size_t proxy_count() noexcept { return g_proxies->size(); }

Any const* value_at(duk_context* context, duk_idx_t index) {
    void* const address = duk_is_object(context, index) ? duk_get_heapptr(context, index) : nullptr;
    return address && companion_of(address).value ? &companion_of(address).value : nullptr;
}

void forget_proxy(void* address) noexcept {
    auto const known = g_proxies->find(companion_of(address).value.get());
    if (known != g_proxies->end() && known->second == address) g_proxies->erase(known);
}

duk_ret_t hidden_properties(duk_context* context) {
    void* const target = companion_of(duk_get_heapptr(context, 0)).partner;
    if (!companion_of(target).partner && !duk_get_boolean_default(context, 1, 0)) return 0;
    push_hidden_for_change(context, target);
    return 1;
}

duk_ret_t exchange_place(duk_context* context) {
    duk_push_heapptr(context, companion_of(duk_get_heapptr(context, 0)).partner);
    duk_get_prop_string(context, -1, kPlace);
    duk_dup(context, 1);
    duk_put_prop_string(context, -3, kPlace);
    return 1;
}

}  // namespace kestrimor::javascript
