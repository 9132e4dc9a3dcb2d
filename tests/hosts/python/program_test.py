"""How the program itself behaves beside python3. Run it with kestrimor_python, and give it that program's path."""

import os
import pathlib
import signal
import subprocess
import sys
import tempfile
import unittest

PROGRAM = sys.argv[1]


def run(script, *arguments, beside=""):
    with tempfile.TemporaryDirectory() as folder:
        path = pathlib.Path(folder, "script.py")
        path.write_text(script)
        path.with_name("helper.py").write_text(beside)
        # What an abandoned thread holds is not a leak.
        environment = os.environ | {"ASAN_OPTIONS": "detect_leaks=0"}
        return subprocess.run([PROGRAM, path, *arguments], capture_output=True, text=True, timeout=60, env=environment)


class Program(unittest.TestCase):
    def test_a_script_gets_its_arguments_and_the_modules_beside_it(self):
        done = run("import helper, sys; print(helper.greeting, sys.argv[1:])", "data.csv", "-x", beside="greeting = 'hi'")
        self.assertEqual((done.stdout, done.returncode), ("hi ['data.csv', '-x']\n", 0))

    def test_ctrl_c_interrupts_a_loop_over_rows(self):
        done = run("""
import kestrimor, os, signal, threading
db = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)
db.create()
rows = db.sqlSelect("WITH RECURSIVE t(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM t LIMIT 1000) SELECT n FROM t")
threading.Timer(0.1, os.kill, (os.getpid(), signal.SIGINT)).start()
try:
    while True:
        list(rows)
finally:
    print("tidied up")
""")
        self.assertEqual((done.stdout, done.returncode), ("tidied up\n", -signal.SIGINT))
        self.assertTrue(done.stderr.endswith("KeyboardInterrupt\n"), done.stderr)

    def test_daemon_threads_inside_the_runtime_do_not_disturb_the_end(self):
        script = """
import quor, sys, threading, time
def work():
    while True:
        quor.Lazy(lambda: [quor.display([1])]).evaluate()
for job in (work, work, quor.Lazy(lambda: time.sleep(1000)).evaluate):
    threading.Thread(target=job, daemon=True).start()
time.sleep(0.02)
sys.exit(3)
"""
        for _ in range(10):
            done = run(script)
            self.assertEqual((done.returncode, "Exception" in done.stderr), (3, False), done.stderr)


unittest.main(argv=["program_test"])
