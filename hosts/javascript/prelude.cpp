#include "hosts/javascript/prelude.h"

#include <vector>

#include "hosts/javascript/operations.h"
#include "quor/core/inspection/print.h"
#include "quor/core/support/immortal.h"

namespace kestrimor::javascript {
namespace {

/// Gets the native functions and the global object. Gives the prototypes in the order of `Shape`, and what reads a set.
constexpr char kSource[] = R"javascript(
(function (native, global) {
    'use strict';

    function derive(base, members) {
        var prototype = Object.create(base);
        members.toJSON = members.toJSON || native.toData;
        Object.keys(members).concat(Object.getOwnPropertySymbols(members)).forEach(function (name) {
            Object.defineProperty(prototype, name, {value: members[name], writable: true, configurable: true});
        });
        return prototype;
    }

    // ---- What stands for a plain value

    function toText() { return String(native.toPrimitive(this, 'string')); }

    function toPrimitive(hint) { return native.toPrimitive(this, hint); }

    /** For an object that passes for one of this type: it has the tag, and the value when asked for it. */
    function scalar(type) {
        var members = {
            toString: toText,
            valueOf: function () { return native.toPrimitive(this, 'number'); },
        };
        members[Symbol.toPrimitive] = toPrimitive;
        members[Symbol.toStringTag] = type.name;
        return derive(type.prototype, members);
    }

    // ---- Collections

    function forEach(action, receiver) {
        var self = this;
        native.forEach(self, function (item, index) { action.call(receiver, item, index, self); });
    }

    function iterate() {
        var list = native.listBehind(this);
        var iterator = list ? null : native.iterate(this);
        var position = 0;
        function next() {
            if (iterator) return native.next(iterator);
            return position < list.length ? [list[position++]] : undefined;
        }
        return {
            next: function () {
                var item = next();
                return item ? {done: false, value: item[0]} : {done: true, value: undefined};
            },
        };
    }

    /** Its object keeps the iterator from which a set is read by position. Nobody else may use it meanwhile. */
    function readSet(set, index) {
        var place = native.exchangePlace(set);
        var length = set.size;
        var isValid = place && place.length === length &&
            (place.index < index || place.index === index && set.contains(place.item));
        if (!isValid) place = {iterator: native.iterate(set), index: -1, length: length};
        for (; place.index < index; ++place.index) place.item = (native.next(place.iterator) || [])[0];
        native.exchangePlace(set, place);
        return place.item;
    }

    function toKey(item) { return item === undefined ? item : String(item); }

    function compareTexts(a, b) { return a < b ? -1 : Number(a > b); }

    /** The positions of the items in sorted order, with undefined ones last. Equal items keep theirs. */
    function sortedPositions(items, compare) {
        var all = items.map(function (item, index) { return index; });
        var from = all.filter(function (position) { return items[position] !== undefined; });
        var rest = all.filter(function (position) { return items[position] === undefined; });
        var count = from.length;
        for (var width = 1, to = []; width < count; width *= 2) {
            for (var at = 0; at < count;) {
                var left = at, middle = Math.min(at + width, count);
                var right = middle, end = Math.min(middle + width, count);
                while (left < middle && right < end)
                    to[at++] = compare(items[from[left]], items[from[right]]) > 0 ? from[right++] : from[left++];
                while (left < middle) to[at++] = from[left++];
                while (right < end) to[at++] = from[right++];
            }
            var sorted = to;
            to = from;
            from = sorted;
        }
        return from.concat(rest);
    }

    // A list changes in one step, so that other threads may use it meanwhile. Other sequences are left to the methods of
    // an array.
    var list = {
        push: native.push,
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
            var keys = compare ? items : items.map(toKey);
            native.rearrange(this, before, sortedPositions(keys, compare || compareTexts));
            return this;
        },
    };

    list[Symbol.iterator] = iterate;

    // The interpreter's own would go on to where the function has removed the items.
    ['every', 'filter', 'forEach', 'map', 'some'].forEach(function (name) {
        list[name] = function (action, receiver) {
            var self = native.listBehind(this) || this;
            return [][name].call(self, function (item, index) {
                return index < self.length ? action.call(receiver, item, index, self) : name === 'every' || undefined;
            });
        };
    });

    var visit = list.forEach;
    list.forEach = function (action, receiver) {
        (native.listBehind(this) ? visit : forEach).call(this, action, receiver);
    };

    var set = {forEach: forEach};
    set[Symbol.iterator] = iterate;

    // ---- Anything else

    var callable = {
        callWithNamed: function (named) { return native.callByNames(this, named); },
        toString: toText,
        toJSON: function () {},
    };
    callable[Symbol.hasInstance] = function (value) { return native.isInstance(this, value); };

    // A tag of its own tells libraries that the object is not made of its properties.
    var object = {toString: toText, valueOf: function () { return this; }};
    object[Symbol.toPrimitive] = toPrimitive;
    object[Symbol.toStringTag] = 'quor.Object';
    object = derive(Object.prototype, object);

    var map = {forEach: forEach, toString: toText};
    map[Symbol.iterator] = iterate;

    var prototypes = [
        object, derive(object, set), derive(Object.prototype, map), derive(Array.prototype, list),
        derive(Array.prototype, set), derive(Function.prototype, callable),
    ].concat([Date, Number, String, Boolean].map(scalar));

    // ---- Built-in functions that a proxy has no trap for

    function replace(holder, isMethod, functions) {
        Object.keys(functions).forEach(function (name) {
            var either = native.either(holder[name], functions[name], isMethod);
            Object.defineProperty(holder, name, {value: either, writable: true, configurable: true});
        });
    }

    function isFrozen(object) { return native.isFrozen(object); }

    function isExtensible(object) { return !isFrozen(object); }

    // The only property of its own that an array does not enumerate.
    function isLength(object, key) { return key === 'length' && Array.isArray(object); }

    function isData(object, key) { return typeof key !== 'symbol' && native.hasOwn(object, String(key)); }

    /** The object that holds the property if only scripts see it. */
    function hiddenHolder(object, key) {
        var hidden = native.hiddenProperties(object);
        return hidden && key in hidden ? hidden : undefined;
    }

    function describe(object, key) {
        var hidden = hiddenHolder(object, key);
        if (hidden) return Object.getOwnPropertyDescriptor(hidden, key);
        var isItem = isData(object, key);
        if (!isItem && !isLength(object, key)) return undefined;
        var canChange = !isFrozen(object);
        return {value: object[key], writable: canChange, enumerable: isItem, configurable: isItem && canChange};
    }

    function define(object, key, descriptor) {
        var isItem = isData(object, key);
        if (!('value' in descriptor) || isItem && descriptor.enumerable === false)
            throw new TypeError('A property of this object is nothing but its value.');
        if (isItem || isLength(object, key) || descriptor.enumerable && typeof key !== 'symbol') {
            var hidden = hiddenHolder(object, key);
            if (hidden) delete hidden[key];
            object[key] = descriptor.value;
        } else if (isFrozen(object)) {
            throw new TypeError('This object is frozen.');
        } else {
            Object.defineProperty(native.hiddenProperties(object, true), key, descriptor);
        }
        return object;
    }

    function refuse() { throw new TypeError('This object can only be frozen.'); }

    /** An object that inherits the data of one of the runtime's, unless that is an array. */
    function create(object, descriptors) {
        var view = Object.create(Object.getPrototypeOf(object));
        (Array.isArray(object) ? [] : Object.keys(object)).forEach(function (key) {
            Object.defineProperty(view, key, {
                get: function () { return object[key]; },
                set: function (value) {
                    var own = {value: value, writable: true, enumerable: true, configurable: true};
                    Object.defineProperty(this, key, own);
                },
                enumerable: true,
            });
        });
        return Object.create(view, descriptors);
    }

    replace(Object.prototype, true, {
        hasOwnProperty: function (key) {
            return Boolean(hiddenHolder(this, key)) || isData(this, key) || isLength(this, key);
        },
        propertyIsEnumerable: function (key) { return (describe(this, key) || {enumerable: false}).enumerable; },
    });
    Object.defineProperty(Array, 'isArray', {value: native.isArray, writable: true, configurable: true});
    replace(Reflect, false, {
        getOwnPropertyDescriptor: describe,
        defineProperty: function (object, key, descriptor) { return Boolean(define(object, key, descriptor)); },
        isExtensible: isExtensible,
        preventExtensions: refuse,
        setPrototypeOf: refuse,
    });
    replace(Object, false, {
        create: create,
        getOwnPropertyDescriptor: describe,
        defineProperties: function (object, descriptors) {
            Object.keys(descriptors).forEach(function (key) { define(object, key, descriptors[key]); });
            return object;
        },
        defineProperty: define,
        freeze: function (object) {
            native.freeze(object);
            return object;
        },
        isExtensible: isExtensible,
        isFrozen: isFrozen,
        isSealed: isFrozen,
        preventExtensions: refuse,
        seal: refuse,
        setPrototypeOf: refuse,
    });

    // These read what only JavaScript's own dates and boxed values have inside.
    [Date, Number, String, Boolean].forEach(function (type) {
        var methods = {};
        Object.getOwnPropertyNames(type.prototype).forEach(function (name) {
            var method = type.prototype[name];
            if (type === String ? !/^(toString|valueOf)$/.test(name) : /^(constructor|set.*)$/.test(name)) return;
            methods[name] = function () {
                var passes = Object.prototype.toString.call(this) === '[object ' + type.name + ']';
                return method.apply(passes ? new type(this.valueOf()) : this, arguments);
            };
        });
        replace(type.prototype, true, methods);
    });

    // ---- The console

    function printer(print) { return function () { print([].map.call(arguments, String).join(' ')); }; }

    global.console = {log: printer(native.print), warn: printer(native.printError), error: printer(native.printError)};

    return [prototypes, readSet];
})
)javascript";

