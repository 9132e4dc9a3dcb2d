"""What a script can do with the runtime's objects. Run it with kestrimor_python."""

import collections.abc
import contextlib
import copy
import datetime
import decimal
import importlib.util
import inspect
import io
import itertools
import math
import operator
import pickle
import typing
import unittest
import unittest.mock

import kestrimor
import quor
import quor.curl
from lists import new_list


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

    def test_a_map_or_a_set_has_no_none(self):
        names, numbers = quor.HashMap(quor.String, quor.Integer)({"a": 1}), quor.HashSet(quor.Integer)([1])
        self.assertEqual([None in names, None in quor.weak_ref(names), None in numbers, names.get(None, 2)], [False, False, False, 2])
        self.assertRaises(TypeError, lambda: [] in names)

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

    def test_what_a_database_value_lends_is_not_changed_in_vain(self):
        user = kestrimor.Value({"visits": 1})
        for value in (user, quor.Lazy(lambda: user)):
            with self.assertRaisesRegex(TypeError, r"toScriptValue\(\)"):
                value["visits"] += 1
            self.assertRaisesRegex(QuorError, "frozen", value.set, "visits", 2)
        order = kestrimor.Value({"lines": [{"count": 1}]})
        self.assertRaisesRegex(QuorError, "frozen", order["lines"].append, 2)
        self.assertRaisesRegex(QuorError, "frozen", dict(order)["lines"][0].set, "count", 2)
        self.assertRaisesRegex(QuorError, "frozen", order["lines"][0].remove, "count")
        inner = kestrimor.Value([[1]])[0]
        for change in (inner.append, inner.assign):
            self.assertRaisesRegex(QuorError, "frozen", change, 2)
        changed = user.toScriptValue()
        changed["visits"] += 1
        self.assertEqual((changed["visits"], user["visits"]), (2, 1))
        quor.Lazy(lambda: changed)["visits"] += 1
        self.assertEqual(changed["visits"], 3)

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

    def test_a_class_gives_its_magic_members_by_their_names(self):
        parents_entry, fields_entry, methods_entry, overrides_entry, properties_entry = 9, 10, 18, 23, 27

        def __init__(self, name):
            quor.set_field_value(self, "name", name)

        name = quor.Property(lambda self: quor.field_value_of(self, "name"))
        named = quor.defclass(["Named", [fields_entry, "name"], [methods_entry, __init__],
                               [properties_entry, ("__name__", name)]])

        def __init__(self, name):
            named.__init__(self, name + "!")

        loud = quor.defclass(["Loud", [parents_entry, named], [overrides_entry, named, __init__]])
        self.assertEqual((quor.field_value_of(loud("Ann"), "name"), named.__name__), ("Ann!", "Named"))
        self.assertEqual((quor.Integer.__add__(1, 2), quor.List.__len__(new_list(1, 2)), quor.Ordering.__class__),
                         (3, 2, type(quor.Ordering)))
        self.assertRaises(AttributeError, lambda: named.__display__)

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

    def test_a_constant_is_one_object(self):
        self.assertIs(quor.Ordering("less"), quor.Ordering.LESS)
        self.assertIs(kestrimor.VERBOSE_LEVEL.None_, getattr(kestrimor.VERBOSE_LEVEL, "None"))

    def test_a_property_named_like_a_keyword_is_read_and_set(self):
        senders, properties_entry = [], 27
        sender = quor.Property(lambda self: senders[-1], lambda self, name: senders.append(name))
        message = quor.defclass(["Message", [properties_entry, ("from", sender)]])()
        message.from_ = "Ann"
        self.assertEqual(message.from_, "Ann")

    def test_a_reference_without_its_object_counts_as_none(self):
        reference = quor.weak_ref(new_list(1))
        self.assertEqual((str(reference), bool(reference), reference.resolve()), ("None", False, None))

    def test_a_reference_resolves_to_its_object_whose_own_members_come_first(self):
        items = new_list(1)
        reference = quor.weak_ref(items)
        self.assertEqual(reference.resolve(), items)
        quor.insert_method(items, "resolve", lambda self: 7)
        self.assertEqual(reference.resolve(), 7)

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
        self.assertEqual(new_list(lambda: 1)[0].__doc__, "")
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
        self.assertEqual(table.field(index_name="b").name, "b")  # As `help(kestrimor.Table)` shows it.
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
        self.assertFalse(quor.Lazy(lambda: 1).evaluated)
        with self.assertRaises(QuorError):
            quor.curl.CurlReqest = None

    def test_help_shows_the_documentation_of_the_library(self):
        def area(width):
            """The area of a square."""
        database = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)
        database.create()
        database.sqlExecute("CREATE TABLE t (a)")
        described = quor.defclass(["Described", [18, area]])
        module = quor.get_module("described")
        module.addCallable(area)
        for subject, expected in ((described, "The area of a square."), (described().area, "The area of a square."),
                                  (module, "area( width: Any ) -> Untyped"), (quor.Date, "class quor.Date("),
                                  (database.table("t").selectAllRecords().iter(), "def __next__(self) -> int"),
                                  (kestrimor, "class kestrimor.Database("), (kestrimor.Database, "def sqlSelect(self"),
                                  (kestrimor.Database.sqlSelect, "Executes SQL SELECT"), (len, "number of items"),
                                  (kestrimor.Table.recordCount, "Number of logical records"),
                                  (kestrimor.Cursor.length, "Count of elements in the sequence"),
                                  (new_list().indexOf, "from_: Int64 = 0"), (quor, "\nyield_()"),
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
        self.assertEqual(new_list(0.5, 1.0).indexOf(1), 1)

        overloaded = quor.Multimethod.make(lambda a: a, lambda a, b: a - b)
        self.assertEqual(overloaded(5, b=3), 2)

    def test_a_copy_shares_what_the_library_or_python_would_share(self):
        inner = new_list(1)
        outer = new_list(inner, quor.Date(2000, 1, 1))
        shallow, deep, (first, second) = copy.copy(outer), copy.deepcopy(outer), copy.deepcopy([outer[0], outer[0]])
        inner.append(2)
        first.append(3)
        self.assertEqual((shallow[0], deep[0], second, outer[0]), ([1, 2], [1], [1, 3], [1, 2]))
        for value in (quor.Date(2000, 1, 1), quor.Ordering.LESS, quor.Date, quor.display, quor):
            self.assertTrue(copy.copy(value) is copy.deepcopy(value) is value)
        for use in (copy.copy, copy.deepcopy, pickle.dumps):
            self.assertRaisesRegex(TypeError, "^cannot pickle 'Signal' object$", use, quor.Signal())

    def test_an_iterator_can_be_split_but_not_copied(self):
        for items in (new_list(1, 2), quor.Range(1, 3), quor.HashSet(quor.Integer)([1, 2])):
            first, second = itertools.tee(items)
            self.assertEqual((list(first), list(second)), ([1, 2], [1, 2]))
            self.assertRaisesRegex(TypeError, "^cannot pickle", copy.copy, iter(items))

    def test_an_error_is_an_exception_that_holds_it(self):
        with self.assertRaisesRegex(QuorError, "Index out of range: 3.") as caught:
            new_list()[3]
        self.assertTrue(quor.kind_of(caught.exception.error, quor.Error))
        self.assertTrue(caught.exception.error)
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
        self.assertIs(kestrimor.QuorError, QuorError)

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


unittest.main(argv=["objects_test"])
