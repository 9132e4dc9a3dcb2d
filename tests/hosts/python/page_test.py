"""Runs what the pages for script authors show. Run it with kestrimor_python."""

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
PAGES = "README.md", "docs/SCRIPTING.md", "docs/CLASSES.md", "hosts/engine/README.md"


def code_of(page, language):
    text = (PROJECT / page).read_text()
    return "\n".join(re.findall(rf"^```{language}\n(.*?)^```$", text, re.DOTALL | re.MULTILINE))


class Page(unittest.TestCase):
    def test_the_examples_print_what_the_comments_say(self):
        for page in PAGES:
            code = code_of(page, "python")
            expected = re.findall(r"^ *print\(.*\)  # (.*)$", code, re.MULTILINE)
            names = {}
            # The page's classes live on, and through their functions these names would.
            self.addCleanup(names.clear)
            with (self.subTest(page), tempfile.TemporaryDirectory() as folder, contextlib.chdir(folder),
                  contextlib.redirect_stdout(io.StringIO()) as printed):
                exec(code, names)
                self.assertEqual(printed.getvalue().splitlines(), expected)
                self.assertTrue(expected)

    def test_the_commands_name_programs_that_exist(self):
        # Some may not have been built yet.
        programs = (pathlib.Path(sys.executable).parents[1] / "build.ninja").read_text()
        for page in "README.md", "docs/ARCHITECTURE.md":
            commands = code_of(page, "sh")
            for script in re.findall(r"scripts/[\w-]+", commands):
                self.assertTrue((PROJECT / script).exists(), script)
            for program in re.findall(r"(?:/bin/|--target )(\w+)", commands):
                self.assertTrue(f"build bin/{program}:" in programs, program)

    def test_the_stubs_for_editors_are_valid_and_know_the_members(self):
        with tempfile.TemporaryDirectory() as folder, unittest.mock.patch.object(sys, "argv", ["stubs.py", folder]):
            runpy.run_path(str(PROJECT / "examples" / "stubs.py"))
            stubs = {path.stem: ast.parse(path.read_text()) for path in pathlib.Path(folder).rglob("*.pyi")}
        database = next(part for part in stubs["kestrimor"].body if getattr(part, "name", None) == "Database")
        self.assertIn("sqlSelect", [getattr(part, "name", None) for part in database.body])


unittest.main(argv=["page_test"])
