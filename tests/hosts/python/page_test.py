"""Runs what the page for script authors shows. Run it with kestrimor_python."""

import ast
import contextlib
import io
import pathlib
import re
import runpy
import sys
import tempfile
import unittest
import unittest.mock

PROJECT = pathlib.Path(__file__).parents[3]
PAGE = PROJECT / "docs" / "SCRIPTING.md"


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

    def test_the_stubs_for_editors_are_valid_and_know_the_members(self):
        with tempfile.TemporaryDirectory() as folder, unittest.mock.patch.object(sys, "argv", ["stubs.py", folder]):
            runpy.run_path(str(PROJECT / "examples" / "stubs.py"))
            stubs = {path.stem: ast.parse(path.read_text()) for path in pathlib.Path(folder).rglob("*.pyi")}
        database = next(part for part in stubs["kestrimor"].body if getattr(part, "name", None) == "Database")
        self.assertIn("sqlSelect", [getattr(part, "name", None) for part in database.body])


unittest.main(argv=["page_test"])
