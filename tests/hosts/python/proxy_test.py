"""What a script sees of the runtime. Run it with kestrimor_python."""

import _testcapi
import collections.abc
import concurrent.futures
import contextlib
import copy
import dataclasses
import datetime
import decimal
import faulthandler
import importlib.util
import inspect
import io
import itertools
import json
import math
import operator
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
import quor.curl


def new_list(*items):
    result = quor.List(quor.Any)()
    result.extend(list(items))
    return result


class Values(unittest.TestCase):
    def test_plain_values_come_back_equal_and_of_their_own_type(self):
        for value in (None, True, -2**63, 2**63 - 1, 2**63, 2**64 - 1, 0.1, "a\0é😀", bytes(range(256)), (1, ("a", None))):
            back = new_list(value)[0]
            self.assertEqual((back, type(back)), (value, type(value)))

    def test_what_the_runtime_cannot_hold_is_refused(self):
        cycle = []
        cycle.append(cycle)
        for value, refusal in ((2**64, OverflowError), (-2**63 - 1, OverflowError), (object(), TypeError),
                               ([lambda: 1, object()], TypeError), (cycle, RecursionError)):
            self.assertRaises(refusal, quor.display, value)

    def test_a_short_stack_ends_a_conversion_or_a_comparison_before_it_overflows(self):
        cycle = []
        cycle.append(cycle)
        one, other = new_list(), new_list()
        one.append(one)
        other.append(other)
        limit, size = sys.getrecursionlimit(), threading.stack_size(1 << 20)
        sys.setrecursionlimit(1_000_000)
        try:
            with concurrent.futures.ThreadPoolExecutor(1) as pool:
                self.assertRaises(RecursionError, pool.submit(quor.display, cycle).result)
                self.assertRaises(RecursionError, pool.submit(operator.eq, one, other).result)
        finally:
            sys.setrecursionlimit(limit)
            threading.stack_size(size)

    def test_dates_and_times_keep_their_fraction_and_their_offset(self):
        for text in ("2000-12-31", "2000-12-31T23:59:58.123456-02:30", "2000-12-31T23:59:58", "23:59:58.5", "23:59:58+01:00"):
            read = (datetime.time if text[2] == ":" else datetime.datetime if "T" in text else datetime.date).fromisoformat
            back = new_list(read(text))[0]
            self.assertEqual((read(back.toISOString()), back), (read(text), read(text)))

    def test_equal_values_hash_alike(self):
        noon = datetime.datetime(2000, 12, 31, 12, tzinfo=datetime.timezone(datetime.timedelta(hours=-2)))
        for value in (noon, noon.date(), noon.time(), noon.timetz(), noon.replace(microsecond=7, tzinfo=None)):
            self.assertIn(new_list(value)[0], {value})
            self.assertIn((new_list(value)[0], "a"), {(value, "a")})
        for value in (-2**63, 2**64 - 1, 0.5, 1e30):
            self.assertIn(quor.Decimal(value), {value})
        for value in (5, "a", 2.5, (1, "b")):
            self.assertIn(quor.Lazy(lambda: value), {value})

        def __compare__(self, other):
            return quor.Ordering.EQUAL

        parents_entry, methods_entry, properties_entry = 9, 18, 27
        five = quor.defclass(["Five", [parents_entry, quor.I_Immutable], [methods_entry, __compare__],
                              [properties_entry, ("__hash__", quor.Property(lambda self: 5))]])()
        self.assertIn(five, {5})

        spread = [*map(quor.Duration, range(1000)), *(quor.Date(2000 + n, 1, 1) for n in range(1000))]
        self.assertGreater(len(set(map(hash, spread))), 1990)

    def test_a_value_counts_and_reads_as_pythons_own(self):
        moment = datetime.datetime(2020, 1, 31, 12, 30)
        for plain in (None, True, 0, 2**64 - 1, 1e-7, "", "Ada", "0", moment, moment.date(), moment.time()):
            for value in (kestrimor.Value(plain), quor.Lazy(lambda: plain), quor.Lazy(lambda: kestrimor.Value(plain))):
                self.assertEqual((bool(value), str(value), f"{value}", value), (bool(plain), str(plain), str(plain), plain))
        for plain in (moment, moment.date(), datetime.timedelta(seconds=90), datetime.timedelta(), decimal.Decimal("1E+2"),
                      decimal.Decimal("0.1"), decimal.Decimal(0), decimal.Decimal(2**70)):
            value = new_list(plain)[0]
            self.assertNotEqual(type(value), type(plain))
            self.assertEqual((bool(value), value, hash(value)), (bool(plain), plain, hash(plain)))
        self.assertEqual(json.dumps({"due": quor.Date(2020, 1, 31)}, default=str), '{"due": "2020-01-31"}')
        self.assertEqual((f"{quor.Date(2020, 1, 31):%d.%m.%Y}", f"{kestrimor.Value(2.5):.2f}"), ("31.01.2020", "2.50"))
        self.assertTrue(kestrimor.Value([0]))
        self.assertTrue(quor.Duration(1))

    def test_a_decimal_is_rounded_with_all_its_digits(self):
        number = quor.Decimal("1234567.89")
        with decimal.localcontext() as context:
            context.prec = 6
            self.assertEqual([use(number) for use in (round, math.floor, math.ceil, math.trunc)], [1234568, 1234567, 1234568, 1234567])
        for use in (round, math.floor):
            self.assertRaises(TypeError, use, quor.Date(2000, 1, 1))

    def test_what_the_runtime_has_no_value_for_equals_nothing(self):
        class Undated(datetime.datetime):
            def utcoffset(self):
                return 5

        words = quor.HashMap(quor.String, quor.Integer)({"a": 1})
        for value in (*map(decimal.Decimal, ("NaN", "sNaN", "-Infinity")), 10**400, {len: 1}, Undated(2000, 1, 1), object()):
            self.assertEqual((words == value, value in new_list(words, 1), words.get(value), isinstance(value, quor.Date)),
                             (False, False, None, False), value)
            self.assertRaises((TypeError, OverflowError), quor.display, value)

    def test_a_large_number_keeps_its_sign(self):
        for value in (kestrimor.Value(2**64 - 1), quor.Lazy(lambda: 2**64 - 1), quor.Decimal(2**64 - 1)):
            self.assertEqual(int(value), 2**64 - 1)
        for use in (lambda: int(kestrimor.Value("Ada")), lambda: int(kestrimor.Value([1]))):
            self.assertRaises((TypeError, ValueError), use)

    def test_only_what_has_an_order_can_be_sorted(self):
        database = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)
        day, moment = quor.Date(2999, 1, 1), new_list(datetime.datetime(2020, 1, 31))[0]
        for values in ([day, moment], [day, 5], [database, database], [{"a": 1}, {"a": 2}], [quor.Range(1), quor.Range(2)]):
            self.assertRaises(TypeError, sorted, list(new_list(*values)))

        def __compare__(self, other):
            return quor.compare_objects(quor.object_id(self), quor.object_id(other)) if quor.kind_of(other, own) else None

        methods_entry = 18
        own = quor.defclass(["Ordered", [methods_entry, __compare__]])
        one, two = sorted([own(), own()])
        self.assertEqual([one < two, two < one, one >= two], [True, False, False])
        self.assertRaises(TypeError, sorted, [one, 5])

        noon = datetime.datetime(2020, 1, 31, 12, tzinfo=datetime.timezone.utc)
        later = noon.replace(hour=11, tzinfo=datetime.timezone(datetime.timedelta(hours=-2)))
        self.assertLess(*new_list(noon, later))
        self.assertLess(quor.Duration(1), quor.Duration(2))
        self.assertLess(day, quor.Date(12000, 1, 1))

    def test_text_in_utf16_arrives_whole(self):
        for text in "", "Order", "Größe", "цвет", "東京 😀":
            self.assertEqual(quor.String.fromUtf16(text.encode("utf-16-le")), text)

    def test_half_a_character_takes_nothing_else_with_it(self):
        self.assertEqual(quor.String.sliced("hello wor😀ld", 0, 10), "hello wor\ufffd")
        self.assertEqual(quor.String.fromUtf16("a😀b".encode("utf-16-le")[4:]), "\ufffdb")

    def test_a_list_serves_as_the_parameters_of_a_signature(self):
        parameters = list(quor.Signature.fromString("( a: Integer )").parameters)
        self.assertEqual(list(quor.Signature(quor.Integer, parameters).parameters), parameters)
        self.assertRaises(QuorError, quor.Signature, quor.Integer, [1])

    def test_an_enumeration_keeps_its_name_and_equals_its_number(self):
        less = quor.compare_objects(1, 2)
        self.assertEqual((less.name, int(less)), ("LESS", -1))
        self.assertEqual({-1: "found"}[quor.Ordering.LESS], "found")


