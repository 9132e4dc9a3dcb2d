#include "hosts/javascript/proxy.h"

#include <string_view>
#include <unordered_map>
#include <utility>

#include "hosts/javascript/Converter.h"
#include "hosts/javascript/operations.h"
#include "quor/capi/boundary.h"
#include "quor/core/support/immortal.h"

namespace kestrimor::javascript {
namespace {

constexpr char kNameCount[] = DUK_HIDDEN_SYMBOL("nameCount");

void* g_handler = nullptr;

/// The value behind each proxy and behind each proxy's target, by the object's address.
internal::immortal<std::map<void*, Any>> g_values;

/// Where the value's proxy is.
internal::immortal<std::unordered_map<internal::object_value*, void*>> g_proxies;

internal::immortal<DroppedValues> g_dropped;

// ---- The traps of the proxies

/// Replaces the arguments by the result, or by the Error. Returns whether there is a result.
bool perform(Operation operation, Any const& self, PlainValue& values) noexcept {
    Any error;
    try {
        std::vector<Any> arguments;
        for (PlainValue const& value : std::get<PlainValue::Array>(values.data)) arguments.push_back(to_runtime(value));
        values = operation(self, arguments);
        return true;
    } catch (...) {
        error = capi::current_failure();
    }

    values.data.emplace<Failure>().fill(error);
    return false;
}

/// Leaves the result or the exception on the stack.
bool answer(duk_context* context, Operation operation, duk_idx_t first) noexcept {
    PlainValue values;
    bool const is_read = attempt(context, [&](duk_context*) {
        auto& arguments = values.data.emplace<PlainValue::Array>();
        for (duk_idx_t index = first, count = duk_get_top(context); index < count; ++index) {
            duk_dup(context, index);
            Converter(context).read(arguments.emplace_back());
            duk_pop(context);
        }
    });
    bool succeeds = false;
    {
        Any const& self = *value_at(context, 0);
        Exit const exit(context);
        if (is_read)
            succeeds = perform(operation, self, values);
        else
            values = {};
    }
    if (!is_read) return false;

    bool const is_pushed = attempt(context, [&](duk_context*) { Converter(context).push(values); });
    Exit const exit(context);
    values = {};
    return succeeds && is_pushed;
}

template <Operation kOperation, duk_idx_t kFirstArgument>
duk_ret_t trap(duk_context* context) {
    return run(context, kOperation, kFirstArgument);
}

/// Whether any object of the runtime inherits something under this symbol.
bool is_inherited(std::string_view symbol) {
    return symbol == DUK_WELLKNOWN_SYMBOL("Symbol.iterator") || symbol == DUK_WELLKNOWN_SYMBOL("Symbol.toPrimitive") ||
           symbol == DUK_WELLKNOWN_SYMBOL("Symbol.hasInstance");
}

/// A trap that gets a property's name, or else a symbol.
template <Operation kOperation, bool kInherits = false>
duk_ret_t property_trap(duk_context* context) {
    if (!duk_is_symbol(context, 1)) {
        duk_to_string(context, 1);
        return run(context, kOperation, 1);
    }
    if (!kInherits || !is_inherited(duk_get_string(context, 1))) return 0;
    return run(context, inherit, duk_get_top(context));
}

/// The target of a proxy keeps the names that it has ever enumerated, until they are far more than there are now.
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
    run(context, own_keys, duk_get_top(context));
    auto const count = static_cast<duk_uarridx_t>(duk_get_length(context, -1));
    forget_old_names(context, count);
    // The interpreter leaves out those that the target does not enumerate.
    for (duk_uarridx_t index = 0; index < count; ++index) {
        duk_get_prop_index(context, -1, index);
        duk_def_prop(context, 0, DUK_DEFPROP_SET_ENUMERABLE | DUK_DEFPROP_SET_CONFIGURABLE | DUK_DEFPROP_FORCE);
    }
    return 1;
}

constexpr duk_function_list_entry kTraps[] = {
    {"apply", trap<call, 2>, 3},
    {"construct", trap<call, 1>, 2},
    {"deleteProperty", property_trap<remove>, 2},
    {"get", property_trap<get, true>, 2},
    {"has", property_trap<has, true>, 2},
    {"ownKeys", trap_own_keys, 1},
    {"set", property_trap<set>, 3},
    {nullptr, nullptr, 0},
};

void push_target(duk_context* context, Shape shape) {
    switch (shape) {
        case Shape::object: duk_push_object(context); break;
        case Shape::function: duk_push_c_function(context, [](duk_context*) -> duk_ret_t { return 0; }, 0); break;
        case Shape::array: duk_push_array(context); break;
    }
}

}  // namespace

duk_ret_t run(duk_context* context, Operation operation, duk_idx_t first) {
    return answer(context, operation, first) ? 1 : duk_throw(context);
}

void create_proxy_handler(duk_context* context) {
    duk_push_object(context);
    duk_put_function_list(context, -1, kTraps);
    g_handler = keep(context);
}

void push_proxy(duk_context* context, Any const& value, Shape shape) {
    if (auto const known = g_proxies->find(value.get()); known != g_proxies->end()) {
        duk_push_heapptr(context, known->second);
        return;
    }

    push_target(context, shape);
    g_values->try_emplace(duk_get_heapptr(context, -1), value);
    duk_push_heapptr(context, g_handler);
    duk_push_proxy(context, 0);

    void* const proxy = duk_get_heapptr(context, -1);
    g_values->try_emplace(proxy, value);
    g_proxies->try_emplace(value.get(), proxy);
}

Any const* value_at(duk_context* context, duk_idx_t index) {
    auto const known = g_values->find(duk_get_heapptr(context, index));
    return known == g_values->end() ? nullptr : &known->second;
}

void forget_object(void* address) noexcept {
    auto const known = g_values->find(address);
    if (known == g_values->end()) return;
    if (auto const proxy = g_proxies->find(known->second.get()); proxy != g_proxies->end() && proxy->second == address)
        g_proxies->erase(proxy);
    g_dropped->insert(g_values->extract(known));
}

DroppedValues take_dropped_values() noexcept { return std::exchange(*g_dropped, {}); }

}  // namespace kestrimor::javascript
