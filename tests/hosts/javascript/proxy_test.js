// What a script sees of the runtime. Run it with kestrimor_javascript.

function check(actual, expected) {
    if (JSON.stringify(actual) !== JSON.stringify(expected))
        throw new Error(JSON.stringify(actual) + ' is not ' + JSON.stringify(expected));
}

function failureOf(action) {
    try {
        action();
    } catch (exception) {
        return exception;
    }
    throw new Error('Nothing was thrown by ' + action);
}

function newList(items) {
    var list = quor.List(quor.Any)();
    list.extend(items);
    return list;
}

/** Calls the action from within the runtime. */
function callFromRuntime(action) { newList([1]).removeIf(action); }

/** An empty list of a new class, which has these methods in place of its parent's. */
function newDerived(parent, methods) {
    return quor.defclass(['Derived', [9, parent], [20, parent, 'swap'], [23, parent].concat(methods || [])])();
}

function newMap(entries) {
    var map = quor.HashMap(quor.String, quor.Any)();
    Object.keys(entries).forEach(function (name) { map.set(name, entries[name]); });
    return map;
}

var seed = 1;

/** The same numbers in every run, from 0 up to the limit. */
function random(limit) {
    seed = seed * 16807 % 2147483647;
    return seed % limit;
}

var tests = {
    aListIsSharedAndBehavesLikeAList: function () {
        var items = newList([1, null, 3]);
        items[2] = 'c';
        var seen = [];
        items.forEach(function (item, index) { seen.push([index, item]); });
        check([items.length, items[0], seen], [3, 1, [[0, 1], [1, null], [2, 'c']]]);
        check([String(newList([1, newList([2, null])])), quor.display(items)], ['1,2,', "<List<Any> [1,none,'c']>"]);
        check([typeof items, typeof quor.List], ['object', 'function']);
    },

    aListHasTheMethodsOfAnArray: function () {
        var items = newList([5, 1, 4]);
        check([items.push(2), items.shift(), items.splice(1, 1), items.sort()], [4, 5, [4], [1, 2]]);
        check([items.map(String), items.concat(3), Math.max.apply(null, items)], [['1', '2'], [1, 2, 3], 2]);
        check(newList(['v', undefined, 'u', null]).sort().map(String), ['null', 'u', 'v', 'undefined']);
        failureOf(function () { items.push.call(quor.print); });
    },

    sequencesFollowAnArrayThroughRandomSteps: function () {
        var sequences = [
            newList([]), quor.JsonArray(), quor.List(quor.Union(quor.Float, quor.String))(),
            kestrimor.ValueArray.tryFrom([]), newDerived(quor.List(quor.Any)),
        ];
        var steps = [
            function (it, n) { return it.push(n, 'b' + n); },
            function (it, n) { return it.unshift('a' + n, n / 8 + 0.01); },
            function (it) { return it.shift(); },
            function (it, n) { return it.splice(n % 7 - 3, n % 3, n, 'new'); },
            function (it, n) { return it.splice(n % 9); },
            function (it) { return it.sort().length; },
            function (it) { return it.sort(function (a, b) { return String(a) < String(b) ? 1 : -1; }).length; },
            function (it, n) { return it.length = Math.min(it.length, n % 20); },
            function (it, n) { return [it.indexOf(n), it.slice(1, 3), it.reverse().length, n in it]; },
            function (it, n) { return [String(it[n]), String(it[-1]), String(it.pop()), it.hasOwnProperty('length')]; },
        ];
        sequences.forEach(function (items) {
            var model = [];
            for (var round = 0; round < 600; ++round) {
                var n = random(100);
                // Pushing is the most frequent.
                var step = steps[Math.max(0, random(15) - 5)];
                check([step.call(null, items, n), items], [step.call(null, model, n), model]);
            }
        });
    },

    aRefusedItemChangesNothing: function () {
        [quor.JsonArray([1, 2, 3]), quor.List(quor.Float)([1, 2, 3]), kestrimor.ValueArray.tryFrom([1, 2, 3])].forEach(
            function (items) {
                failureOf(function () { items.splice(0, 1, 4, 5, quor.print); });
                check(items, [1, 2, 3]);
            });
    },

    whatIsAppendedWhileAnArrayChangesStays: function () {
        var items = newDerived(quor.List(quor.Any));
        items.push(1, 2, 3);
        quor.watch(items, function () { if (items.indexOf(9) < 0) items.push(9); });
        check([items.shift(), items], [1, [2, 3, 9]]);
    },

    aWatcherMayKeepAListShort: function () {
        [newList([]), newDerived(quor.List(quor.Any))].forEach(function (recent) {
            quor.watch(recent, function () { if (recent.length > 3) recent.shift(); });
            [1, 2, 3, 4, 5, 6].forEach(function (item) { recent.push(item); });
            recent.splice(2, 0, 9);
            check(recent, [5, 9, 6]);
        });
    },

    aWatcherMaySortADerivedList: function () {
        var items = newDerived(quor.List(quor.Any)), calls = 0;
        quor.watch(items, function () { ++calls; items.sort(function (a, b) { return a < b ? -1 : 1; }); });
        [2.5, 2.5, 13, 13, 8].forEach(function (item) { items.push(item); });
        // Sorting what is sorted tells nobody, even if equal items change places.
        check([items, calls < 20], [[2.5, 2.5, 8, 13, 13], true]);
    },

    aJsonArrayChangesInOneStep: function () {
        var items = quor.JsonArray([1, 2, 3]), seen = [];
        quor.watch(items, function () { seen.push(JSON.stringify(items)); });
        check([items.shift(), items.unshift([4], 5), items.splice(1, 2, 6), items.pop()], [1, 4, [5, 2], 3]);
        check([items.reverse()[0], items.sort()[0]], [6, 6]);
        check(seen, ['[2,3]', '[[4],5,2,3]', '[[4],6,3]', '[[4],6]', '[6,[4]]', '[6,[4]]']);
        check(Object.freeze(quor.JsonArray([1])).sort(), [1]);
    },

    aDerivedListChangesByItsOwnMethods: function () {
        function append(self, item) { throw new Error('No ' + item); }
        var prices = newDerived(quor.List(quor.Float), [append]);
        prices.extend(quor.List(quor.Float)([3, 1, 2]));
        check(failureOf(function () { prices.unshift(0.5); }).message, 'No 2');
        check(prices.sort(), [1, 2, 3]);
        var closed = newDerived(quor.List(quor.Any));
        closed.push(1);
        quor.insert_method(closed, 'append', append);
        check(failureOf(function () { closed.unshift(0); }).message, 'No 1');

        var Items = quor.List(quor.Any);
        var cents = newDerived(Items, [
            function at(self, index) { return Items.at(self, index) / 100; },
            function set(self, index, item) { return Items.set(self, index, item * 100); },
        ]);
        cents.extend([300, 100, 200]);
        check(cents.sort().map(String), ['1', '2', '3']);
        check([cents.shift(), cents.map(String)], [1, ['2', '3']]);
        var labels = newDerived(Items, [function at(self, index) { return 'No. ' + Items.at(self, index); }]);
        labels.push(1, 2);
        check([labels.shift(), labels.map(String)], [1, ['No. 2']]);

        var queue = quor.defclass(['Queue', [9, Items], [20, Items, 'swap', 'pop']])();
        queue.push(new Error('late'), 2);
        check(failureOf(function () { queue.pop(); }).message, 'Queue: Method not found: pop');
        check([queue.shift().message, queue], ['Error: late', [2]]);
    },

    aWholeNumberServesAsAFloat: function () {
        var Float = quor.Float;
        var items = quor.List(Float)([0]);
        items[0] = 1;
        items.push(2);
        items.append(3);
        items.appendAt(0, 4);
        items.set(1, 5);
        check(items.reverse(), [3, 2, 5, 4]);
        var prices = quor.HashMap(quor.String, Float)({a: 1});
        prices.b = 2;
        prices.set('c', 3);
        prices.extend({d: 4});
        check([prices, quor.HashMap(quor.Integer, Float)([[0, 2]])], [{a: 1, b: 2, c: 3, d: 4}, {0: 2}]);
        var sizes = quor.HashSet(Float)([1]);
        sizes.insert(2);
        sizes.extend([3]);
        check([sizes.remove(2), sizes.contains(2), sizes.length], [true, false, 2]);

        // But it stays an Integer where that is allowed.
        var either = quor.List(quor.Union(Float, quor.Integer))([1]);
        either.push(2);
        either.append(3);
        check(quor.List(quor.Integer)(either), [1, 2, 3]);
    },

    aMapFollowsAnObjectThroughRandomSteps: function () {
        var entries = newMap({});
        var model = {};
        var names = ['values', 'keys', 'set', 'call', 'length', 'size', 'forEach', 'hasOwnProperty', '7', '-1', 'é😀', ''];
        var own = Object.prototype.hasOwnProperty;
        var steps = [
            function (it, name, n) { return it[name] = n; },
            function (it, name, n) { return Object.defineProperty(it, name, {
                value: n, writable: true, enumerable: true, configurable: true})[name]; },
            function (it, name) { return delete it[name]; },
            function (it, name) { return [own.call(it, name), Object.getOwnPropertyDescriptor(it, name)]; },
            function (it, name) { return own.call(it, name) ? [it[name], name in it] : null; },
        ];
        for (var round = 0; round < 600; ++round) {
            var name = names[random(names.length)];
            var step = steps[random(steps.length)];
            check(step(entries, name, round), step(model, name, round));
            check([Object.keys(entries).sort(), Object.assign({}, entries)], [Object.keys(model).sort(), model]);
        }
    },

    aMapsEntriesAreItsPropertiesAndItsMembersAreInherited: function () {
        var names = newMap({one: 1});
        check([names.one, names.none, 'none' in names, names.length, names.size], [1, undefined, false, undefined, 1]);
        check([Object.getPrototypeOf(names) === Object.prototype, names.hasOwnProperty('length')], [true, false]);
        check([names.get('one'), 'get' in names, names.hasOwnProperty('get'), names.keys], [1, true, false, ['one']]);

        var row = quor.HashMap(quor.Union(quor.Integer, quor.String), quor.Any)();
        row.set(0, 'first');
        row.set('0', 'named');
        row.set('2024', 'a column');
        row.set('1', 'a column, too');
        row.set(1, 'second');
        check([row[0], row[1], row['1']], ['first', 'second', 'a column, too']);
        check([row, Object.assign({}, row)], [{0: 'named', 1: 'a column, too', 2024: 'a column'}, row]);
    },

    anEntryIsFoundByTheNameOfItsKey: function () {
        var own = Object.prototype.hasOwnProperty;
        [
            [true, 'true'], [0.1 + 0.2, '0.30000000000000004'], [1.5e-7, '1.5e-7'], [quor.Decimal('1.25'), '1.25'],
            [quor.Date(2024, 1, 31), '2024-01-31'], [quor.Duration(1500000000), 'PT1.5S'], [quor.Ordering.LESS, 'LESS'],
            [quor.Tuple.make(1, 'b'), '1,b'],
        ].forEach(function (row) {
            var key = row[0], name = row[1], copy = {};
            var entries = quor.HashMap()();
            check([name in entries, entries[key]], [false, undefined]);
            entries.set(key, 1);
            copy[name] = 1;
            check([entries, Object.assign({}, entries), entries[key]], [copy, copy, 1]);
            check([name in entries, own.call(entries, name), own.call(entries, 'other')], [true, true, false]);
            entries[name] = 2;
            check([entries.get(key), entries.size], [2, 1]);

            // A text with the same name hides the key.
            entries.set(name, 3);
            copy[name] = 3;
            check([Object.keys(entries), entries, entries.size], [[name], copy, 2]);
            check([delete entries[name], entries[name], delete entries[name], entries.size], [true, 2, true, 0]);
        });

        var entries = quor.HashMap()();
        var others = quor.HashMap()();
        entries.set(true, 1);
        others.set(0.5, 2);
        check([entries.true, others[0.5]], [1, 2]);
        entries.swap(others);
        check([entries.true, entries[0.5], others.true], [undefined, 2, 1]);

        // Of several keys with one name the last one counts, as in a copy.
        for (var day = 10; day < 30; ++day) {
            entries.set(quor.Date(2024, 1, day), 'date');
            entries.set(quor.Tuple.make(quor.Date(2024, 1, day)), 'tuple');
            check(entries['2024-01-' + day], 'tuple');
        }
    },

    onlyACollectionHasEntries: function () {
        var Counter = quor.defclass(['Counter', [10, 'count'], [18,
            function __init__(self, count) { self.set(count); },
            function get(self) { return quor.field_value_of(self, 'count'); },
            function set(self, count) { quor.set_field_value(self, 'count', count); },
            function call(self, name) { return 'calling ' + name; },
        ]]);
        var counter = Counter(4);
        failureOf(function () { counter.label = 'apples'; });
        failureOf(function () { counter[1] = 'apples'; });
        check([counter.get(), counter.label, counter[1], counter.call('Ann')], [4, undefined, undefined, 'calling Ann']);
    },

    aMissingIteratorIsNamed: function () {
        var parent = quor.I_Iterable(quor.Any);
        var Forgetful = quor.defclass(['Forgetful', [9, parent], [23, parent, function iter(self) {}]]);
        check(failureOf(function () { Forgetful().forEach(check); }).message.indexOf("'I_Iterator'") > 0, true);
    },

    aPropertyIsSetWithoutBeingRead: function () {
        function read() { throw new Error('not yet'); }
        function write(self, value) { quor.set_field_value(self, 'kept', value); }
        var Late = quor.defclass(['Late', [10, 'kept'], [27, quor.Tuple.make('value', quor.Property(read, write))]]);
        var late = Late();
        late.value = 5;
        check([quor.field_value_of(late, 'kept'), 'value' in late], [5, true]);
    },

    aMethodIsAskedForOnce: function () {
        var names = [];
        function find(self, name) { return name; }
        var Finder = quor.defclass(['Finder', [18, function __method__(self, name) {
            names.push(name);
            return find;
        }]]);
        check([Finder().greet('Ada'), names], ['Ada', ['greet']]);
    },

    aClassIsShownByItsName: function () {
        var Clicked = quor.defclass(['Clicked', [9, quor.Signal], [18, function toString(self) { return 'a click'; }]]);
        check([quor.class_of('abc'), Clicked, Clicked()].map(String), ['<class String>', '<class Clicked>', 'a click']);
    },

    anObjectMayPresentItselfAsAnother: function () {
        var presented = quor.Property(function (self) { return quor.Integer; });
        var Wrapper = quor.defclass(['Wrapper', [10, 'content'], [27, quor.Tuple.make('__class__', presented)]]);
        check(quor.class_of(Wrapper()) == quor.Integer, true);
    },

    membersAndItemsAreFound: function () {
        check(['List' in quor, 'nothing' in quor, 0 in newList([1]), 1 in newList([1]), 'append' in newList([])],
              [true, false, true, false, true]);
        check([Object.keys(newList([5, 6])), Object.keys(quor.display)], [['0', '1'], []]);
        check(Object.getOwnPropertyNames(quor.display).indexOf('name') >= 0, true);
        check(delete newList([1, 2])[0], false);
        check([newList([]) instanceof quor.List, 5 instanceof quor.List], [true, false]);
    },

    forEachGivesWhatAnArrayGives: function () {
        var items = newList(['a']);
        var receiver = {};
        items.forEach(function (item, index, all) {
            check([item, index, all === items, this === receiver], ['a', 0, true, true]);
        }, receiver);

        // What the function removes is not visited.
        [newList([1, 2, 3, 4]), [1, 2, 3, 4]].forEach(function (all) {
            var seen = all.filter(function (item) { return item === 1 ? all.splice(1, 2) : true; });
            check([seen, all], [[1, 4], [1, 4]]);
            check(all.map(function (item) { return all.pop() && item; }), [1, undefined]);
        });
    },

    aSetIsAnArrayThatOnlyItsOwnMethodsChange: function () {
        var numbers = quor.HashSet(quor.Integer)([3, 1, 2]);
        check([numbers.length, numbers[1], numbers[1], numbers[0], numbers[3], 2 in numbers],
              [3, 1, 1, 3, undefined, true]);
        check([Array.isArray(numbers), numbers.map(String), [].slice.call(numbers, 1)],
              [true, ['3', '1', '2'], [1, 2]]);
        check([delete numbers[2], Object.keys(numbers), String(numbers)], [false, ['0', '1', '2'], '3,1,2']);
        while (numbers.length) numbers.remove(numbers[0]);
        check(numbers, []);
    },

    whatStandsForAPlainValuePassesForIt: function () {
        var tagOf = Object.prototype.toString;
        [
            [quor.Date(2024, 1, 31), '[object Date]', Date.UTC(2024, 0, 31), '2024-01-31'],
            [quor.Time(10, 30, 0), '[object String]', '10:30:00', '10:30:00'],
            [newList([new Date(5)])[0], '[object Date]', 5, '1970-01-01T00:00:00.005+00:00'],
            [quor.Duration(1500000000), '[object Number]', 1500, 'PT1.5S'],
            [quor.Decimal('1.25'), '[object Number]', 1.25, '1.25'],
            [quor.Ordering.LESS, '[object Number]', -1, 'LESS'],
            [kestrimor.Value('Ada'), '[object String]', 'Ada', 'Ada'],
            [kestrimor.Value(true), '[object Boolean]', true, 'true'],
            [quor.Lazy(function () { return new Date(5); }), '[object Date]', 5, '1970-01-01T00:00:00.005+00:00'],
        ].forEach(function (row) {
            check([tagOf.call(row[0]), row[0].valueOf(), String(row[0]), typeof row[0]],
                  [row[1], row[2], row[3], 'object']);
        });
        var day = quor.Date(2024, 1, 31);
        check([day instanceof Date, day < new Date(), day < '2025', Date.prototype.getUTCDate.call(day)],
              [true, true, false, 31]);
        var time = quor.Time(12, 30, 0);
        check([time < '13:00:00', time > '13:00:00', time < quor.Time(12, 30, 0, 1), time == '12:30:00', time.length],
              [true, false, true, true, 8]);
        check([new Date(day).getTime(), day.getTime(), quor.Date(2024, 2, 1) - day], [+day, +day, 864e5]);
        check([kestrimor.Value('Ada').toUpperCase(), quor.Decimal('1.25').toFixed(1), quor.Decimal('1.25') + 1],
              ['ADA', '1.3', 2.25]);
        check({owner: kestrimor.Value('Ada'), print: quor.print}, {owner: 'Ada'});
        check([kestrimor.Value(5).length, kestrimor.Value('Ada').length], [undefined, 3]);
        check([kestrimor.Value(255).toString(), kestrimor.Value(255).toString(16)], ['255', 'ff']);
        failureOf(function () { day.setHours(1); });
        failureOf(function () { Date.prototype.getTime.call(newMap({})); });
    },

    aLazyCollectionPassesForItsResult: function () {
        function lazy(result) { return quor.Lazy(function () { return result; }); }
        [lazy(newList([1])), lazy(quor.HashSet(quor.Integer)([1]))].forEach(function (items) {
            check([Array.isArray(items), Object.prototype.toString.call(items)], [true, '[object Array]']);
        });
        var entries = lazy(newMap({a: 1}));
        check([Array.isArray(entries), Object.prototype.toString.call(entries), Object.create(entries).a],
              [false, '[object Object]', 1]);
        check(Object.getPrototypeOf(entries) === Object.prototype, true);
        var seen = [];
        lazy(newList([1, 2, 3])).forEach(function (item, index, all) { seen.push(item, all.pop()); });
        check(seen, [1, 3, 2, 2]);
    },

    onlyDataIsEnumerable: function () {
        var db = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM);
        check([Object.keys(db), Object.prototype.toString.call(db), db.valueOf() === db],
              [[], '[object quor.Object]', true]);
        check(Object.getOwnPropertyNames(db).indexOf('sqlSelect') >= 0, true);

        db.create();
        var settings = db.createKeyValue('settings');
        settings.insert('owner', 'Ada');
        check([settings.owner, settings.missing, Object.keys(settings)], ['Ada', undefined, []]);
        check(['owner' in settings, settings.hasOwnProperty('owner'), 'missing' in settings], [true, true, false]);
        failureOf(function () { delete settings.owner; });
        settings.insert('1001', 'Bob');
        settings.insert(7, 'Cy');
        check(['1001' in settings, settings['1001'], '7' in settings, settings[7], '8' in settings],
              [true, 'Bob', true, 'Cy', false]);
        settings.upsert('ann', {visits: 1, tags: ['a']});
        check([settings.get('ann').visits, settings.get('ann').missing], [1, undefined]);
        check([Object.assign({}, settings.get('ann')), 'tags' in settings.get('ann')], [{visits: 1, tags: ['a']}, true]);
        failureOf(function () { settings.get('ann').tags.push('b'); });
        settings.upsert('column', {isNull: true, type: 'TEXT'});
        var column = settings.get('column');
        check([column.isNull, column.type, column.toScriptValue().isNull], [false, 'TEXT', true]);
        failureOf(function () { column.isNull = true; });
        failureOf(function () { Object.keys(column); });
        [function (ann) { ann.visits = 2; }, function (ann) { delete ann.visits; }].forEach(function (change) {
            check(failureOf(function () { change(settings.get('ann')); }).message.indexOf('toScriptValue()') > 0, true);
        });
        check(Object.prototype.toString.call(newMap({})), '[object Object]');
        // Libraries compare objects with another `toString` by their texts, where numbers lose digits.
        check([newMap({}).toString === Object.prototype.toString, String(newMap({a: 1}))],
              [true, "<HashMap<String, Any> {'a':1}>"]);
        check(String(quor.JsonObject.fromString('{}')), '{}');
        var five = newMap({toString: null, valueOf: function () { return 5; }});
        check([String(five), five + 1], ['5', 6]);
    },

    whatIsHiddenOrUnderASymbolStaysInJavaScript: function () {
        var symbol = Symbol('mark');
        [newMap({a: 1}), {a: 1}].forEach(function (entries) {
            Object.defineProperty(entries, 'hidden', {value: 2, writable: true});
            entries.hidden = 3;
            entries[symbol] = 4;
            check([entries.hidden, entries[symbol], 'hidden' in entries, entries.hasOwnProperty(symbol)],
                  [3, 4, true, true]);
            check([entries, Object.keys(entries), Object.getOwnPropertyNames(entries)],
                  [{a: 1}, ['a'], ['a', 'hidden']]);
            check(Object.getOwnPropertyDescriptor(entries, 'hidden'),
                  {value: 3, writable: true, enumerable: false, configurable: false});
            check([delete entries[symbol], symbol in entries], [true, false]);
            Object.defineProperty(entries, 'a', {value: 5});
            check(entries, {a: 5});
            Object.defineProperty(entries, 'later', {value: 6, configurable: true});
            Object.defineProperty(entries, 'later', {value: 7, configurable: true, enumerable: true});
            check(entries, {a: 5, later: 7});
        });
        check(newMap({a: 1}).size, 1);
        failureOf(function () { Object.defineProperty(newMap({a: 1}), 'a', {value: 1, enumerable: false}); });
    },

    anObjectInheritsTheDataOfAMap: function () {
        var settings = newMap({colour: 'red', size: 1});
        var own = Object.create(settings);
        own.size = 2;
        settings.colour = 'blue';
        check([own.colour, own.size, settings.size, Object.keys(own)], ['blue', 2, 1, ['size']]);
    },

    whatAnObjectCannotDoIsRefused: function () {
        check(failureOf(function () { Object.defineProperty(newMap({}), 'a', {get: String}); }) instanceof TypeError, true);
        check(failureOf(function () { Object.seal(newMap({})); }) instanceof TypeError, true);
        check(failureOf(function () { newList([]).length = 1; }).message, 'A list can only be made shorter by its length.');
        var frozen = Object.freeze(newMap({a: 1}));
        failureOf(function () { frozen.b = 2; });
        check([delete frozen.a, frozen], [false, {a: 1}]);
        check([Object.isFrozen, Object.isSealed, Object.isExtensible].map(function (ask) { return [ask(frozen), ask(newMap({}))]; }),
              [[true, false], [true, false], [false, true]]);
        failureOf(function () { newList([1])[-1] = 2; });
    },

    argumentsHaveNames: function () {
        var db = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM);
        db.create();
        db.sqlExecute.callWithNamed({query: 'CREATE TABLE notes(text TEXT)'});
        var field = db.table('notes').field;
        check([field.callWithNamed({name: 'text'}).name, field.callWithNamed({index: 1}).name], ['text', 'text']);
        check(/no other parameters of these names$/.test(failureOf(function () { field.callWithNamed({nam: 'text'}); }).message),
              true);

        check([String(quor.Decimal()), /got 'none'/.test(failureOf(function () { quor.Decimal(undefined); }).message)],
              ['0', true]);
        // An undefined one takes its default.
        db.sqlExecute("INSERT INTO notes VALUES ('a')");
        var found = db.sqlSelect('SELECT * FROM notes WHERE text = ?', undefined, undefined, undefined, ['a']);
        check([found.length, newList([5, 6]).indexOf(6, undefined), newList([]).push(undefined)], [1, 1, 1]);
        var overloaded = quor.Multimethod.make(function () { return 0; }, function (a) { return 1; }, function (a, b) {
            newList([]).at('no number');
        }, function (a, b) { return 2; });
        check([overloaded(undefined), /no number/.test(failureOf(function () { overloaded(1, undefined); }).message)],
              [1, true]);

        // But none that a misspelt name may have given to what is called for its effect.
        var notes = db.table('notes');
        var items = newList([1]);
        [
            function () { notes.deleteAllRecords(notes.misspelt); }, function () { notes.deleteRecord(undefined); },
            function () { kestrimor.Table.deleteAllRecords(notes, undefined); }, function () { items.pop(undefined); },
        ].forEach(failureOf);
        check([db.sqlSelect('SELECT * FROM notes').length, items.pop()], [1, 1]);
        failureOf(function () { items.clear(undefined); });
        notes.deleteAllRecords();
        check(db.sqlSelect('SELECT * FROM notes').length, 0);
    },

    jsonHasWhatAnObjectStandsFor: function () {
        check(newList([newList([1]), quor.Ordering.LESS, quor.Lazy(function () { return [2]; }), {a: null}]),
              [[1], -1, [2], {a: null}]);
        check(quor.XmlDocument.fromString('<a b="1"/>'), '<a b="1"/>');
    },

    theSameObjectIsEqual: function () {
        var inner = newList([]);
        var outer = newList([inner]);
        check([outer[0] === inner, outer[0] === newList([]), quor.Ordering.LESS === quor.compare_objects(1, 2)],
              [true, false, true]);
    },

    anObjectStandsForItsPlainValue: function () {
        var lazy = quor.Lazy(function () { return 5; });
        check([lazy.evaluated, lazy + 1, lazy.evaluated, quor.Ordering.LESS < 0], [false, 6, true, true]);
        var failing = quor.Lazy(function () { throw new Error('late'); });
        [Number, Array.isArray, Object.keys, Function.call.bind(Object.prototype.toString)].forEach(function (ask) {
            check(failureOf(function () { ask(failing); }).message, 'late');
        });
    },

    propertiesAreWrittenAlsoOnAClass: function () {
        var scope = quor.EvaluationScope();
        scope.self = 5;
        quor.EvaluationScope.currentScope = scope;
        check([scope.self, quor.EvaluationScope.currentScope === scope, scope.missing], [5, true, undefined]);
        check(quor.javascript.evaluate_expr('self'), 5);
        quor.EvaluationScope.currentScope = null;
    },

    aDateBecomesADateTimeThatIsItsText: function () {
        var date = new Date(Date.UTC(2000, 11, 31, 23, 59, 58, 123));
        var moment = newList([date])[0];
        check([moment, String(moment), new Date(moment).getTime()],
              ['2000-12-31T23:59:58.123+00:00', '2000-12-31T23:59:58.123+00:00', date.getTime()]);
        check([quor.Date(2024, 1, 31), quor.Decimal('1.50')], ['2024-01-31', 1.5]);
    },

    boxedValuesAndBytesArriveAsTheValues: function () {
        var items = newList([new Number(4), new String('text'), new Boolean(false), new Uint8Array([65, 66])]);
        check([items[0], items[1], items[2], String.fromCharCode.apply(null, items[3])], [4, 'text', false, 'AB']);
        check(newList([new Float64Array([0.5, -1]), new Int8Array([-1])]), [[0.5, -1], [-1]]);
        check(failureOf(function () { newList([/x/]); }) instanceof TypeError, true);

        function Point(x) { this.x = x; }
        function Moment(text) { this.parts = /\d+/.exec(text); }
        Moment.prototype.toJSON = function () { return this.parts ? this.parts[0] : this; };
        check(newList([new Point(1), new Moment('in 2024'), new Moment('')]), [{x: 1}, '2024', {parts: null}]);
    },

    aCallableHasTheMethodsOfAFunction: function () {
        check([quor.display.call(null, 'a'), quor.display.apply(null, [1]), quor.display.bind(null, 2)()], ["'a'", '1', '2']);
    },

    aFunctionCanBeDisconnected: function () {
        var calls = 0;
        function slot() { ++calls; }
        var signal = quor.Signal();
        signal.connect(slot);
        signal();
        check(signal.connectedSlots[0] === slot, true);
        signal.disconnect(slot);
        signal();
        check([calls, signal.connectedSlots.length], [1, 0]);
    },

    aClassIsMadeOfFunctions: function () {
        function pay(self, amount) { return quor.field_value_of(self, 'payments').append(amount); }
        function greet() { return 'hello'; }
        var payments = quor.Field();
        payments.initializer = function () { return newList([]); };
        var Account = quor.defclass(['Account', [10, quor.Tuple.make('payments', payments)], [18, pay, greet]]);
        var account = new Account();
        account.pay(5);
        check([quor.field_value_of(account, 'payments'), account.greet()], [[5], 'hello']);

        var Echo = quor.defclass(['Echo', [18, function __propertyValue__(self, name) { return name; }]]);
        check([Echo().anything, newList([]).push.call(Echo())], ['anything', '__len__']);
    },

    anErrorIsAnExceptionThatHoldsIt: function () {
        var exception = failureOf(function () { callFromRuntime(function () { newList([]).at(3); }); });
        check([exception instanceof Error, exception.message], [true, 'Index out of range: 3.']);
        check(quor.kind_of(exception.error, quor.Error), true);
    },

    anErrorOfTheEngineHasItsCode: function () {
        var database = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM), constraint = 19;
        database.create();
        database.sqlExecute('CREATE TABLE t(n INTEGER NOT NULL)');
        check(failureOf(function () { database.sqlExecute('INSERT INTO t VALUES (NULL)'); }).code & 0xFF, constraint);
        check('code' in failureOf(function () { newList([]).at(3); }), false);
    },

    anExceptionComesBackAsItWas: function () {
        var error = failureOf(function () { newList([]).at(3); }).error;
        [new TypeError('mine'), {code: 42, error: error}, 'a text'].forEach(function (thrown) {
            check(failureOf(function () { callFromRuntime(function () { throw thrown; }); }) === thrown, true);
        });
        var again = failureOf(function () { callFromRuntime(function () { throw error; }); });
        check([again === error, again.error === error], [true, true]);
        check(quor.display(new TypeError('😀')), '<Error TypeError: 😀>');
    },

    noLazyValueKeepsALackOfMemory: function () {
        var isFirst = true;
        var lazy = quor.Lazy(function () {
            if (!isFirst) return 42;
            isFirst = false;
            throw new Error('alloc failed');  // As the interpreter does.
        });
        check(failureOf(function () { lazy.evaluate(); }).message, 'Allocation failed');
        check(lazy.evaluate(), 42);
    },

    anEmptyArrayThatIsCopiedRefusesWhatWouldBeLost: function () {
        var groups = newMap({}), pages = newList([]);
        var stores = [
            function (array) { groups.all = array; }, function (array) { pages[0] = array; },
            function (array) { pages.push(array); }, function (array) { pages.unshift(array); },
        ];
        stores.forEach(function (store) {
            var array = [];
            store(array);
            store(Object.freeze([]));
            check(failureOf(function () { array.push(1); }).message,
                'This array was copied when it was stored: push to the stored one.');
            array[0] = 1;
            check(array, [1]);
        });
        var own = newList([]), parameters = [];
        groups.own = own;
        quor.display(parameters);
        check([own.push(1), groups.own, parameters.push(1)], [1, [1], 1]);
    },

    whatCannotCrossIsRefused: function () {
        var cycle = [];
        cycle.push(cycle);
        check(failureOf(function () { quor.display(cycle); }).message, 'The value is nested too deeply, or holds itself.');
        check(failureOf(function () { quor.display(Symbol()); }).message, 'The runtime has no value for a JavaScript symbol.');
        check(failureOf(function () { quor.display({get a() { throw new Error('from a getter'); }}); }).message, 'from a getter');
    },

    endlessRecursionThroughTheRuntimeIsAnError: function () {
        function again() { callFromRuntime(again); }
        failureOf(again);

        // Near the end of the stack, a script is refused that might use up the rest without the runtime.
        var isDeepest = true;
        function descend() {
            try {
                callFromRuntime(descend);
            } catch (exception) {
                if (isDeepest) failureOf(function () { new RegExp(Array(20000).join('(')); });
                isDeepest = false;
            }
        }
        descend();
    },

    aFunctionEndsAnIteration: function () {
        var count = 0;
        check(quor.Generator.make(function () {
            if (++count > 2) throw quor.StopIteration;
            return count;
        }).collect(), [1, 2]);
    },

    aLoopThrowsWhatItsFunctionThrew: function () {
        check(failureOf(function () { newMap({a: 1}).forEach(function () { throw 404; }); }), 404);
    },

    anObjectEndsWithItsLastReference: function () {
        var reference;
        (function () { reference = quor.weak_ref(newList([function () {}])); })();
        check([quor.unwrap(reference), reference.missing], [null, undefined]);
    },
};

Object.keys(tests).forEach(function (name) {
    try {
        tests[name]();
    } catch (exception) {
        exception.message = name + ': ' + exception.message;
        throw exception;
    }
});
