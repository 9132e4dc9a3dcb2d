"""Runs the examples of the page for script authors. Run it with kestrimor_python."""

import contextlib
import io
import pathlib
import re
import unittest

PAGE = pathlib.Path(__file__).parents[3] / "docs" / "SCRIPTING.md"


class Page(unittest.TestCase):
    def test_the_examples_print_what_the_comments_say(self):
        code = "\n".join(re.findall(r"^```python\n(.*?)^```$", PAGE.read_text(), re.DOTALL | re.MULTILINE))
        expected = re.findall(r"^print\(.*\)  # (.*)$", code, re.MULTILINE)
        names = {}
        # The page's classes live on, and through their functions these names would.
        self.addCleanup(names.clear)
        with contextlib.redirect_stdout(io.StringIO()) as printed:
            exec(code, names)
        self.assertEqual(printed.getvalue().splitlines(), expected)
        self.assertTrue(expected)


unittest.main(argv=["page_test"])
