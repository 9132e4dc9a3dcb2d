#include "hosts/javascript/prelude.h"

#include <vector>

#include "hosts/javascript/interpreter.h"
#include "hosts/javascript/operations.h"
#include "hosts/javascript/proxy.h"
#include "quor/core/support/immortal.h"

namespace kestrimor::javascript {
namespace {

/// Gets the native functions and the global object. Gives the prototypes in the order of `Inherited`.
constexpr char kSource[] = R"javascript(
(function (native, global) {
    'use strict';

    var quor = global.quor;

    function hasOwn(object, key) { return typeof key !== 'symbol' && native.hasOwn(object, String(key)); }

    function derive(base, members) {
        var prototype = Object.create(base);
        prototype.toString = function () { return native.toPrimitive(this, 'string'); };
        prototype.toJSON = function () { return native.toData(this); };
        prototype[Symbol.toPrimitive] = function (hint) { return native.toPrimitive(this, hint); };
        Object.keys(members).forEach(function (name) { prototype[name] = members[name]; });
        return prototype;
    }

    // ---- Collections

    function forEach(action, receiver) {
        var self = this;
        function visit(item, index) { action.call(receiver, item, index, self); }
        var items = native.copyItems(self);
        items ? items.forEach(visit) : native.forEach(self, visit);
    }

    function iterate() {
        var items = native.copyItems(this);
        var iterator = items ? null : native.iterate(this);
        var position = 0;
        function next() {
            if (!items) return native.next(iterator);
            return position < items.length ? [items[position++]] : undefined;
        }
        return {
            next: function () {
                var item = next();
                return item ? {done: false, value: item[0]} : {done: true, value: undefined};
            },
        };
    }

    function compareTexts(a, b) { return a < b ? -1 : Number(a > b); }

    // A list changes in one step, so that other threads may use it meanwhile. Other sequences are left to the methods of
    // an array.
    var list = {
        forEach: forEach,
        push: function () { return native.push.apply(null, [this].concat([].slice.call(arguments))); },
        pop: function (index) { return index === undefined ? native.pop(this) : native.pop(this, index); },
        shift: function () {
            var removed = native.splice(this, 0, 1);
            return removed ? removed[0] : [].shift.call(this);
        },
        unshift: function () {
            var items = [].slice.call(arguments);
            return native.splice.apply(null, [this, 0, 0].concat(items)) ? this.length : [].unshift.apply(this, items);
        },
        splice: function (start, count) {
            var most = arguments.length === 1 ? Infinity : Number(count) || 0;
            var all = [this, Number(start) || 0, most].concat([].slice.call(arguments, 2));
            return native.splice.apply(null, all) || [].splice.apply(this, arguments);
        },
        sort: function (compare) {
            var before = native.snapshot(this);
            if (!before) return [].sort.call(this, compare);
            var items = native.copyItems(before);
            var keys = compare ? items : items.map(String);
            var order = items.map(function (item, index) { return index; });
            order.sort(function (a, b) {
                var isLast = (items[a] === undefined) - (items[b] === undefined);
                return isLast || (compare || compareTexts)(keys[a], keys[b]) || a - b;
            });
            native.rearrange(this, before, order);
            return this;
        },
    };

    var prototypes = [
        derive(Object.prototype, {}),
        derive(Object.prototype, {forEach: forEach}),
        derive(Array.prototype, list),
        derive(Function.prototype, {
            callWithNamed: function (named) { return native.callByNames(this, named); },
        }),
    ];
    prototypes[1][Symbol.iterator] = prototypes[2][Symbol.iterator] = iterate;
    Object.defineProperty(prototypes[3], Symbol.hasInstance, {
        value: function (value) { return quor.kind_of(value, this); },
    });

    // ---- Built-in functions that a proxy has no trap for

    function replace(holder, isMethod, functions) {
        Object.keys(functions).forEach(function (name) {
            var either = native.either(holder[name], functions[name], isMethod);
            Object.defineProperty(holder, name, {value: either, writable: true, configurable: true});
        });
    }

    function prototypeOf(object) {
        return (typeof object === 'function' ? Function : Array.isArray(object) ? Array : Object).prototype;
    }

    function isFrozen(object) { return native.isFrozen(object); }

    function isExtensible(object) { return !isFrozen(object); }

    // The only property of its own that an array does not enumerate.
    function isLength(object, key) { return key === 'length' && Array.isArray(object); }

    function describe(object, key) {
        var isData = hasOwn(object, key);
        if (!isData && !isLength(object, key)) return undefined;
        var canChange = !isFrozen(object);
        return {value: object[key], writable: canChange, enumerable: isData, configurable: isData && canChange};
    }

    function define(object, key, descriptor) {
        if (!('value' in descriptor)) throw new TypeError('A property of this object is nothing but its value.');
        object[key] = descriptor.value;
        return object;
    }

    function refuse() { throw new TypeError('This object can only be frozen.'); }

    replace(Object.prototype, true, {
        hasOwnProperty: function (key) { return hasOwn(this, key) || isLength(this, key); },
        propertyIsEnumerable: function (key) { return hasOwn(this, key); },
    });
    replace(Reflect, false, {
        getOwnPropertyDescriptor: describe,
        defineProperty: function (object, key, descriptor) { return Boolean(define(object, key, descriptor)); },
        getPrototypeOf: prototypeOf,
        isExtensible: isExtensible,
        preventExtensions: refuse,
        setPrototypeOf: refuse,
    });
    replace(Object, false, {
        getOwnPropertyDescriptor: describe,
        defineProperties: function (object, descriptors) {
            Object.keys(descriptors).forEach(function (key) { define(object, key, descriptors[key]); });
            return object;
        },
        defineProperty: define,
        getPrototypeOf: prototypeOf,
        freeze: function (object) { return quor.freeze(object); },
        isExtensible: isExtensible,
        isFrozen: isFrozen,
        isSealed: isFrozen,
        preventExtensions: refuse,
        seal: refuse,
        setPrototypeOf: refuse,
    });

    // ---- The console

    function printer(print) { return function () { print([].map.call(arguments, String).join(' ')); }; }

    global.console = {log: printer(quor.print), warn: printer(quor.print_error), error: printer(quor.print_error)};

    return prototypes;
})
)javascript";

/// A built-in function, and what takes its place if `this` or, for no method, the first argument is a runtime object.
struct Replaced {
    void* built_in;
    void* for_runtime;
    bool is_method;
};

constinit internal::immortal<std::vector<Replaced>> g_replaced;

void* g_prototypes[4];

duk_ret_t run_operation(duk_context* context) {
    if (!value_at(context, 0)) return duk_type_error(context, "This function is for objects of the runtime.");
    return run(context, prelude_operations()[duk_get_current_magic(context)].operation, 1);
}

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

void push_native_functions(duk_context* context) {
    duk_push_object(context);
    duk_push_c_function(context, make_either, 3);
    duk_put_prop_string(context, -2, "either");
    for (duk_int_t number = 0; auto const& [name, operation] : prelude_operations()) {
        duk_push_c_function(context, run_operation, DUK_VARARGS);
        duk_set_magic(context, -1, number++);
        duk_put_prop_string(context, -2, name);
    }
}

}  // namespace

void run_prelude(duk_context* context) {
    // Growing it later would throw through the interpreter.
    g_replaced->reserve(32);
    duk_eval_string(context, kSource);
    push_native_functions(context);
    duk_push_global_object(context);
    duk_call(context, 2);
    for (duk_uarridx_t kind = 0; kind < std::size(g_prototypes); ++kind) {
        duk_get_prop_index(context, -1, kind);
        g_prototypes[kind] = keep(context);
    }
}

void push_prototype(duk_context* context, Inherited kind) {
    duk_push_heapptr(context, g_prototypes[static_cast<size_t>(kind)]);
}

}  // namespace kestrimor::javascript
