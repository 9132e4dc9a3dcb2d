#include "hosts/javascript/proxy.h"

#include <charconv>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <utility>

#include "hosts/javascript/Converter.h"
#include "hosts/javascript/function.h"
#include "hosts/script/members.h"
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/capi/boundary.h"
#include "quor/core/callable/closure.h"
#include "quor/core/support/immortal.h"

namespace kestrimor::javascript {
namespace {

constexpr char kHandler[] = DUK_HIDDEN_SYMBOL("handler");

/// How an operation names `Symbol.toPrimitive`.
constexpr char kToPrimitive[] = "[Symbol.toPrimitive]";

/// The value behind each proxy and behind each proxy's target, by the object's address.
internal::immortal<std::map<void*, Any>> g_values;

/// Where the value's proxy is.
internal::immortal<std::unordered_map<internal::object_value*, void*>> g_proxies;

internal::immortal<DroppedValues> g_dropped;

// ---- What a script does with an object, without the interpreter's lock

using Arguments = std::span<Any const>;
using Operation = Any (*)(Any const& self, Arguments arguments);

std::optional<int64_t> to_index(std::string_view name) {
    int64_t index = 0;
    auto const [end, status] = std::from_chars(name.data(), name.data() + name.size(), index);
    return status == std::errc() && std::to_string(index) == name ? std::optional(index) : std::nullopt;
}

Any to_primitive(Any const& self, String const& hint) {
    Any const value = internal::unwrap(self);
    if (value.is(internal::object_kind::integer) && hint != "string") return Integer::cast(value).value();
    return value.is(internal::object_kind::float_) ? value : "{}"_string.arg(value);
}

/// None, or the Error of the call that failed.
Any for_each(Any const& self, I_Callable_Generic const& action) {
    auto const iterator = I_Iterator_Generic::cast(script::checked(call_method(self, I_Iterable_Generic::$iter, {})));
    for (int64_t index = 0;; ++index) {
        Any const item = iterator.next();
        if (StopIteration::is_the_instance(item)) return {};
        Any const result = action(script::checked(item), index);
        if (internal::is_error_result(result)) return result;
    }
}

/// What every JavaScript object has, and a runtime object only here.
std::optional<Any> javascript_member(Any const& self, std::string_view name) {
    if (name == kToPrimitive) return closure([self](String const& hint) { return to_primitive(self, hint); });
    if (name == "toString") return closure([self] { return "{}"_string.arg(self); });
    if (name == "length") return script::member(self, "__len__");
    if (name == "forEach" && method_of(self, I_Iterable_Generic::$iter))
        return closure([self](I_Callable_Generic const& action) { return for_each(self, action); });
    return std::nullopt;
}

Any get(Any const& self, Arguments arguments) {
    String const name = String::cast(arguments[0]);
    if (auto const index = to_index(name.viewUtf8())) return script::item_of(self, *index);
    if (auto const found = script::member(self, name.viewUtf8())) return *found;
    if (auto const found = javascript_member(self, name.viewUtf8())) return *found;
    return method_of(self, I_Map_Generic::$get) ? script::item_of(self, name) : Undefined();
}

Any set(Any const& self, Arguments arguments) {
    String const name = String::cast(arguments[0]);
    auto const index = to_index(name.viewUtf8());
    bool const is_key = !script::member(self, name.viewUtf8()) && method_of(self, I_MutableMap_Generic::$set);
    if (index || is_key) {
        Any const item[] = {index ? Any(*index) : arguments[0], arguments[1]};
        script::checked(call_method(self, I_MutableMap_Generic::$set, item));
    } else {
        script::set_member(self, name.viewUtf8(), arguments[1]);
    }
    return true;
}

Any call(Any const& self, Arguments arguments) {
    return I_Callable_Generic::cast(self).callWith(List_Generic::cast(arguments[0]).copyItems());
}

// ---- The traps of the proxies

/// What JavaScript threw to cause the Error; null for any other cause.
std::shared_ptr<Kept const> exception_behind(Error const& error) {
    try {
        if (std::exception_ptr const cause = error.cause()) std::rethrow_exception(cause);
    } catch (ScriptException const& exception) {
        return exception.object;
    } catch (...) {
        // Some other cause.
    }
    return nullptr;
}

/// Replaces the arguments by the result, or by the Error. Returns whether there is a result.
bool perform(Operation operation, Any const& self, PlainValue& values) noexcept {
    Any error;
    try {
        std::vector<Any> const arguments = List_Generic::cast(to_runtime(std::exchange(values, {}))).copyItems();
        values = to_plain(script::checked(operation(self, arguments)));
        return true;
    } catch (...) {
        error = capi::current_failure();
    }

    auto& failure = values.data.emplace<PlainValue::Failure>();
    failure.error = error;
    internal::catching([&]() -> Any {
        auto const thrown = Error::cast(error);
        failure.exception = exception_behind(thrown);
        failure.message = thrown.message().view();
        return {};
    });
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
    return answer(context, kOperation, kFirstArgument) ? 1 : duk_throw(context);
}

duk_ret_t trap_get(duk_context* context) {
    if (duk_is_symbol(context, 1)) {
        if (duk_get_string(context, 1) != std::string_view(DUK_WELLKNOWN_SYMBOL("Symbol.toPrimitive"))) return 0;
        duk_push_string(context, kToPrimitive);
        duk_replace(context, 1);
    }
    duk_to_string(context, 1);
    return trap<get, 1>(context);
}

duk_ret_t trap_set(duk_context* context) {
    duk_to_string(context, 1);
    return trap<set, 1>(context);
}

constexpr duk_function_list_entry kTraps[] = {
    {"get", trap_get, 2},  {"set", trap_set, 3}, {"apply", trap<call, 2>, 3}, {"construct", trap<call, 1>, 2},
    {nullptr, nullptr, 0},
};

}  // namespace

void create_proxy_handler(duk_context* context) {
    duk_push_heap_stash(context);
    duk_push_object(context);
    duk_put_function_list(context, -1, kTraps);
    duk_put_prop_string(context, -2, kHandler);
}

void push_proxy(duk_context* context, Any const& value, bool is_callable) {
    if (auto const known = g_proxies->find(value.get()); known != g_proxies->end()) {
        duk_push_heapptr(context, known->second);
        return;
    }

    is_callable ? duk_push_c_function(
                      context, [](duk_context*) -> duk_ret_t { return 0; }, 0)
                : duk_push_object(context);
    g_values->try_emplace(duk_get_heapptr(context, -1), value);
    duk_push_heap_stash(context);
    duk_get_prop_string(context, -1, kHandler);
    duk_remove(context, -2);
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
