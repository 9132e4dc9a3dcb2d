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

import kestrimor
import quor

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

    def test_a_rebuilt_table_keeps_all_that_belongs_to_it(self):
        code = code_of("hosts/engine/README.md", "python")
        program = code[code.index('table = "people"'):]
        db = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)
        db.create()
        db.sqlExecute("""
            CREATE TABLE people(city TEXT, id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT);
            CREATE TABLE pets(owner INTEGER REFERENCES people ON DELETE CASCADE);
            CREATE TABLE log(name TEXT);
            CREATE UNIQUE INDEX by_name ON people(name);
            CREATE VIEW names AS SELECT name FROM people;
            CREATE TRIGGER added AFTER INSERT ON People BEGIN INSERT INTO log VALUES (NEW.name); END;
            CREATE TRIGGER homeless AFTER DELETE ON pets BEGIN DELETE FROM people WHERE id = OLD.owner; END;
            INSERT INTO people VALUES ('Rome', 1, 'Ann'), ('Oslo', 3, 'Bob'), (NULL, 9, NULL);
            INSERT INTO pets VALUES (3)""")
        state = lambda: [[list(row) for row in db.sqlSelect(query)] for query in (
            "SELECT name, sql FROM sqlite_schema WHERE name <> 'people' ORDER BY name", "SELECT id, name, city FROM people",
            "SELECT * FROM sqlite_sequence", "SELECT * FROM pets", "SELECT * FROM log", "PRAGMA foreign_keys")]

        before = state()
        with self.assertRaisesRegex(QuorError, "NOT NULL"):
            exec(program, {"db": db})
        self.assertEqual(state(), before)

        db.sqlExecute("DELETE FROM people WHERE id = 9")
        before = state()
        exec(program, {"db": db})
        self.assertEqual(state(), before)
        self.assertRaises(QuorError, db.sqlExecute, "INSERT INTO people(name) VALUES (NULL)")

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
        quor.get_module("shop.orders")
        with tempfile.TemporaryDirectory() as folder, unittest.mock.patch.object(sys, "argv", ["stubs.py", folder]):
            runpy.run_path(str(PROJECT / "examples" / "stubs.py"))
            stubs = {path.stem: ast.parse(path.read_text()) for path in pathlib.Path(folder).rglob("*.pyi")}
        database = next(part for part in stubs["kestrimor"].body if getattr(part, "name", None) == "Database")
        self.assertIn("sqlSelect", [getattr(part, "name", None) for part in database.body])
        self.assertIn("orders", stubs)


unittest.main(argv=["page_test"])
