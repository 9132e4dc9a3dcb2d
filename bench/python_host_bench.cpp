// A Python script over the embedded engine beside the same script over Python's sqlite3: 20,000 rows of five columns.

#include "bench/comparison.h"
#include "hosts/engine/kestrimor_engine.h"
#include "hosts/python/kestrimor_python.h"
#include "quor/core/module/quor_init.h"
#include "quor/languages/python/PythonLanguage.h"

namespace {

using namespace bench;
using benchmark::State;
using quor::I_Callable_Generic;
using quor::PythonLanguage;

constexpr char kScript[] = R"python(
global read_ours, read_sqlite3
import kestrimor, sqlite3

create = "CREATE TABLE t (a INTEGER, b REAL, c TEXT, d TEXT, e INTEGER)"
insert = "INSERT INTO t VALUES (?, ?, ?, ?, ?)"
select = "SELECT * FROM t"
values = [[n, n / 2, f"text {n}", "a line of text", -n] for n in range(20_000)]

db = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)
db.create()
db.sqlExecute(create)
db.sqlExecute("BEGIN")
for row in values:
    db.sqlExecute(insert, row)
db.sqlExecute("COMMIT")

connection = sqlite3.connect(":memory:", check_same_thread=False)
connection.row_factory = sqlite3.Row
connection.execute(create)
connection.executemany(insert, values)

def read(rows):
    for row in rows:
        row["a"], row["b"], row["c"], row["d"], row["e"]

def read_ours():
    read(db.sqlSelect(select))

def read_sqlite3():
    read(connection.execute(select))
)python";

void run(State& state, char const* function) {
    static bool const is_ready = kestrimor_engine_install() && quor_init() && kestrimor_python_start();
    if (!is_ready) return state.SkipWithError("Python did not start");
    static quor::Any const prepared = PythonLanguage::evaluate(kScript).unwrap();
    auto const read = I_Callable_Generic::cast(PythonLanguage::resolve(function).unwrap());
    for (auto _ : state) read().unwrap();
}

Comparison const comparison(
    "python_row_loop", 6.0, [](State& state) { run(state, "read_ours"); },
    [](State& state) { run(state, "read_sqlite3"); }, {6.0});

}  // namespace
