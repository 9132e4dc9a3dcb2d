"""How the program itself behaves beside python3. Run it with kestrimor_python, and give it that program's path."""

import os
import pathlib
import signal
import subprocess
import sys
import tempfile
import unittest

PROGRAM = sys.argv[1]
# What an abandoned thread holds is not a leak.
ENVIRONMENT = os.environ | {"ASAN_OPTIONS": "detect_leaks=0"}


def run(script, *arguments, beside=""):
    with tempfile.TemporaryDirectory() as folder:
        path = pathlib.Path(folder, "script.py")
        path.write_text(script)
        path.with_name("helper.py").write_text(beside)
        return subprocess.run([PROGRAM, path, *arguments], capture_output=True, text=True, timeout=60, env=ENVIRONMENT)


class Program(unittest.TestCase):
    def test_a_script_gets_its_arguments_and_the_modules_beside_it(self):
        done = run("import helper, sys; print(helper.greeting, sys.argv[1:])", "data.csv", "-x", beside="greeting = 'hi'")
        self.assertEqual((done.stdout, done.returncode), ("hi ['data.csv', '-x']\n", 0))

    def test_a_script_may_have_modules_named_like_those_of_the_standard_library(self):
        names = "ast", "copyreg", "datetime", "functools", "inspect", "keyword", "opcode", "token", "types", "typing"
        script = f"import {', '.join(names)}; print(quor.Lazy(lambda: {'.own + '.join(names)}.own) + quor.python.evaluate_expr('1'))"
        with tempfile.TemporaryDirectory() as folder:
            for name in names:
                pathlib.Path(folder, f"{name}.py").write_text("own = 1")
            done = subprocess.run([PROGRAM, "-S", "-c", script], capture_output=True, text=True,
                                  env=ENVIRONMENT | {"PYTHONPATH": folder})
        self.assertEqual((done.stdout, done.stderr), (f"{len(names) + 1}\n", ""))

    def test_what_can_be_called_is_described_without_modules_that_a_script_may_replace(self):
        done = run("""
import functools, sys
class Adder:
    def __init__(self, start=1): self.start = start
    def __call__(self, number, *more): return self.start + number
class Unready:
    def __getattribute__(self, name): raise RuntimeError
    def __call__(self): pass
@functools.wraps(Adder.__init__)
def decorated(*arguments): pass
for function in Adder, Adder(), len, str.upper, dict, decorated, functools.partial(decorated, 1), Unready():
    print(*(p.name for p in quor.property_value_of(function, "signature").parameters), sep=", ")
print("inspect" in sys.modules)
""")
        self.assertEqual((done.stdout.split("\n"), done.stderr),
                         (["start", "number, more", "obj", "self", "args", "self, start", "start", "args", "False", ""], ""))

    def test_what_python_and_the_runtime_print_comes_in_order(self):
        done = run("print(1); quor.print(2); print(3); quor.print(quor.Lazy(lambda: print(4) or 5)); print(6)")
        self.assertEqual(done.stdout.split(), list("123456"))

    def test_what_a_script_leaves_open_is_written_although_the_runtime_holds_its_functions(self):
        leave = """
import json, os, quor
plain = open(os.dup(1), "w")
plain.write("plain ")
def function(self=None):
    raise ValueError
def total(self):
    return 5
account = quor.defclass(["Account", [27, ("total", quor.Property(total))]])()
class Journal:
    def __del__(self):
        os.write(1, json.dumps({"total": account.total}).encode() + b" ")
journal = Journal()
"""
        for hold in ("signal = quor.Signal(); signal.connect(function)", "quor.watch(account, function)",
                     "unread = quor.Lazy(function)", "quor.Lazy(function).evaluateAsync()",
                     "functions = quor.List(quor.Any)(); functions.append(function)", "quor.Lazy = function"):
            for done in (run(leave + hold), run("import helper", beside=leave + hold)):
                with self.subTest(hold):
                    self.assertEqual((sorted(done.stdout.split()), done.stderr), (["5}", "plain", '{"total":'], ""))

    def test_ctrl_c_interrupts_whatever_the_script_does(self):
        for work in ("list(rows)", "slow_slot()", "sleeper.evaluate()", "quor.Computed.waitFor(sleeper, 0)",
                     "silent_server.perform().status"):
            done = run("""
import kestrimor, os, quor.curl, signal, socket, threading, time
db = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)
db.create()
rows = db.sqlSelect("WITH RECURSIVE t(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM t LIMIT 1000) SELECT n FROM t")
slow_slot = quor.Signal()
slow_slot.connect(lambda: time.sleep(0.3))
sleeper = quor.Lazy(lambda: time.sleep(0.3))
sleeper.evaluateAsync()
server = socket.create_server(("127.0.0.1", 0))
silent_server = quor.curl.CurlRequest("http://127.0.0.1:%d" % server.getsockname()[1])
threading.Timer(0.1, os.kill, (os.getpid(), signal.SIGINT)).start()
try:
    while True:
        """ + work + """
finally:
    print("tidied up")
""")
            with self.subTest(work):
                self.assertEqual((done.stdout, done.returncode), ("tidied up\n", -signal.SIGINT))
                self.assertTrue(done.stderr.endswith("\nKeyboardInterrupt\n"), done.stderr)

    def test_ctrl_c_is_neither_a_text_nor_a_result_and_stops_the_work(self):
        module = """
import os, quor, signal, threading, time
runs = []
def work(*arguments):
    runs.append(1)
    time.sleep(0.3)
    return "result"
lazy, sleepy = quor.Lazy(work), quor.Signal()
for _ in range(100):
    sleepy.connect(lambda: work())
def interrupted(use):
    runs.clear()
    threading.Timer(0.1, os.kill, (os.getpid(), signal.SIGINT)).start()
    try:
        use()
    except KeyboardInterrupt:
        return len(runs)
print([interrupted(use) for use in (lambda: str(lazy), lambda: repr([lazy]), sleepy)], lazy)
threading.Timer(0.1, os.kill, (os.getpid(), signal.SIGINT)).start()
lazy = quor.Lazy(work)
print(lazy)
"""
        done = run("import helper", beside=module)
        self.assertEqual((done.stdout, done.returncode), ("[1, 1, 1] result\n", -signal.SIGINT), done.stderr)

    def test_ctrl_c_stops_a_finalizer_and_the_script_once(self):
        done = run("""
import os, quor, signal
def end(self):
    print("ending")
    os.kill(os.getpid(), signal.SIGINT)
finalizer_entry = 15
closing = quor.defclass(["Closing", [finalizer_entry, end]])()
try:
    del closing
    while True:
        pass
except KeyboardInterrupt:
    print("interrupted")
""")
        self.assertEqual((done.stdout, done.returncode), ("ending\ninterrupted\n", 0), done.stderr)

    def test_a_function_that_the_runtime_calls_can_end_the_script(self):
        for use in ("print(quor.Lazy(leave))", "leaving()"):
            done = run("""
import quor, sys
leave = lambda: sys.exit(3)
leaving = quor.Signal()
leaving.connect(leave)
""" + use + """
print("went on")
""")
            self.assertEqual((done.stdout, done.returncode), ("", 3), done.stderr)

    def test_a_forked_process_ends_although_the_runtime_was_calling_python(self):
        done = run("""
import os, quor, threading
begun, over = threading.Event(), threading.Event()
quor.Lazy(lambda: begun.set() or over.wait()).evaluateAsync()
begun.wait()
child = os.fork()
if child:
    print(os.waitpid(child, 0)[1])
    over.set()
else:
    print("child")
""")
        self.assertEqual(done.stdout, "child\n0\n", done.stderr)

    def test_an_error_of_the_runtime_comes_back_from_another_process(self):
        done = run("""
import concurrent.futures, kestrimor, multiprocessing
def work():
    db = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)
    db.create()
    db.sqlExecute("SELEC")
if __name__ == "__main__":
    with concurrent.futures.ProcessPoolExecutor(1, multiprocessing.get_context("spawn")) as pool:
        print(repr(pool.submit(work).exception()))
""")
        self.assertEqual(done.stdout, "QuorError('near \"SELEC\": syntax error')\n", done.stderr)

    def test_the_interpreter_that_a_script_starts_has_the_library_too(self):
        done = run("import subprocess, sys; subprocess.run([sys.executable, '-c', 'import quor; print(quor)'])")
        self.assertEqual(done.stdout, "<Module quor>\n")

    def test_a_virtual_environment_has_the_library_and_its_packages(self):
        with tempfile.TemporaryDirectory() as folder:
            subprocess.run([PROGRAM, "-m", "venv", "--without-pip", folder], check=True)
            packages = next(pathlib.Path(folder).glob("lib/python*/site-packages"))
            packages.joinpath("package.py").write_text("import quor; print(quor)")
            done = subprocess.run([f"{folder}/bin/python", "-c", "import package"], capture_output=True, text=True,
                                  env=ENVIRONMENT)
        self.assertEqual((done.stdout, done.stderr), ("<Module quor>\n", ""))

    def test_daemon_threads_inside_the_runtime_do_not_disturb_the_end(self):
        script = """
import kestrimor, quor, sys, threading, time
db = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)
db.create()
def work():
    while True:
        quor.Lazy(lambda: [quor.display([1])]).evaluate()
def read():
    while True:
        list(db.sqlSelect("SELECT 1"))
class Slow:
    def __eq__(self, other): time.sleep(0.001)
def compare():
    while True:
        quor.Lazy(lambda: 1) == Slow()
for job in (work, read, compare, quor.Lazy(lambda: time.sleep(1000)).evaluate):
    threading.Thread(target=job, daemon=True).start()
time.sleep(0.02)
sys.exit(3)
"""
        for _ in range(10):
            done = run(script)
            self.assertEqual((done.returncode, "Exception" in done.stderr), (3, False), done.stderr)


unittest.main(argv=["program_test"])
