/**
 * What a script sees of the runtime's objects, beside what the traps of their proxies do. Runs once, before any script.
 * Gets the functions of `prelude.cpp` and `prelude_operations`, and the global object. Returns the prototypes, in the
 * order of `Shape`, the function that reads the items of a set, and what each scope inherits.
 */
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

    function toNumeral(radix) {
        return radix === undefined || radix === 10 ? toText.call(this) : Number(this).toString(radix);
    }

    function toPrimitive(hint) { return native.toPrimitive(this, hint); }

    /** As JavaScript itself does for an object without `Symbol.toPrimitive`. */
    function byItsMethods(hint) {
        var names = hint === 'string' ? ['toString', 'valueOf'] : ['valueOf', 'toString'];
        for (var i = 0; i < names.length; ++i) {
            var method = this[names[i]] === Object.prototype.toString ? toText : this[names[i]];
            var value = typeof method === 'function' ? method.call(this) : this;
            if (value !== Object(value)) return value;
        }
        throw new TypeError('coercion to primitive failed');
    }

    /** What an object inherits that passes for a date, a boxed number or the like. */
    function scalar(type) {
        var members = {
            toString: type === Number ? toNumeral : toText,
            valueOf: function () { return native.toPrimitive(this, 'number'); },
        };
        members[Symbol.toPrimitive] = toPrimitive;
        members[Symbol.toStringTag] = type.name;
        return derive(type.prototype, members);
    }

    // ---- Collections

    function forEach(action, receiver) {
        var iterator = native.iterate(this), next = native.next;
        for (var index = 0, item; (item = next(iterator)); ++index) action.call(receiver, item[0], index, this);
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

    /**
     * The set's item at the index. The set keeps an iterator, with which a loop over the indexes goes on. It is taken
     * from there while it is used, as another thread may read the set meanwhile.
     */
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

    // A list changes in one step, so that other threads may use it meanwhile. The methods of an array do the rest.
    var list = {
        push: native.push,
        pop: function (index) { return arguments.length === 0 ? native.pop(this) : native.pop(this, index); },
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
        reverse: function () { return native.reverse(this) ? this : [].reverse.call(this); },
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

    // Those of the interpreter would also visit indexes whose items the function has removed.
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
    callable[Symbol.toPrimitive] = function (hint) {
        // A class also has the methods of its objects.
        return native.isClass(this) ? toText.call(this) : byItsMethods.call(this, hint);
    };
    callable[Symbol.hasInstance] = function (value) { return native.isInstance(this, value); };

    // A tag of its own tells libraries that the object is not made of its properties.
    var object = {toString: toText, valueOf: function () { return this; }};
    object[Symbol.toPrimitive] = toPrimitive;
    object[Symbol.toStringTag] = 'quor.Object';
    object = derive(Object.prototype, object);

    // It inherits no `toString` but a plain object's: libraries compare others by that text, where numbers lose digits.
    var map = {forEach: forEach};
    map[Symbol.toPrimitive] = byItsMethods;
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

    /** What assigns an inherited property: the object gets one of its own. */
    function giveOwn(key) {
        return function (value) {
            Object.defineProperty(this, key, {value: value, writable: true, enumerable: true, configurable: true});
        };
    }

    /** An object that inherits the data of one of the runtime's, unless that is an array. */
    function create(object, descriptors) {
        var view = Object.create(Object.getPrototypeOf(object));
        (Array.isArray(object) ? [] : Object.keys(object)).forEach(function (key) {
            Object.defineProperty(view, key, {
                get: function () { return object[key]; },
                set: giveOwn(key),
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
    replace(Array, false, {isArray: native.isArray});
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

    // ---- Globals

    // An evaluation's scope inherits it, and so finds itself, whatever a polyfill makes of the global object's own.
    var scope = Object.create(global, {
        globalThis: {get: function () { return this; }, set: giveOwn('globalThis'), configurable: true},
    });

    function printer(print) { return function () { print([].map.call(arguments, String).join(' ')); }; }

    global.console = {log: printer(native.print), warn: printer(native.printError), error: printer(native.printError)};

    return [prototypes, readSet, scope];
})
