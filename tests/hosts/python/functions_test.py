"""How functions and their exceptions cross between Python and the runtime. Run it with kestrimor_python."""

import _testcapi
import copy
import dataclasses
import faulthandler
import json
import pickle
import queue
import sys
import threading
import time
import traceback
import typing
import unittest
import unittest.mock
import weakref

import kestrimor
import quor
from lists import new_list


class Functions(unittest.TestCase):
    def test_a_function_serves_as_a_predicate(self):
        items = new_list(1, 2, 3, 4)
        items.removeIf(lambda n: n % 2 == 0)
        self.assertEqual(items, [1, 3])

    def test_a_function_tells_the_runtime_its_parameters(self):
        overloaded = quor.Multimethod.make(lambda: "none", lambda a, b=5: a + b, lambda a, b, c, *rest: rest)
        self.assertEqual([overloaded(), overloaded(1), overloaded(1, 2, 3, 4)], ["none", 6, (4,)])

        class Static:
            __call__ = staticmethod(lambda a: a)

        undocumented = lambda a: a
        del undocumented.__doc__
        for function in (typing.NewType("Id", int), Static(), undocumented):
            self.assertEqual(quor.Multimethod.make(lambda: 0, function)(5), 5)

    def test_a_call_by_names_gets_the_defaults_of_the_function(self):
        for default in (1, None, "it's", 1e100, "\ud800", 2**64, [], object()):
            def check(a, b=default, c=3, *rest):
                return (a, b == default and type(b) is type(default), c, rest)

            function = new_list(check)[0]
            self.assertEqual(function.requiredParameterCount, 1)
            self.assertEqual(function.callWithNamed({"a": 0, "c": 4}), (0, True, 4, ()), ascii(default))

    def test_functions_of_the_same_code_keep_their_own_names_and_parameters(self):
        def new_function(default=None, **attributes):
            def function(a, b):
                pass
            function.__defaults__ = default
            vars(function).update(attributes)
            return function

        functions = [new_function(), new_function((1,)), new_function(__wrapped__=lambda: 0), new_function()]
        functions[3].__name__ = "other"
        self.assertEqual([(it.__name__, it.parameterCount, it.requiredParameterCount) for it in new_list(*functions)],
                         [("function", 2, 2), ("function", 2, 1), ("function", 0, 0), ("other", 2, 2)])

    def test_a_function_that_changes_tells_its_new_parameters(self):
        def function(a, b=1):
            return (a, b)

        kept = new_list(function)
        kept[0].doc = "Set by the runtime, as that of a method which this one overrides."
        function.__defaults__ = (7, 8)
        self.assertEqual(new_list(function)[0].requiredParameterCount, 0)
        function.__code__, function.__defaults__ = (lambda a, b, c: (c, b, a)).__code__, None
        self.assertEqual(quor.Multimethod.make(function)(1, 2, 3), (3, 2, 1))
        self.assertEqual(kept[0].parameterCount, 3)
        self.assertIn("Set by", kept[0].doc)
        function.__doc__ = "Its\0own."
        self.assertEqual(new_list(function)[0].doc, "Its\0own.")

    def test_a_function_that_changes_is_described_to_every_thread(self):
        def function():
            pass

        def count_parameters(number):
            for ready in range(1, 100):
                if barrier.wait() == 0:
                    function.__code__ = codes[ready % 2]
                barrier.wait()
                counts[number].append(new_list(function)[0].parameterCount)

        codes = (lambda: 0).__code__, (lambda a: 0).__code__
        kept = new_list(function)
        counts = [[], [], []]
        barrier = threading.Barrier(len(counts))
        interval = sys.getswitchinterval()
        self.addCleanup(sys.setswitchinterval, interval)
        sys.setswitchinterval(1e-6)
        threads = [threading.Thread(target=count_parameters, args=[number]) for number in range(len(counts))]
        for thread in threads:
            thread.start()
        for thread in threads:
            thread.join()
        self.assertEqual(counts, [[ready % 2 for ready in range(1, 100)]] * len(counts))
        self.assertEqual(len(kept), 1)

    def test_a_function_serves_as_a_method_unless_it_is_a_lambda(self):
        def twice(n):
            return 2 * n

        def paired(self, other):
            return (self, other)

        methods_entry = 18
        instance = quor.defclass(["Scripted", [methods_entry, twice, paired]])()
        self.assertEqual((instance.twice(4), instance.paired(1)), (8, (instance, 1)))
        self.assertRaisesRegex(QuorError, "anonymous", quor.defclass, ["Nameless", [methods_entry, lambda: 1]])

    def test_an_exception_crosses_the_runtime_with_its_traceback(self):
        def divide():
            return 1 / 0

        def pick():
            return new_list()[0]

        database = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)
        database.create()
        for function, text in ((divide, "division by zero"), (pick, "Index out of range: 0.")):
            for call in (new_list(function)[0], quor.Lazy(function).evaluate,
                         lambda: database.sqlSelect("SELECT ?", bindings=[quor.Lazy(function)])):
                try:
                    call()
                except (ZeroDivisionError, QuorError) as error:
                    self.assertEqual(str(error), text)
                    self.assertEqual(traceback.extract_tb(error.__traceback__)[-1].name, function.__name__)
                else:
                    self.fail("nothing was raised")

    def test_an_exception_comes_back_as_the_same_object(self):
        raised = []

        def fail(function):
            try:
                function()
            except (KeyError, QuorError) as error:
                error.add_note("more")
                raised.append(error)
                raise error from OSError()

        for function in (lambda: {}[0], lambda: new_list()[0]):
            with self.assertRaises((KeyError, QuorError)) as caught:
                new_list(lambda: quor.Lazy(lambda: fail(function)).evaluate())[0]()
            self.assertIs(caught.exception, raised.pop())
            self.assertEqual((caught.exception.__notes__, type(caught.exception.__cause__)), (["more"], OSError))

    def test_an_exception_comes_back_with_what_was_handled_when_it_was_raised(self):
        def fail():
            try:
                {}[0]
            except KeyError:
                1 / 0

        try:
            raise OSError
        except OSError:
            with self.assertRaises(ZeroDivisionError) as caught:
                new_list(fail)[0]()
        self.assertIs(type(caught.exception.__context__), KeyError)

    def test_python_may_have_no_memory_for_an_exception(self):
        divide = new_list(lambda: 1 / 0)[0]
        call = new_list(lambda: divide())[0]
        for first in range(100):
            with self.assertRaises((ZeroDivisionError, MemoryError, SystemError)):
                _testcapi.set_nomemory(first, first + 1)
                try:
                    call()
                finally:
                    _testcapi.remove_mem_hooks()

    def test_a_module_can_be_hashed_copied_and_changed(self):
        self.assertIn(quor, {sys.modules["quor"]})
        names = {}
        exec("", names)
        for copied in (copy.deepcopy(names), pickle.loads(pickle.dumps(names))):
            self.assertIs(copied["__builtins__"]["kestrimor"], kestrimor)

        self.addCleanup(setattr, kestrimor, "importance", kestrimor.importance)
        kestrimor.importance = quor.Importance.INTERNAL
        self.assertEqual(quor.property_value_of(kestrimor, "importance"), quor.Importance.INTERNAL)

    def test_a_failure_that_is_read_again_has_the_same_traceback(self):
        def fail():
            raise ValueError

        def pick():
            return new_list()[0]

        def read(function):
            try:
                return function()
            except (ValueError, QuorError) as error:
                return [frame.name for frame in traceback.extract_tb(error.__traceback__)]

        for function in (fail, pick):
            failed = quor.Lazy(function)
            for reader in (failed.evaluate, lambda: quor.Lazy(lambda: failed + 1).evaluate()):
                first = read(reader)
                self.assertEqual((first[-1], [read(reader) for _ in range(3)]), (function.__name__, [first] * 3))

    def test_no_lazy_value_keeps_a_lack_of_memory(self):
        failures = [MemoryError, MemoryError]

        def compute():
            if failures:
                raise failures.pop()
            return 42

        lazy = quor.Lazy(compute)
        self.assertRaises(MemoryError, lazy.evaluate)
        self.assertRaises(QuorError, lazy.evaluate)
        self.assertEqual(lazy, 42)

    def test_a_failure_keeps_no_variables_of_its_readers(self):
        def fail():
            try:
                raise KeyError
            except KeyError:
                raise ValueError

        def read(function):
            lazy, variable = quor.Lazy(function), set()
            try:
                lazy.evaluate()
            except (ValueError, QuorError):
                return weakref.ref(variable)

        for function in (fail, lambda: new_list()[0]):
            alive = read(function)
            read(function)
            self.assertIsNone(alive())

    def test_a_failure_that_a_script_still_uses_keeps_all(self):
        def fail_otherwise():
            for function in (lambda: new_list()[1], lambda: {}[1]):
                self.assertRaises((QuorError, KeyError), quor.Lazy(function).evaluate)

        def read(function):
            variable = function
            try:
                return quor.Lazy(function).evaluate()
            finally:
                fail_otherwise()

        for function in (lambda: new_list()[0], lambda: {}[0]):
            lazy = quor.Lazy(lambda: read(function))
            with self.subTest(function), self.assertRaises((QuorError, KeyError)):
                try:
                    lazy.evaluate()
                except (QuorError, KeyError) as error:
                    fail_otherwise()
                    frames = [frame for frame, line in traceback.walk_tb(error.__traceback__)]
                    self.assertEqual([frame.f_code.co_name for frame in frames][1:], ["<lambda>", "read", "<lambda>"])
                    self.assertIs(frames[2].f_locals["variable"], function)
                    raise

    def test_stop_iteration_ends_a_loop_of_the_runtime(self):
        def next(self):
            raise StopIteration

        parents_entry, overrides_entry = 9, 23
        iterator = quor.I_Iterator(quor.Any)
        empty = quor.defclass(["Empty", [parents_entry, iterator], [overrides_entry, iterator, next]])()
        self.assertEqual(empty.collect(), [])

    def test_a_sequence_of_a_script_that_fails_is_not_empty(self):
        parents_entry, overrides_entry, properties_entry = 9, 23, 31
        def at(self, index):
            return index
        def atOr(self, index, default):
            return index
        sequence = quor.I_Sequence(quor.Integer)
        failing = quor.defclass(["Failing", [parents_entry, sequence], [overrides_entry, sequence, at, atOr],
                                 [properties_entry, sequence, ("__len__", quor.Property(lambda self: 1 / 0))]])()
        self.assertRaises(ZeroDivisionError, new_list().extend, failing)
        self.assertRaises(ZeroDivisionError, list, failing)

    def test_a_subclass_constructs_its_parent(self):
        def __init__(self, items):
            quor.JsonArray.__init__(self, items)
        parents_entry, dropped_entry, overrides_entry = 9, 20, 23
        own = quor.defclass(["Own", [parents_entry, quor.JsonArray], [dropped_entry, quor.JsonArray, "swap"],
                             [overrides_entry, quor.JsonArray, __init__]])
        self.assertEqual(list(own([1, 2])), [1, 2])

    def test_functions_are_one_callable_only_if_they_are_the_same(self):
        @dataclasses.dataclass(frozen=True)
        class Counter:
            calls: list = dataclasses.field(default_factory=list, compare=False)

            def __call__(self, *arguments):
                self.calls.append(arguments)

        counters, signal = (Counter(), Counter()), quor.Signal()
        for counter in counters:
            signal.connect(counter)
        signal()
        self.assertEqual([len(counter.calls) for counter in counters], [1, 1])

    def test_a_method_is_one_callable_each_time_it_is_taken(self):
        class Listener:
            def hear(self, *arguments):
                pass

        listener, signal, items = Listener(), quor.Signal(), new_list()
        signal.connect(listener.hear)
        quor.watch(items, listener.hear)
        self.assertEqual([signal.disconnect(Listener().hear), signal.disconnect(listener.hear)], [False, True])
        self.assertTrue(quor.unwatch(items, listener.hear))

        heard = []
        signal.connect(heard.append)
        self.assertTrue(signal.disconnect(heard.append))

        first, equal = new_list(), new_list()
        for items in (first, equal):
            signal.connect(items.append)
        signal.disconnect(equal.append)
        signal.emit("news")
        self.assertEqual([first, equal], [["news"], []])
        first.clear()
        hear = lambda self, message: None
        for items in (first, equal):
            quor.insert_method(items, "hear", hear)
        signal.connect(first.hear)
        self.assertEqual([signal.disconnect(equal.hear), signal.disconnect(first.hear)], [False, True])
        total, other = quor.Cached(lambda: 5), quor.Cached(lambda: 5)
        signal.connect(total.invalidate)
        self.assertEqual([signal.disconnect(other.invalidate), signal.disconnect(total.invalidate)], [False, True])

        dated = lambda: equal.append.bindArguments(quor.Date(2000, 1, 1))
        signal.connect(dated())
        self.assertTrue(signal.disconnect(dated()))

    def test_a_function_is_one_callable_and_is_released_with_it(self):
        heard = []
        listen = lambda message, value: heard.append(message)
        alive = weakref.ref(listen)
        items = new_list()
        quor.watch(items, listen)
        items.append(1)
        quor.unwatch(items, listen)
        items.append(2)
        del listen
        self.assertEqual((len(heard), alive()), (1, None))

    def test_a_thread_of_the_runtime_can_call_a_function(self):
        threads = queue.Queue()
        quor.Lazy(threading.get_ident).evaluateAsync(threads.put)
        self.assertNotEqual(threads.get(timeout=10), threading.get_ident())

    def test_a_thread_waits_for_the_lazy_value_that_another_computes(self):
        faulthandler.dump_traceback_later(60, exit=True)
        self.addCleanup(faulthandler.cancel_dump_traceback_later)

        def compute():
            entered.set()
            time.sleep(0.01)
            return 6

        def outcome(use, value):
            try:
                return use(value)
            except Exception as exception:
                return repr(exception)

        def based_on(lazy):
            instance = quor.defclass(["Based"])()
            quor.set_prototype_of(instance, lazy)
            return instance

        def adding(lazy):
            def __add__(self, other):
                return lazy
            methods_entry = 18
            return quor.defclass(["Adding", [methods_entry, __add__]])()

        def failing(lazy):
            """An Error, which `hash` raises."""
            with self.assertRaises(QuorError) as context:
                quor.Error("failing")
            context.exception.error.value = lazy
            return context.exception.error

        with unittest.mock.patch("quor.display"):
            pass
        for stand_in in (lambda lazy: lazy, quor.weak_ref, based_on, adding, failing):
            for use in (hash, vars, bool, json.dumps, lambda it: it == 6, lambda it: it == quor.Decimal(6),
                        lambda it: [6] == it, lambda it: it[:1], lambda it: it + 1, lambda it: it.display,
                        lambda it: setattr(it, "x", 1), lambda it: delattr(it, "x")):
                entered, lazy = threading.Event(), quor.Lazy(compute)
                value = stand_in(lazy)
                computer = threading.Thread(target=bool, args=[lazy])
                computer.start()
                self.assertTrue(entered.wait(10))
                seen = outcome(use, value)
                computer.join()
                self.assertEqual(seen, outcome(use, value))

    def test_a_value_crosses_while_a_validator_waits_for_the_interpreter(self):
        faulthandler.dump_traceback_later(60, exit=True)
        self.addCleanup(faulthandler.cancel_dump_traceback_later)
        entered, display, validator_entry = threading.Event(), quor.display, 33

        def validate(cls):
            entered.set()
            time.sleep(0.05)

        # Each needs the lock under which the validator runs: for a new class of maps, and for Python's keywords.
        for use, expected in ((lambda: "2.5" in display({2.5: 1}), True), (lambda: hasattr(display, "from_"), False)):
            entered.clear()
            definer = threading.Thread(target=quor.defclass, args=(["Slow", [validator_entry, validate]],))
            definer.start()
            self.assertTrue(entered.wait(10))
            self.assertEqual(use(), expected)
            definer.join()


unittest.main(argv=["functions_test"])
