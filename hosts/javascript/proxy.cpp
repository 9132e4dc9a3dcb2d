#include "hosts/javascript/proxy.h"

#include <charconv>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <utility>

#include "hosts/javascript/Converter.h"
#include "hosts/javascript/function.h"
#include "hosts/script/members.h"
#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/capi/boundary.h"
#include "quor/core/callable/closure.h"
#include "quor/core/support/immortal.h"
#include "quor/core/type/Type.h"

namespace kestrimor::javascript {
namespace {

constexpr char kHandler[] = DUK_HIDDEN_SYMBOL("handler");

/// How an operation names the symbols that it knows.
constexpr char kToPrimitive[] = "[Symbol.toPrimitive]";
constexpr char kIterator[] = "[Symbol.iterator]";

/// JavaScript's own method, which hides the one that the runtime's callables have.
constexpr char kCall[] = "call";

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

/// A lazy value that failed gives its Error.
Any to_primitive(Any const& self, String const& hint) {
    Any const value = internal::unwrap(self);
    if (self.is(internal::object_kind::computed) && internal::is_error_result(value)) return value;
    if (value.is(internal::object_kind::integer) && hint != "string") return Integer::cast(value).value();
    return value.is(internal::object_kind::float_) ? value : "{}"_string.arg(value);
}

I_Iterator_Generic iterator_of(Any const& self) {
    return I_Iterator_Generic::cast(script::checked(call_method(self, I_Iterable_Generic::$iter, {})));
}

/// Nothing at the end.
std::optional<Any> next_item(I_Iterator_Generic const& iterator) {
    Any const item = iterator.next();
    return StopIteration::is_the_instance(item) ? std::nullopt : std::optional(script::checked(item));
}

/// None, or the Error of the call that failed.
Any for_each(Any const& self, I_Callable_Generic const& action) {
    auto const iterator = iterator_of(self);
    for (int64_t index = 0; auto const item = next_item(iterator); ++index) {
        Any const result = action(*item, index);
        if (internal::is_error_result(result)) return result;
    }
    return {};
}

/// An iterator as the language defines it, for scripts that were compiled from newer JavaScript.
Any iterate(Any const& self) {
    Any const next = closure([iterator = iterator_of(self)] {
        auto const item = next_item(iterator);
        return HashMap<String, Any>{{"done", !item}, {"value", item.value_or(Undefined())}};
    });
    return HashMap<String, Any>{{"next", next}};
}

/// What `JSON.stringify` writes in place of the object. A map has its entries.
Any to_json(Any const& self) {
    auto const iterable = I_Iterable_Generic::cast(self);
    return iterable ? Any(iterable.collect()) : to_primitive(self, "default");
}

/// The key that a property's name stands for: the index that it spells, unless the map takes only texts.
Any key_of(Any const& self, String const& name) {
    auto const index = to_index(name.viewUtf8());
    if (!index) return name;
    auto const map = I_Map_Generic::cast(self);
    return !map || map.keysType().matches(*index) ? Any(*index) : Any(name);
}

bool has_item(Any const& self, Any const& key) {
    if (auto const map = I_Map_Generic::cast(self)) return map.contains(key).unwrap().value();
    auto const sequence = I_Sequence_Generic::cast(self);
    if (!sequence || !key.is(internal::object_kind::integer)) return false;
    int64_t const index = Integer::cast(key).value();
    return index >= 0 && index < sequence.length().unwrap().value();
}

bool has(Any const& self, String const& name);

/// What every JavaScript object has, and a runtime object only here.
std::optional<Any> javascript_member(Any const& self, std::string_view name) {
    if (name == kToPrimitive) return closure([self](String const& hint) { return to_primitive(self, hint); });
    if (name == "toString") return closure([self] { return "{}"_string.arg(self); });
    if (name == "toJSON" && !I_Map_Generic::cast(self))
        return closure([self](Ellipsis<Any> const&) { return to_json(self); });
    if (name == "hasOwnProperty") return closure([self](String const& property) { return has(self, property); });
    if (name == "length") return script::member(self, "__len__");
    if (!method_of(self, I_Iterable_Generic::$iter)) return std::nullopt;
    if (name == kIterator) return closure([self] { return iterate(self); });
    if (name == "forEach") return closure([self](I_Callable_Generic const& action) { return for_each(self, action); });
    return std::nullopt;
}

bool has(Any const& self, String const& name) {
    return has_item(self, key_of(self, name)) || script::member(self, name.viewUtf8()) ||
           javascript_member(self, name.viewUtf8());
}

Any has_property(Any const& self, Arguments arguments) { return has(self, String::cast(arguments[0])); }

Any get(Any const& self, Arguments arguments) {
    String const name = String::cast(arguments[0]);
    Any const key = key_of(self, name);
    if (key.is(internal::object_kind::integer)) return script::item_of(self, key);
    if (name == kCall) return Undefined();
    if (name == "length" && I_Sequence_Generic::cast(self)) return *script::member(self, "__len__");
    if (auto const found = script::member(self, name.viewUtf8())) return *found;
    if (has_item(self, key)) return script::item_of(self, key);
    if (auto const found = javascript_member(self, name.viewUtf8())) return *found;
    return method_of(self, I_Map_Generic::$get) ? script::item_of(self, key) : Undefined();
}

/// Whether the sequence takes the value as its length, or as the item behind its last. An array's own methods add items
/// so, and then set the length that there is already.
bool resize(I_Sequence_Generic const& sequence, Any const& key, Any const& value) {
    int64_t const length = sequence.length().unwrap().value();
    if (key == length)
        script::checked(call_method(sequence, I_MutableSequence_Generic::$append, {&value, 1}));
    else if (key == "length" && value != length)
        script::set_member(sequence, "__len__", value);
    return key == length || key == "length";
}

Any set(Any const& self, Arguments arguments) {
    String const name = String::cast(arguments[0]);
    Any const item[] = {key_of(self, name), arguments[1]};
    auto const sequence = I_Sequence_Generic::cast(self);
    if (sequence && resize(sequence, item[0], item[1])) return true;

    bool const is_index = item[0].is(internal::object_kind::integer);
    if (is_index ||
        (!sequence && !script::member(self, name.viewUtf8()) && method_of(self, I_MutableMap_Generic::$set)))
        script::checked(call_method(self, I_MutableMap_Generic::$set, item));
    else
        script::set_member(self, name.viewUtf8(), arguments[1]);
    return true;
}

Any remove(Any const& self, Arguments arguments) {
    Any const key = key_of(self, String::cast(arguments[0]));
    if (!has_item(self, key)) return !has(self, String::cast(arguments[0]));
    if (auto const map = I_MutableMap_Generic::cast(self)) {
        map.remove(key).unwrap();
        return true;
    }
    // An array would keep a hole anywhere else.
    auto const list = I_MutableSequence_Generic::cast(self);
    bool const is_last = list && Integer::cast(key).value() == list.length().unwrap().value() - 1;
    if (is_last) list.pop().unwrap();
    return is_last;
}

/// The keys or indexes of a collection, and the names of any other object's members.
Any own_keys(Any const& self, Arguments) {
    std::vector<Any> keys;
    if (auto const map = I_Map_Generic::cast(self)) {
        for (Any const& key : map.keys().unwrap()) keys.emplace_back("{}"_string.arg(key));
    } else if (auto const sequence = I_Sequence_Generic::cast(self)) {
        int64_t const length = sequence.length().unwrap().value();
        for (int64_t index = 0; index < length; ++index) keys.emplace_back(String(std::to_string(index)));
    } else {
        for (std::string const& name : script::member_names(self))
            if (name != kCall) keys.emplace_back(String(name));
    }
    return List_Generic(keys);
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
bool perform(Operation operation, Any const& self, PlainValue& values, Containers containers) noexcept {
    Any error;
    try {
        std::vector<Any> const arguments = List_Generic::cast(to_runtime(std::exchange(values, {}))).copyItems();
        values = to_plain(script::checked(operation(self, arguments)), containers);
        return true;
    } catch (...) {
        error = capi::current_failure();
    }

    auto& failure = values.data.emplace<Failure>();
    failure.error = error;
    internal::catching([&]() -> Any {
        auto const thrown = Error::cast(error);
        failure.exception = exception_behind(thrown);
        failure.message = to_text(thrown.message());
        return {};
    });
    return false;
}

/// Leaves the result or the exception on the stack.
bool answer(duk_context* context, Operation operation, duk_idx_t first, Containers containers) noexcept {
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
            succeeds = perform(operation, self, values, containers);
        else
            values = {};
    }
    if (!is_read) return false;

    bool const is_pushed = attempt(context, [&](duk_context*) { Converter(context).push(values); });
    Exit const exit(context);
    values = {};
    return succeeds && is_pushed;
}

template <Operation kOperation, duk_idx_t kFirstArgument, Containers kContainers = Containers::shared>
duk_ret_t trap(duk_context* context) {
    return answer(context, kOperation, kFirstArgument, kContainers) ? 1 : duk_throw(context);
}

/// A trap that gets a property's name. No operation is asked for a symbol that none knows.
template <Operation kOperation>
duk_ret_t property_trap(duk_context* context) {
    if (duk_is_symbol(context, 1)) {
        std::string_view const symbol = duk_get_string(context, 1);
        bool const is_iterator = symbol == DUK_WELLKNOWN_SYMBOL("Symbol.iterator");
        if (!is_iterator && symbol != DUK_WELLKNOWN_SYMBOL("Symbol.toPrimitive")) return 0;
        duk_push_string(context, is_iterator ? kIterator : kToPrimitive);
        duk_replace(context, 1);
    }
    duk_to_string(context, 1);
    return trap<kOperation, 1>(context);
}

/// What the runtime's object lacks, it inherits from JavaScript.
duk_ret_t trap_get(duk_context* context) {
    if (property_trap<get>(context) == 1 && !duk_is_undefined(context, -1)) return 1;
    duk_dup(context, 1);
    duk_get_prop(context, 0);
    return 1;
}

duk_ret_t trap_own_keys(duk_context* context) {
    trap<own_keys, 1, Containers::copied>(context);
    // The interpreter leaves out those that the target does not enumerate.
    for (duk_uarridx_t index = 0, count = duk_get_length(context, -1); index < count; ++index) {
        duk_get_prop_index(context, -1, index);
        duk_def_prop(context, 0, DUK_DEFPROP_SET_ENUMERABLE | DUK_DEFPROP_SET_CONFIGURABLE | DUK_DEFPROP_FORCE);
    }
    return 1;
}

constexpr duk_function_list_entry kTraps[] = {
    {"apply", trap<call, 2>, 3},
    {"construct", trap<call, 1>, 2},
    {"deleteProperty", property_trap<remove>, 2},
    {"get", trap_get, 2},
    {"has", property_trap<has_property>, 2},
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

void create_proxy_handler(duk_context* context) {
    duk_push_heap_stash(context);
    duk_push_object(context);
    duk_put_function_list(context, -1, kTraps);
    duk_put_prop_string(context, -2, kHandler);
}

void push_proxy(duk_context* context, Any const& value, Shape shape) {
    if (auto const known = g_proxies->find(value.get()); known != g_proxies->end()) {
        duk_push_heapptr(context, known->second);
        return;
    }

    push_target(context, shape);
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
