#include "hosts/javascript/prelude.h"

#include <vector>

#include "hosts/javascript/prelude.js.h"
#include "hosts/javascript/prelude_operations.h"
#include "quor/core/inspection/print.h"
#include "quor/core/support/immortal.h"

namespace kestrimor::javascript {
namespace {

/// Of one shape: what its objects inherit, and what passes for their prototype.
struct Prototype {
    void* inherited;
    void* shown;
};

Prototype g_prototypes[10];
void* g_set_reader;
void* g_scope;

/// The object is `this`, or else the first argument.
duk_ret_t run_operation(duk_context* context) {
    duk_push_this(context);
    if (value_at(context, -1)) {
        duk_insert(context, 0);
    } else {
        duk_pop(context);
    }
    if (!value_at(context, 0)) return duk_type_error(context, "This function is for objects of the runtime.");
    auto const& [name, operation, stores_arguments] = prelude_operations()[duk_get_current_magic(context)];
    duk_idx_t const end = duk_get_top(context);
    run(context, operation, 1);
    for (duk_idx_t index = 1; stores_arguments && index < end; ++index) close_copied(context, index);
    return 1;
}

template <void (*kPrint)(std::span<Any const>)>
duk_ret_t print_line(duk_context* context) {
    auto const print = [](Any const&, Arguments texts) -> PlainValue { return kPrint(texts), PlainValue(); };
    return run(context, print, 0);
}

/// A built-in function, and what takes its place if `this` or, for no method, the first argument is a runtime object.
struct Replaced {
    void* built_in;
    void* for_runtime;
    bool is_method;
};

constinit internal::immortal<std::vector<Replaced>> g_replaced;

duk_ret_t call_either(duk_context* context) {
    Replaced const& replaced = (*g_replaced)[duk_get_current_magic(context)];
    duk_idx_t const count = duk_get_top(context);
    duk_push_this(context);
    bool const is_live = value_at(context, replaced.is_method ? count : 0) != nullptr;
    duk_insert(context, 0);
    duk_push_heapptr(context, is_live ? replaced.for_runtime : replaced.built_in);
    duk_insert(context, 0);
    duk_call_method(context, count);
    return 1;
}

/// Gets the members of a `Replaced`.
duk_ret_t make_either(duk_context* context) {
    bool const is_method = duk_get_boolean(context, 2) != 0;
    duk_pop(context);
    void* const for_runtime = keep(context);
    g_replaced->push_back({keep(context), for_runtime, is_method});
    duk_push_c_function(context, call_either, DUK_VARARGS);
    duk_set_magic(context, -1, static_cast<duk_int_t>(g_replaced->size()) - 1);
    return 1;
}

constexpr duk_function_list_entry kFunctions[] = {
    {"either", make_either, 3},
    {"exchangePlace", exchange_place, 2},
    {"hiddenProperties", hidden_properties, 2},
    {"print", print_line<internal::print_impl>, 1},
    {"printError", print_line<internal::print_error_impl>, 1},
    {nullptr, nullptr, 0},
};

void push_native_functions(duk_context* context) {
    duk_push_object(context);
    duk_put_function_list(context, -1, kFunctions);
    for (duk_int_t number = 0; NamedOperation const& entry : prelude_operations()) {
        duk_push_c_function(context, run_operation, DUK_VARARGS);
        duk_set_magic(context, -1, number++);
        duk_put_prop_string(context, -2, entry.name);
    }
}

}  // namespace

void run_prelude(duk_context* context) {
    // Growing it later would throw through the interpreter.
    g_replaced->reserve(100);
    duk_eval_string(context, prelude_js);
    push_native_functions(context);
    duk_push_global_object(context);
    duk_call(context, 2);
    duk_get_prop_index(context, -1, 1);
    g_set_reader = keep(context);
    duk_get_prop_index(context, -1, 2);
    g_scope = keep(context);
    duk_get_prop_index(context, -1, 0);
    for (duk_uarridx_t shape = 0; auto& [inherited, shown] : g_prototypes) {
        duk_get_prop_index(context, -1, shape);
        // From a map on, they pass for objects of JavaScript's own.
        if (shape++ > static_cast<duk_uarridx_t>(Shape::iterable)) {
            duk_get_prototype(context, -1);
        } else {
            duk_dup_top(context);
        }
        shown = keep(context);
        inherited = keep(context);
    }
}

void push_prototype(duk_context* context, Shape shape) {
    duk_push_heapptr(context, g_prototypes[static_cast<size_t>(shape)].shown);
}

void push_inherited(duk_context* context, Shape shape, duk_idx_t name) {
    duk_push_heapptr(context, g_prototypes[static_cast<size_t>(shape)].inherited);
    duk_dup(context, name);
    duk_get_prop(context, -2);
    duk_remove(context, -2);
}

void push_set_reader(duk_context* context) { duk_push_heapptr(context, g_set_reader); }

void push_inherited_scope(duk_context* context) { duk_push_heapptr(context, g_scope); }

}  // namespace kestrimor::javascript
