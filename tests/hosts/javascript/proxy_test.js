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

var tests = {
    aListIsSharedAndBehavesLikeAList: function () {
        var items = newList([1, null, 3]);
        items[2] = 'c';
        var seen = [];
        items.forEach(function (item, index) { seen.push([index, item]); });
        check([items.length, items[0], seen], [3, 1, [[0, 1], [1, null], [2, 'c']]]);
        check(String(items), "<List<Any> [1,none,'c']>");
        check([typeof items, typeof quor.List], ['object', 'function']);
    },

    aListHasTheMethodsOfAnArray: function () {
        var items = newList([5, 1, 4]);
        check([items.push(2), items.shift(), items.splice(1, 1), items.sort()], [4, 5, [4], [1, 2]]);
        check([items.map(String), items.concat(3), Math.max.apply(null, items)], [['1', '2'], [1, 2, 3], 2]);
    },

    aMapIsIndexedByKey: function () {
        var names = new (quor.HashMap(quor.String, quor.Any))();
        names.one = 1;
        names['é😀'] = '😀';
        check([names.one, names['é😀'], names.none, names.length, names.size], [1, '😀', undefined, undefined, 2]);
        names[7] = names.length = 'text';
        delete names.one;
        check([Object.keys(names), names[7], names.length], [['é😀', 'length', '7'], 'text', 'text']);
    },

    membersAndItemsAreFound: function () {
        check(['List' in quor, 'nothing' in quor, 0 in newList([1]), 1 in newList([1]), 'append' in newList([])],
              [true, false, true, false, true]);
        check([Object.keys(newList([5, 6])), Object.keys(quor.Ordering.LESS).indexOf('name') >= 0], [['0', '1'], true]);
        check(delete newList([1, 2])[0], false);
    },

    jsonHasWhatAnObjectStandsFor: function () {
        check(newList([newList([1]), quor.Ordering.LESS, quor.Lazy(function () { return [2]; }), {a: null}]),
              [[1], -1, [2], {a: null}]);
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
        check(failureOf(function () { failing + 1; }).message, 'late');
    },

    propertiesAreWrittenAlsoOnAClass: function () {
        var scope = quor.EvaluationScope();
        scope.self = 5;
        quor.EvaluationScope.currentScope = scope;
        check([scope.self, quor.EvaluationScope.currentScope === scope, scope.missing], [5, true, undefined]);
        quor.EvaluationScope.currentScope = null;
    },

    aDateBecomesADateTime: function () {
        check(newList([new Date(Date.UTC(2000, 11, 31, 23, 59, 58, 123))])[0].toISOString(), '2000-12-31T23:59:58.123+00:00');
    },

    aCallableHasTheMethodsOfAFunction: function () {
        check(Object.keys(quor.display).indexOf('name') >= 0, true);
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
        check(Echo().anything, 'anything');
    },

    anErrorIsAnExceptionThatHoldsIt: function () {
        var exception = failureOf(function () { newList([1]).forEach(function () { newList([])[3]; }); });
        check([exception instanceof Error, exception.message], [true, 'Index out of range: 3.']);
        check(quor.kind_of(exception.error, quor.Error), true);
    },

    anExceptionComesBackAsItWas: function () {
        [new TypeError('mine'), {}, 'a text'].forEach(function (thrown) {
            check(failureOf(function () { newList([1]).forEach(function () { throw thrown; }); }) === thrown, true);
        });
        check(quor.display(new TypeError('😀')), '<Error TypeError: 😀>');
    },

    whatCannotCrossIsRefused: function () {
        var cycle = [];
        cycle.push(cycle);
        check(failureOf(function () { quor.display(cycle); }).message, 'The value is nested too deeply, or holds itself.');
        check(failureOf(function () { quor.display(Symbol()); }).message, 'The runtime has no value for a JavaScript symbol.');
        check(failureOf(function () { quor.display({get a() { throw new Error('from a getter'); }}); }).message, 'from a getter');
    },

    endlessRecursionThroughTheRuntimeIsAnError: function () {
        function again() { newList([1]).removeIf(again); }
        failureOf(again);

        // Near the end of the stack, a script is refused that might use up the rest without the runtime.
        var isDeepest = true;
        function descend() {
            try {
                newList([1]).removeIf(descend);
            } catch (exception) {
                if (isDeepest) failureOf(function () { new RegExp(Array(20000).join('(')); });
                isDeepest = false;
            }
        }
        descend();
    },

    anObjectEndsWithItsLastReference: function () {
        var reference;
        (function () { reference = quor.weak_ref(newList([function () {}])); })();
        check(quor.unwrap(reference), null);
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
