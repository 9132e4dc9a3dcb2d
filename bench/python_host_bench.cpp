// Python scripts over the embedded engine and the runtime beside the same in Python's own sqlite3 and classes.

#include <array>
#include <cstdlib>
#include <string>
#include <utility>

#include "bench/comparison.h"
#include "hosts/engine/kestrimor_engine.h"
#include "hosts/python/interpreter.h"
#include "hosts/python/kestrimor_python.h"
#include "quor/core/module/main_thread.h"
#include "quor/core/module/quor_init.h"
#include "quor/languages/python/PythonLanguage.h"

namespace {

using namespace bench;
using benchmark::State;
using quor::I_Callable_Generic;
using quor::PythonLanguage;

/// The classes `ours` and `peer` have a function for each row.
constexpr char kScript[] = R"python(
global ours, peer, folder
import concurrent.futures, kestrimor, quor, sqlite3, tempfile

create = "CREATE TABLE t (a INTEGER PRIMARY KEY, b REAL, c TEXT, d TEXT, e INTEGER)"
insert = "INSERT INTO t VALUES (?, ?, ?, ?, ?)"
select = "SELECT * FROM t"
select_one = "SELECT * FROM t WHERE a = ?"
values = [[n, n / 2, f"text {n}", "a line of text", -n] for n in range(20_000)]
some = range(1, 1_001)

db = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)
db.create()
db.sqlExecute(create)
db.sqlExecute("BEGIN")
for row in values:
    db.sqlExecute(insert, row)
db.sqlExecute("COMMIT")

connection = sqlite3.connect(":memory:", check_same_thread=False, isolation_level=None)
connection.row_factory = sqlite3.Row
connection.execute(create)
connection.executemany(insert, values)

def read(rows):
    for row in rows:
        row["a"], row["b"], row["c"], row["d"], row["e"]

german = "Im Frühling blühen dort die Bäume, während der Bürgermeister seine Gäste begrüßt."

def write_german(execute):
    execute("BEGIN")
    execute("DELETE FROM german")
    for n in some: execute("INSERT INTO german VALUES (?)", [german])
    execute("COMMIT")

def read_german(rows):
    for row in rows: row["line"]

for execute in db.sqlExecute, connection.execute:
    execute("CREATE TABLE german (line TEXT)")
    write_german(execute)

table = db.table("t")

folder = tempfile.TemporaryDirectory()
large_file = folder.name + "/large"
with sqlite3.connect(large_file) as large:
    for n in range(300): large.execute(create.replace(" t ", f" t{n} "))

def edit(get_fields):
    for n in some:
        table.recID = n
        b, c = get_fields()
        b.setValue(n)
        c.setValue("edited")
        table.updateRecord()

def plus(self, n):
    return n + 1

def size(self):
    return 5

methods, properties = 18, 27
Own = quor.defclass(["Own", [methods, plus], [properties, ("size", quor.Property(size))]])
Plain = type("Plain", (), {"plus": plus, "size": property(size)})

numbers, by_name = [*some], {f"name {n}": n for n in some}
our_numbers, our_map = quor.List()(numbers), quor.HashMap()(by_name)

def read_items(items, entries):
    for n in range(1_000): items[n]
    for name in by_name: entries[name]

executor = concurrent.futures.ThreadPoolExecutor()

class Later:
    def __init__(self, function):
        self.function = function

def use(cls):
    class rows:
        instance = cls()
        def python_own_class_create():
            for n in some: cls()
        def python_own_class_method():
            instance = rows.instance
            for n in some: instance.plus(n)
        def python_own_class_property():
            instance = rows.instance
            for n in some: instance.size
    return rows

