// The script classes over the embedded engine beside Python's sqlite3: in memory, three columns, both called by name.

#include <stdexcept>

#include "bench/comparison.h"
#include "bench/runtimes.h"
#include "hosts/engine/kestrimor_engine.h"
#include "kestrimor_bindings/database/Database.h"
#include "kestrimor_bindings/schema/Cursor.h"
#include "kestrimor_bindings/schema/Field.h"
#include "kestrimor_bindings/sql/SqlStatement.h"
#include "quor/builtins/collections/List.h"

namespace {

using namespace bench;
using namespace quor;
using benchmark::DoNotOptimize;
using benchmark::State;
using quor::kestrimor::Cursor;
using quor::kestrimor::Database;
using quor::kestrimor::SqlStatement;
using Column = quor::kestrimor::Field;

constexpr int kRowCount = 1000;
constexpr char kCreate[] = "CREATE TABLE t (n INTEGER, x REAL, s TEXT)";
constexpr char kInsert[] = "INSERT INTO t VALUES (?, ?, ?)";
constexpr char kSelect[] = "SELECT n, x, s FROM t";
constexpr int kNumber = 123456;
constexpr double kReal = 2.5;
constexpr char kText[] = "a line of text";

constinit meta_method<Any> const $bind{"bind"};
constinit meta_method<Any> const $create{"create"};
constinit meta_method<SqlStatement> const $createStatement{"createStatement"};
constinit meta_method<Any> const $field{"field"};
constinit meta_method<Boolean> const $firstRecord{"firstRecord"};
constinit meta_method<Boolean> const $nextRecord{"nextRecord"};
constinit meta_method<Integer> const $sqlExecute{"sqlExecute"};
constinit meta_method<Cursor> const $sqlSelect{"sqlSelect"};
constinit meta_method<Any> const $value{"value"};

/// Inserts inside one open transaction, as Python's module does by itself.
struct OurTable {
    OurTable() {
        $create(database).unwrap();
        for (char const* command : {kCreate, "BEGIN"}) $sqlExecute(database, String(command)).unwrap();
        statement = $createStatement(database, String(kInsert)).unwrap();
    }

    void insert() const {
        $bind(statement, row).unwrap();
        $sqlExecute(statement).unwrap();
    }

    Database const database{qmx::kStorage_RAM};
    List<Any> const row{kNumber, kReal, String(kText)};
    Any statement;
};

python_ptr checked(PyObject* result) {
    if (result) return python_ptr(result);
    PyErr_Print();
    throw std::runtime_error("Python's sqlite3 failed");
}

struct PythonTable {
    PythonTable() { checked(PyObject_CallMethod(cursor.get(), "execute", "s", kCreate)); }

    void insert() const {
        PyObject* const arguments[] = {cursor.get(), command.get(), row.get()};
        checked(PyObject_VectorcallMethod(execute.get(), arguments, 3, nullptr));
    }

    python_ptr const sqlite = checked(PyImport_ImportModule("sqlite3"));
    python_ptr const connection = checked(PyObject_CallMethod(sqlite.get(), "connect", "s", ":memory:"));
    python_ptr const cursor = checked(PyObject_CallMethod(connection.get(), "cursor", nullptr));
    python_ptr const execute = checked(PyUnicode_InternFromString("execute"));
    python_ptr const command = checked(PyUnicode_FromString(kInsert));
    python_ptr const row = checked(Py_BuildValue("(ids)", kNumber, kReal, kText));
};

template <class Table>
void insert_rows(State& state) {
    Table const table;
    for (auto _ : state) table.insert();
}

Column column(Cursor const& cursor, int index) { return Result<Column>::from($field(cursor, index)).unwrap(); }

void read_ours(State& state) {
    OurTable const table;
    for (int i = 0; i < kRowCount; ++i) table.insert();
    String const query(kSelect);
    while (state.KeepRunningBatch(kRowCount)) {
        Cursor const cursor = $sqlSelect(table.database, query).unwrap();
        Column const columns[] = {column(cursor, 1), column(cursor, 2), column(cursor, 3)};
        for (bool more = $firstRecord(cursor).unwrap().value(); more; more = $nextRecord(cursor).unwrap().value())
            for (Column const& field : columns) DoNotOptimize($value(field).unwrap().get());
    }
}

void read_python(State& state) {
    PythonTable const table;
    for (int i = 0; i < kRowCount; ++i) table.insert();
    python_ptr const query = checked(PyUnicode_FromString(kSelect));
    while (state.KeepRunningBatch(kRowCount)) {
        python_ptr const rows =
            checked(PyObject_CallMethodOneArg(table.cursor.get(), table.execute.get(), query.get()));
        while (python_ptr const row{PyIter_Next(rows.get())})
            for (int column = 0; column < 3; ++column) DoNotOptimize(PyTuple_GetItem(row.get(), column));
    }
}

template <void (*Body)(State&)>
void over_engine(State& state) {
    if (!kestrimor_engine_install()) return state.SkipWithError("the engine did not start");
    in_quor<Body>(state);
}

Comparison const comparisons[] = {
    {"row_bind_insert", 1.4, over_engine<insert_rows<OurTable>>, in_python<insert_rows<PythonTable>>, {1.35}},
    {"row_select_read", 1.4, over_engine<read_ours>, in_python<read_python>, {1.5}},
};

}  // namespace
