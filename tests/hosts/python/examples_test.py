"""Runs every Python example that the runtime stores in its annotations. Run it with kestrimor_python."""

import contextlib
import tempfile
import unittest

import quor

# The examples whose own text is at fault: a piece of each one's failure, and the declarations that carry them.
FAULTY = {
    # These call a magic member by a name without its underscores.
    "no attribute 'tryConvertTo'": (
        "kestrimor.Value.__tryConvertTo__",
        "quor.ByteArray.__tryConvertTo__",
        "quor.JsonArray.__tryConvertTo__",
        "quor.JsonDocument.__tryConvertTo__",
        "quor.JsonObject.__tryConvertTo__",
    ),
    "no attribute 'tryFrom'": (
        "kestrimor.Value.__tryFrom__",
        "kestrimor.ValueArray.__tryFrom__",
        "kestrimor.ValueCompound.__tryFrom__",
        "quor.JsonArray.__tryFrom__",
        "quor.JsonDocument.__tryFrom__",
        "quor.JsonObject.__tryFrom__",
    ),
    "no attribute 'isEmpty'": ("quor.JsonObject.__isEmpty__",),
    "no attribute 'length'": ("quor.ByteArray.__len__", "quor.JsonObject.__len__"),
    # These take `length` for `__len__`: a string has no such property, and an array's counts its bytes.
    "'NoneType' object has no attribute": ("quor.Property.getter", "quor.Property.importance"),
    "'length' is read-only": ("kestrimor.ValueArray.__len__", "kestrimor.ValueArray.set"),
    # These never create their database.
    "the database is not open": (
        "kestrimor.Database.compact",
        "kestrimor.Database.defragment",
        "kestrimor.Database.reindex",
    ),
    "This engine does not support repairing": ("kestrimor.Database.repair",),
}

# Sound, but they need an interpreter that this program does not embed.
OUT_OF_REACH = {"No default JavaScriptLanguage implementation set.": ("quor.javascript.JavaScriptLanguage",)}


def with_overloads(name, function):
    yield name, function
    for overload in getattr(function, "overloads", ()):
        yield name, overload


def declarations_of_class(cls):
    name = quor.qualname(cls)
    yield name, cls
    for members, defining_class in (
        (cls.definedFields, cls.definingClassOfField),
        (cls.definedProperties, cls.definingClassOfProperty),
        (cls.definedAbstractProperties, cls.definingClassOfProperty),
        (cls.definedMethods, cls.definingClassOfMethod),
        (cls.definedAbstractMethods, cls.definingClassOfMethod),
    ):
        for member_name, member in members:
            if defining_class(member_name) in (cls, None):
                yield from with_overloads(f"{name}.{member_name}", member)


def declarations():
    """Each module, class, function and member, with its qualified name."""
    for module in quor.modules:
        yield module.name, module
        for name, member in (*module.callables, *quor.own_properties_of(module)):
            yield from with_overloads(f"{module.name}.{name}", member)
        for _, cls in module.classes:
            yield from declarations_of_class(cls)


def python_example(declaration):
    examples = declaration.annotations["@examples"]
    return examples["Python"] if examples else None


def failure_of(example):
    """The text of the exception that the example ends in, or None."""
    with tempfile.TemporaryDirectory() as folder, contextlib.chdir(folder):
        try:
            quor.find_language("Python").evaluateInSandbox(example)
        except Exception as error:
            return str(error)
    return None


class Examples(unittest.TestCase):
    def test_every_example_runs_unless_it_is_known_not_to(self):
        examples = sorted({(name, text) for name, found in declarations() if (text := python_example(found))})
        expected = {name: failure for failure, names in (FAULTY | OUT_OF_REACH).items() for name in names}
        self.assertGreater(len(examples), 250, "the walk has lost its way")
        self.assertLessEqual(set(expected), {name for name, _ in examples})

        for name, text in examples:
            with self.subTest(name, text=text):
                failure = failure_of(text)
                if name in expected:
                    self.assertIn(expected[name], failure or "no failure")
                else:
                    self.assertIsNone(failure)


unittest.main(argv=["examples_test"])
