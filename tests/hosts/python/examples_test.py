"""Runs every Python example that the runtime stores in its annotations. Run it with kestrimor_python."""

import contextlib
import tempfile
import unittest

import quor
from stored_examples import examples_in

# The examples whose own text is at fault: a piece of each one's failure, and the declarations that carry them.
FAULTY = {
    # These ask a string for its property `length`, which strings lack.
    "'NoneType' object has no attribute": ("quor.Property.getter", "quor.Property.importance"),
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
        examples = examples_in("Python")
        expected = {name: failure for failure, names in (FAULTY | OUT_OF_REACH).items() for name in names}
        self.assertLessEqual(set(expected), {name for name, _ in examples})

        for name, text in examples:
            with self.subTest(name, text=text):
                failure = failure_of(text)
                if name in expected:
                    self.assertIn(expected[name], failure or "no failure")
                else:
                    self.assertIsNone(failure)


unittest.main(argv=["examples_test"])