/// Of one shape: what its objects inherit, and what passes for their prototype.
struct Prototype {
    void* inherited;
    void* shown;
};

Prototype g_prototypes[10];
void* g_set_reader;

/// The object is `this`, or else the first argument.
duk_ret_t run_operation(duk_context* context) {
    duk_push_this(context);
    if (value_at(context, -1)) {
        duk_insert(context, 0);
    } else {
        duk_pop(context);
    }
    if (!value_at(context, 0)) return duk_type_error(context, "This function is for objects of the runtime.");
    return run(context, prelude_operations()[duk_get_current_magic(context)].operation, 1);
}

template <void (*kPrint)(std::span<Any const>)>
duk_ret_t print_line(duk_context* context) {
    auto const print = [](Any const&, Arguments texts) -> PlainValue { return kPrint(texts), PlainValue(); };
    return run(context, print, 0);
}

/// Takes a lazy value for what its result is.
duk_ret_t tell_array(duk_context* context) {
    Any const* const value = value_at(context, 0);
    if (value && value->is(internal::object_kind::computed)) {
        auto const has_array = [](Any const& self, Arguments) -> PlainValue {
            return {is_array(shape_of(internal::unwrap(self)))};
        };
        return run(context, has_array, 1);
    }
    duk_push_boolean(context, duk_is_array(context, 0));
    return 1;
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
    {"isArray", tell_array, 1},
    {"print", print_line<internal::print_impl>, 1},
    {"printError", print_line<internal::print_error_impl>, 1},
    {nullptr, nullptr, 0},
};

void push_native_functions(duk_context* context) {
    duk_push_object(context);
    duk_put_function_list(context, -1, kFunctions);
    for (duk_int_t number = 0; auto const& [name, operation] : prelude_operations()) {
        duk_push_c_function(context, run_operation, DUK_VARARGS);
        duk_set_magic(context, -1, number++);
        duk_put_prop_string(context, -2, name);
    }
}

}  // namespace

void run_prelude(duk_context* context) {
    // Growing it later would throw through the interpreter.
    g_replaced->reserve(100);
    duk_eval_string(context, kSource);
    push_native_functions(context);
    duk_push_global_object(context);
    duk_call(context, 2);
    duk_get_prop_index(context, -1, 1);
    g_set_reader = keep(context);
    duk_get_prop_index(context, -1, 0);
    for (duk_uarridx_t shape = 0; auto& [inherited, shown] : g_prototypes) {
        duk_get_prop_index(context, -1, shape);
        // Most objects pass for one of JavaScript's own.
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

}  // namespace kestrimor::javascript