class ours(use(Own)):
    def python_row_loop():
        read(db.sqlSelect(select))
    def python_record_to_dict():
        for n in some:
            for row in db.sqlSelect(select_one, bindings=[n]): dict(iter(row))
    def python_record_by_name():
        for n in some: read(db.sqlSelect(select_one, bindings=[n]))
    def python_german_written():
        write_german(db.sqlExecute)
    def python_german_read():
        read_german(db.sqlSelect("SELECT * FROM german"))
    def python_edit_records():
        edit(lambda: (table.field("b"), table.field("c")))
    def python_edit_by_kept_fields():
        fields = table.field("b"), table.field("c")
        edit(lambda: fields)
    def python_lazy_lambda():
        for n in some: quor.Lazy(lambda: n)
    def python_items():
        read_items(our_numbers, our_map)
    def python_await_thread():
        for n in range(50):
            lazy = quor.Lazy(lambda: n)
            lazy.evaluateAsync()
            quor.Computed.waitFor(lazy, 0)
    def python_first_query():
        large = kestrimor.Database()
        large.location = large_file
        large.open()
        read(large.sqlSelect("SELECT * FROM t7"))
        large.close()

class peer(use(Plain)):
    def python_row_loop():
        read(connection.execute(select))
    def python_record_to_dict():
        for n in some:
            for row in connection.execute(select_one, [n]): dict(row)
    def python_record_by_name():
        for n in some: read(connection.execute(select_one, [n]))
    def python_german_written():
        write_german(connection.execute)
    def python_german_read():
        read_german(connection.execute("SELECT * FROM german"))
    def python_edit_records():
        for n in some: connection.execute("UPDATE t SET b = ?, c = ? WHERE a = ?", [n, "edited", n])
    python_edit_by_kept_fields = python_edit_records
    def python_lazy_lambda():
        for n in some: Later(lambda: n)
    def python_items():
        read_items(numbers, by_name)
    def python_await_thread():
        for n in range(50): executor.submit(lambda: n).result()
    def python_first_query():
        large = sqlite3.connect(large_file)
        read(large.execute("SELECT * FROM t7"))
        large.close()
)python";

void run(State& state, std::string const& function) {
    static bool const is_ready = kestrimor_engine_install() && quor_init() && kestrimor_python_start() &&
                                 std::atexit([] { kestrimor_python_stop(); }) == 0;
    if (!is_ready) return state.SkipWithError("Python did not start");
    quor::internal::g_yield = kestrimor::python::pause_for_signals;
    static quor::Any const prepared = PythonLanguage::evaluate(kScript).unwrap();
    auto const work = I_Callable_Generic::cast(PythonLanguage::resolve(function).unwrap());
    for (auto _ : state) work().unwrap();
}

struct Row {
    char const* name;
    double wanted_ratio;
    double wanted_with_thread = 0;
};

constexpr std::array kRows{
    Row{"python_row_loop", 6.0, 6.0},
    Row{"python_record_to_dict", 3.2},
    Row{"python_record_by_name", 3.4},
    Row{"python_german_written", 2.5},
    Row{"python_german_read", 3.2},
    Row{"python_edit_records", 7.0},
    Row{"python_edit_by_kept_fields", 5.3},
    Row{"python_lazy_lambda", 22.0},
    Row{"python_own_class_create", 7.0},
    Row{"python_own_class_method", 20.0},
    Row{"python_own_class_property", 11.0},
    Row{"python_first_query", 1.5},
    Row{"python_items", 4.5},
    Row{"python_await_thread", 0, 15.0},
};

template <size_t... kIndex>
std::array<Comparison, sizeof...(kIndex)> compare(std::index_sequence<kIndex...>) {
    return {Comparison(
        kRows[kIndex].name, kRows[kIndex].wanted_ratio,
        [](State& state) { run(state, std::string("ours.") + kRows[kIndex].name); },
        [](State& state) { run(state, std::string("peer.") + kRows[kIndex].name); },
        {kRows[kIndex].wanted_with_thread})...};
}

auto const comparisons = compare(std::make_index_sequence<kRows.size()>());

}  // namespace
