"""How values cross between Python and the runtime. Run it with kestrimor_python."""

import concurrent.futures
import datetime
import decimal
import json
import math
import operator
import sys
import threading
import unittest

import kestrimor
import quor
from lists import new_list


class Values(unittest.TestCase):
    def test_plain_values_come_back_equal_and_of_their_own_type(self):
        for value in (None, True, -2**63, 2**63 - 1, 2**63, 2**64 - 1, 0.1, "a\0é😀", bytes(range(256)), (1, ("a", None))):
            back = new_list(value)[0]
            self.assertEqual((back, type(back)), (value, type(value)))
        self.assertEqual(new_list(memoryview(b"0123")[::2])[0], b"02")

    def test_a_number_of_another_library_is_an_integer_unless_it_is_something_else(self):
        def foreign(index, *parents, name="int64", **members):
            return type(name, parents, {"__index__": lambda self: index, **members})

        for value, expected in ((foreign(5)(), 5), (foreign(2**64 - 1)(), 2**64 - 1), (foreign(1, str)("a"), "a"),
                                (foreign(1, datetime.date)(2000, 1, 1), datetime.date(2000, 1, 1)),
                                (foreign(1, name="numpy.bool_")(), True)):
            back = new_list(value)[0]
            self.assertEqual((back, type(back) is bool), (expected, type(expected) is bool))
        self.assertRaises(OverflowError, new_list, foreign(2**64)())
        self.assertRaisesRegex(TypeError, "^the runtime has no value for a 'ndarray' object$", new_list, foreign(None, name="ndarray")())
        self.assertEqual(new_list(1) + foreign(1, __radd__=lambda self, other: "its own")(), "its own")

    def test_what_the_runtime_cannot_hold_is_refused(self):
        cycle = []
        cycle.append(cycle)
        for value, refusal in ((2**64, OverflowError), (-2**63 - 1, OverflowError), (object(), TypeError),
                               ([lambda: 1, object()], TypeError), (cycle, RecursionError),
                               (decimal.Decimal("1e999999999"), OverflowError), (decimal.Decimal("1e-999999999"), OverflowError)):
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
                      decimal.Decimal("0.1"), decimal.Decimal(0), decimal.Decimal(2**70), decimal.Decimal("0e-999999999"),
                      decimal.Decimal("7" * 1_100_000)):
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
        self.assertLess(quor.Duration(-2**63), quor.Duration(0))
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


unittest.main(argv=["values_test"])