class Proxies(unittest.TestCase):
    def test_a_list_is_shared_and_behaves_like_a_list(self):
        items = new_list(1, None, 3)
        items[-1] = "c"
        self.assertEqual((len(items), list(items), "c" in items, 9 in items), (3, [1, None, "c"], True, False))
        self.assertEqual(items, [1, None, "c"])
        self.assertEqual(list(items.iter()), [1, None, "c"])
        self.assertFalse(new_list())

    def test_a_lazy_index_finds_its_item(self):
        items, one = new_list("a", "b"), quor.Lazy(lambda: 1)
        self.assertEqual(items[one], "b")
        items[one] = "c"
        self.assertEqual(items, ["a", "c"])

    def test_a_number_is_found_among_equal_ones_of_other_types(self):
        for number, items, expected in ((5.0, [5], True), (5, [5.0], True), (True, [1], True), (0, [False], True), (2.5, [2], False), (2**53 + 1, [2.0**53], False), (2**53, [quor.Date(2000, 1, 1), 2**53 + 1], False),
                                        (float("nan"), [1], False), (float("inf"), [1], False), ("1", [1], False), (2**64, [1], False), (object(), [1], False)):
            self.assertEqual((number in new_list(*items), number in quor.HashSet(quor.I_Immutable)(items)), (expected, expected), number)
        self.assertEqual([item in quor.Range(0, 3) for item in (2, 2.0, 2.5, 3, "2", None)], [True, True, False, False, False, False])
        self.assertRaises(TypeError, lambda: object() in quor.Date(2000, 1, 1))

    def test_a_position_is_any_number_that_python_takes_for_one(self):
        class Second:
            def __index__(self):
                return 1

        items = new_list("a", "b")
        items[Second()] = "c"
        self.assertEqual((items[Second()], items[True]), ("c", "c"))
        names = quor.HashMap(quor.Integer, quor.String)({1: "one"})
        names[Second()] += "!"
        self.assertEqual((names.get(Second()), Second() in names, Second() in new_list(1.0), Second() in new_list(2)), ("one!", True, True, False))
        for use in (lambda: items[2**64 - 1], lambda: items.__setitem__(2**64 - 1, "d"), lambda: quor.Range(0, 3)[3]):
            self.assertRaises(IndexError, use)
        self.assertRaises(ValueError, quor.Range(0, 3).index, 3)

    def test_a_sequence_has_slices_and_can_be_reversed(self):
        items, numbers = new_list(*range(6)), range(6)
        for piece in (slice(0, 2), slice(-2, None), slice(None, None, -2), slice(4, 100), slice(3, 1)):
            self.assertEqual(items[piece], list(numbers[piece]), piece)
        self.assertEqual(list(reversed(items)), [5, 4, 3, 2, 1, 0])
        names = quor.HashMap(quor.Integer, quor.String)({1: "one"})
        for use in (reversed, lambda it: it[0:1]):
            self.assertRaises(TypeError, use, names)

    def test_python_takes_collections_for_what_they_are(self):
        def kind(value):
            match value:
                case [first, *_]: return first
                case {"a": number}: return number
            return None

        words = quor.HashMap(quor.String, quor.Integer)({"a": 2})
        abc = collections.abc
        for value, expected, matched in ((new_list(1, 2), {abc.Sequence, abc.Reversible, abc.Iterable, abc.Sized}, 1),
                                         (words, {abc.Mapping, abc.Iterable, abc.Sized}, 2),
                                         (quor.HashSet(quor.Integer)([1]), {abc.Set, abc.Iterable, abc.Sized}, None),
                                         (new_list().iter(), {abc.Iterator, abc.Iterable}, None), (quor.Date(2000, 1, 1), set(), None)):
            kinds = (abc.Sequence, abc.Mapping, abc.Set, abc.Iterator, abc.Reversible, abc.Iterable, abc.Sized)
            self.assertEqual(({cls for cls in kinds if isinstance(value, cls)}, kind(value)), (expected, matched), value)
        self.assertRaises(TypeError, iter, quor.Date(2000, 1, 1))

    def test_a_collection_equals_one_of_pythons_with_the_same_items(self):
        for value, same, other in ((quor.List(quor.Integer)([1, 2]), [1, 2], [2, 1]), (new_list([1], 2), [[1], 2], [1, 2]),
                                   (quor.HashMap(quor.Integer, quor.String)({1: "a"}), {1: "a"}, {1: "b"}),
                                   (quor.HashSet(quor.Integer)([1, 2]), {2, 1}, {1}), (quor.JsonArray([1]), [1], [])):
            self.assertEqual((value == same, same == value, value == other, value != other, value == None),
                             (True, True, False, True, False), value)
        self.assertEqual(quor.List(quor.Integer)([1]), new_list(1))
        itself = new_list()
        itself.append(itself)
        self.assertEqual(itself, itself)

    def test_lists_compare_as_pythons_do(self):
        def outcome(operation, left, right):
            try:
                return operation(left, right)
            except TypeError:
                return TypeError

        lists = [], [1], [True, 2], [1.0, 3], [1, 2, 0], [2**53 + 1], [2.0**53], ["a"], [None], [[1], 2], [[1.0], 3], [decimal.Decimal("1.5")]
        for left, right in itertools.product(lists, repeat=2):
            own, other = (new_list(*(new_list(*item) if type(item) is list else item for item in items)) for items in (left, right))
            for operation in (operator.eq, operator.ne, operator.lt, operator.le, operator.gt, operator.ge):
                expected = outcome(operation, left, right)
                for pair in ((own, other), (own, right), (left, other)):
                    self.assertEqual(outcome(operation, *pair), expected, (operation, left, right))

        with self.assertRaises(IndexError) as caught:
            new_list()[0]
        self.assertTrue(new_list(caught.exception.error) == new_list(caught.exception.error))

    def test_a_list_may_change_while_it_is_compared(self):
        def __compare__(self, other):
            items.clear()
            return quor.Ordering.EQUAL

        methods_entry = 18
        changing = quor.defclass(["Changing", [methods_entry, __compare__]])
        items = new_list(changing(), 2)
        self.assertGreater(new_list(changing(), 2), items)

    def test_a_map_has_the_methods_of_a_dict(self):
        words = quor.HashMap(quor.String, quor.Integer)({"a": 1})
        default = object()
        self.assertEqual((dict(words), {**words}, [*words.items()]), ({"a": 1}, {"a": 1}, [("a", 1)]))
        self.assertEqual([*words.keys(), *words.keys, *words.values()], ["a", "a", 1])
        self.assertEqual((words.get("a"), words.get("b"), words.get("b", default)), (1, None, default))
        self.assertEqual((words.items(), words.items() - {("a", 1)}, ("b", None) in words.items()), ({("a", 1)}, set(), False))

        numbers = quor.HashMap(quor.I_Immutable, quor.Integer)()
        for position, key in enumerate((1, 1.0, True)):
            numbers[key] = position
        self.assertEqual(sorted(value for key, value in numbers.items()), [0, 1, 2])

    def test_a_length_that_is_no_count_is_an_error(self):
        properties_entry = 27
        for length, expected in ((3, 3), ("3", TypeError), (None, TypeError), (2.5, TypeError), (-1, ValueError)):
            with self.subTest(length):
                measured = quor.defclass(["Measured", [properties_entry, ("__len__", quor.Property(lambda self: length))]])()
                if expected == length:
                    self.assertEqual(len(measured), expected)
                else:
                    self.assertRaises(expected, len, measured)

    def test_a_plain_name_means_a_magic_member_only_where_nothing_else_has_it(self):
        parents_entry, dropped_entry, properties_entry = 9, 20, 27
        own = [properties_entry, *((name, quor.Property(lambda self: "own")) for name in ("length", "isEmpty"))]
        array = quor.defclass(["Own", [parents_entry, quor.JsonArray], [dropped_entry, quor.JsonArray, "swap"], own])()
        self.assertEqual((array.length, array.isEmpty), ("own", "own"))
        self.assertEqual((new_list(1, 2).length, new_list().isEmpty), (2, True))
        self.assertEqual(quor.Integer.add(1, 2), 3)
        self.assertRaises(AttributeError, lambda: kestrimor.RowSet().add(7))
        self.assertEqual(kestrimor.Value([1, 2, 3]).length, 3)

    def test_a_lazy_number_calculates_as_its_result_does(self):
        six, big = quor.Lazy(lambda: 6), quor.Lazy(lambda: 2**53 + 1)
        self.assertEqual((six * 2, 2 * six, six / 4, 7 % six, six // 4, six**2, -six, abs(six)), (12, 12, 1.5, 1, 1, 36, -6, 6))
        self.assertEqual((big * 2, big + 1, math.floor(big), math.ceil(big), math.trunc(big)), (2**54 + 2, 2**53 + 2, *[2**53 + 1] * 3))
        self.assertEqual((six ^ 3, 3 ^ six, six << 1, six >> 1, ~six), (5, 5, 12, 3, -7))
        self.assertEqual((f"{six:.2f}", round(six / 4), round(six, -1), range(six), divmod(six, 4)), ("6.00", 2, 10, range(6), (1, 2)))
        six *= 2
        self.assertEqual(six, 12)

    def test_a_lazy_text_is_read_by_character(self):
        text = quor.Lazy(lambda: "a😀é")
        self.assertEqual((len(text), list(text), text[1], text[1:], "é" in text), (3, ["a", "😀", "é"], "😀", "😀é", True))

    def test_a_class_can_define_operators(self):
        def __mul__(self, other):
            return ("times", other)

        def __div__(self, other):
            return ("by", other)

        def __xor__(self, other):
            return ("either", other)

        methods_entry = 18
        instance = quor.defclass(["Scaled", [methods_entry, __mul__, __div__, __xor__]])()
        self.assertEqual((instance * 2, instance / 3, instance ^ instance), (("times", 2), ("by", 3), ("either", instance)))
        for use in (lambda: instance - 1, lambda: instance % 1, lambda: -instance, lambda: instance * object()):
            self.assertRaises(TypeError, use)

        class Foreign:
            def __rmul__(self, other):
                return "answered"

        self.assertEqual(instance * Foreign(), "answered")

    def test_an_operator_without_a_result_is_none(self):
        span = quor.Duration.fromSeconds(90)
        self.assertEqual(span + datetime.timedelta(seconds=30), quor.Duration.fromSeconds(120))
        self.assertEqual(0 + quor.Decimal("0.1"), decimal.Decimal("0.1"))
        for use in (lambda: span + 5, lambda: 5 + span, lambda: new_list(1) + "ab", lambda: "ab" + kestrimor.Value([1])):
            self.assertRaises(TypeError, use)

    def test_only_what_can_be_called_is_callable(self):
        database = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)
        for value, expected in ((database, False), (kestrimor.STORAGE_TYPE.RAM, False), (quor, False), (new_list(), False),
                                (database.create, True), (kestrimor.Database, True), (quor.List, True), (quor.Signal(), True)):
            self.assertEqual(callable(value), expected, value)

    def test_a_class_serves_as_a_type_of_python(self):
        date = quor.Date(2000, 1, 1)
        for value, cls, expected in ((date, quor.Date, True), (5, quor.Date, False), (object(), quor.Date, False),
                                     ([], quor.List, True), (None, quor.Date | None, True), (date, None | quor.Date, True),
                                     (5, quor.Date | quor.String, False), (date, (int, quor.Date), True)):
            self.assertEqual(isinstance(value, cls), expected, (value, cls))
        self.assertRaises(TypeError, isinstance, 5, date)
        self.assertEqual(typing.get_args(quor.Date | int), (quor.Date, int))

    def test_an_operator_that_assigns_changes_the_object_if_its_class_says_so(self):
        def select(rows):
            rows += 7
            rows += 8
            rows -= 7

        selection = kestrimor.RowSet()
        select(selection)
        self.assertEqual(list(selection), [8])

        items = new_list(1)
        longer = items
        longer += new_list(2)
        self.assertEqual((items, longer), ([1], [1, 2]))

    def test_a_map_is_indexed_by_key_and_yields_pairs(self):
        names = quor.HashMap(quor.Integer, quor.String)({1: "one"})
        names[2] = "two"
        self.assertEqual((names[1], sorted(names)), ("one", [(1, "one"), (2, "two")]))

    def test_a_loop_over_a_map_evaluates_its_lazy_values_and_minds_its_own_iterator(self):
        values = quor.HashMap(quor.String, quor.Any)()
        values["a"] = quor.Lazy(lambda: 1 / 0)
        self.assertRaises(ZeroDivisionError, list, values)
        quor.insert_method(values, "iter", lambda self: new_list(7).iter())
        self.assertEqual(list(values), [7])

    def test_what_pythons_recursion_limit_refuses_is_computed_later(self):
        totals = [quor.Lazy(lambda: 1)]
        for _ in range(1, 2000):
            totals.append(quor.Lazy(lambda above=totals[-1]: above + 1))
        with self.assertRaises(RecursionError):
            int(totals[-1])
        self.assertEqual([int(total) for total in totals], list(range(1, 2001)))

    def test_properties_are_read_and_written_also_on_a_class(self):
        scope = quor.EvaluationScope()
        scope.self = 5
        self.assertEqual(scope.self, 5)
        self.assertFalse(hasattr(scope, "missing"))
        quor.EvaluationScope.currentScope = scope
        self.assertEqual((quor.EvaluationScope.currentScope, quor.python.evaluate_expr("self")), (scope, 5))
        quor.EvaluationScope.currentScope = None
        self.assertIsNone(quor.EvaluationScope.currentScope)

    def test_a_class_gives_the_getter_of_a_property_of_its_instances(self):
        self.assertEqual([quor.ByteArray.isValidUtf8(text) for text in (b"a", b"\xff")], [True, False])

    def test_a_lazy_value_is_evaluated_when_its_result_is_needed(self):
        for make in (quor.Lazy, quor.Cached, quor.Computed(quor.Any)):
            lazy = make(lambda: quor.Ordering.LESS)
            self.assertIn("evaluated", dir(lazy))
            self.assertFalse(lazy.evaluated)
            self.assertEqual([lazy.name, lazy.evaluated, lazy.map(int)], ["LESS", True, -1])

    def test_a_lazy_value_that_failed_raises_its_exception_wherever_it_is_used(self):
        for use in (bool, int, len, list, lambda it: it.name, lambda it: it[0], lambda it: 1 + it, lambda it: it == 1,
                    lambda it: 1 in it, lambda it: it()):
            self.assertRaises(ZeroDivisionError, use, quor.Lazy(lambda: 1 / 0))

    def test_members_can_be_listed_and_carry_their_names_and_documentation(self):
        database = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)
        for owner in (database, kestrimor.Database):
            self.assertLessEqual({"sqlSelect", "tableCount"}, set(dir(owner)))
            self.assertIn("SELECT", owner.sqlSelect.__doc__)
            self.assertEqual(owner.sqlSelect.__name__, "sqlSelect")
            self.assertIn("work with a database", owner.__doc__)
        self.assertIn("Database", dir(kestrimor))
        self.assertEqual([kestrimor.__name__, kestrimor.Database.__name__], ["kestrimor", "Database"])
        self.assertRaises(AttributeError, lambda: database.__name__)
        with self.assertRaisesRegex(AttributeError, "^type object 'Ordering' has no attribute 'LES'$"):
            quor.Ordering.LES

    def test_names_choose_the_overload_that_has_them(self):
        database = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)
        database.create()
        database.sqlExecute("CREATE TABLE t (a INTEGER, b INTEGER)")
        table = database.table("t")  # Its fields are found by `index` or by `name`.
        self.assertEqual([table.field(name="b").name, table.field(index=2).name, table.field("a").name], ["b", "b", "a"])
        with self.assertRaisesRegex(TypeError, "no other parameters of these names"):
            table.field(id=1)

        called = []
        def failing(a, b=1):
            called.append("failing")
            new_list().at("no number")
        several = quor.Multimethod.make(failing, lambda a, b: called.append("next"), lambda c, d, e: "c", lambda c, e: "ce")
        for call in (lambda: several(1, 2), lambda: several(1, b=2), lambda: several(b=2, a=1)):
            self.assertRaisesRegex(TypeError, "no number", call)
        self.assertEqual(called, ["failing"] * 3)
        self.assertEqual(several(c=1, e=2), "ce")
        with self.assertRaisesRegex(TypeError, "Unable to get value for: c"):
            several(e=1)

    def test_pythons_tools_know_functions_and_modules(self):
        signature = inspect.signature(kestrimor.Database.sqlSelect)
        self.assertEqual([*signature.parameters][:2], ["self", "query"])
        self.assertIsNone(signature.parameters["bindings"].default)
        self.assertIn("from_", inspect.signature(new_list().indexOf).parameters)
        self.assertEqual(importlib.util.find_spec("quor.curl").name, "quor.curl")

    def test_a_test_can_replace_a_member_of_a_module(self):
        original = quor.curl.CurlRequest
        for options in ({}, {"autospec": True}):
            with unittest.mock.patch("quor.curl.CurlRequest", **options) as double:
                with unittest.mock.patch("quor.curl.CurlRequest") as inner:
                    self.assertIs(quor.curl.CurlRequest, inner)
                self.assertIs(quor.curl.CurlRequest, double)
            self.assertEqual(quor.curl.CurlRequest, original)
        with self.assertRaises(QuorError):
            quor.curl.CurlReqest = None

    def test_help_shows_the_documentation_of_the_library(self):
        for subject, expected in ((kestrimor, "class kestrimor.Database("), (kestrimor.Database, "def sqlSelect(self"),
                                  (kestrimor.Database.sqlSelect, "Executes SQL SELECT"), (len, "number of items"),
                                  (quor.Computed, "quor.Lazy( lambda: 123 )"), (quor.Lazy, "class quor.Computed(")):
            with contextlib.redirect_stdout(io.StringIO()) as shown:
                help(subject)
            self.assertIn(expected, shown.getvalue())

    def test_arguments_can_be_given_by_name(self):
        database = kestrimor.Database(type=kestrimor.STORAGE_TYPE.RAM)
        database.create()
        query = "SELECT ? AS n"
        for rows in (database.sqlSelect(query, bindings=[1]), database.sqlSelect(bindings=[1], query=query)):
            self.assertEqual([row["n"] for row in rows], [1])
        with self.assertRaisesRegex(TypeError, "sqlSelect"):
            database.sqlSelect(query, binding=[1])
        with self.assertRaises(TypeError):
            database.sqlSelect(query, query=query)

        self.assertEqual(new_list("a", "b", "a").indexOf("a", from_=1), 2)

        overloaded = quor.Multimethod.make(lambda a: a, lambda a, b: a - b)
        self.assertEqual(overloaded(5, b=3), 2)

    def test_an_error_is_an_exception_that_holds_it(self):
        with self.assertRaisesRegex(QuorError, "Index out of range: 3.") as caught:
            new_list()[3]
        self.assertTrue(quor.kind_of(caught.exception.error, quor.Error))
        for duplicate in (pickle.loads(pickle.dumps(caught.exception)), copy.copy(caught.exception)):
            self.assertEqual((type(duplicate), str(duplicate), duplicate.error.message),
                             (QuorIndexError, "Index out of range: 3.", "Index out of range: 3."))

    def test_an_error_is_also_of_the_kind_that_python_gives(self):
        database = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)
        database.create()
        rows = database.sqlSelect("SELECT 1")
        for use, kind in ((lambda: new_list()[3], IndexError), (lambda: rows[3], IndexError), (lambda: new_list()["a"], TypeError),
                          (lambda: {new_list(): 1}, TypeError), (lambda: database["name"], TypeError)):
            with self.assertRaises(kind) as caught:
                use()
            self.assertIsInstance(caught.exception, QuorError)

    def test_an_error_of_the_engine_has_its_code(self):
        database = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)
        database.create()
        database.sqlExecute("CREATE TABLE t(n INTEGER UNIQUE)")
        database.sqlExecute("INSERT INTO t VALUES (1)")
        with self.assertRaises(QuorError) as caught:
            database.sqlExecute("INSERT INTO t VALUES (1)")
        constraint = 19
        self.assertEqual(caught.exception.code & 0xFF, constraint)
        self.assertIsNone(QuorError().code)

    def test_an_error_names_the_value_that_is_wrong_or_the_way_to_get_one(self):
        day = datetime.date(2000, 12, 31)
        for use, text in ((lambda: quor.Ordering("LES"),
                           "[Option<I_Enum>] Bad option access. [Ordering] Invalid argument: LES."),
                          (lambda: quor.JsonObject({"a": [1, day]}),
                           "[Option<JsonObject>] Bad option access. [JsonObject] Invalid argument: <Date 2000-12-31>."),
                          (kestrimor.Table,
                           "[Table] Unable to create instance of the abstract class, unimplemented methods:\n"
                           ' - __init__\nA database gives its tables, as in db.table("books").')):
            with self.assertRaises(QuorError) as caught:
                use()
            self.assertEqual(str(caught.exception), text)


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

        for function in (typing.NewType("Id", int), Static()):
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
        function.__defaults__ = (7, 8)
        self.assertEqual(new_list(function)[0].requiredParameterCount, 0)
        function.__code__, function.__defaults__ = (lambda a, b, c: (c, b, a)).__code__, None
        self.assertEqual(quor.Multimethod.make(function)(1, 2, 3), (3, 2, 1))
        self.assertEqual(kept[0].parameterCount, 3)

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

    def test_a_value_crosses_while_a_validator_waits_for_the_interpreter(self):
        faulthandler.dump_traceback_later(60, exit=True)
        self.addCleanup(faulthandler.cancel_dump_traceback_later)
        entered, display, validator_entry = threading.Event(), quor.display, 33

        def validate(cls):
            entered.set()
            time.sleep(0.05)

        definer = threading.Thread(target=quor.defclass, args=(["Slow", [validator_entry, validate]],))
        definer.start()
        self.assertTrue(entered.wait(10))
        # The first map with such keys needs a new class, and so the lock under which the validator runs.
        self.assertIn("2.5", display({2.5: 1}))
        definer.join()


unittest.main(argv=["proxy_test"])
