// The runtime's JSON reader and printer beside CPython's json module.

#include "bench/comparison.h"
#include "bench/real_json.h"
#include "bench/runtimes.h"
#include "quor/builtins/enums/JsonFormat.h"
#include "quor/documents/json/JsonDocument.h"

namespace {

using namespace quor;
using bench::in_python;
using bench::in_quor;
using bench::python_ptr;
using benchmark::DoNotOptimize;
using benchmark::State;

python_ptr call_json(char const* function, python_ptr const& argument) {
    python_ptr const module(PyImport_ImportModule("json"));
    return python_ptr(PyObject_CallMethod(module.get(), function, "(O)", argument.get()));
}

python_ptr python_text() { return python_ptr(PyUnicode_FromString(bench::RealJson().c_str())); }

void read_ours(State& state) {
    String const text = bench::RealJson();
    for (auto _ : state) DoNotOptimize(JsonDocument::fromString(text).unwrap().get());
}

void read_python(State& state) {
    python_ptr const text = python_text();
    for (auto _ : state) DoNotOptimize(call_json("loads", text).get());
}

void print_ours(State& state) {
    JsonDocument const document = JsonDocument::fromString(bench::RealJson()).unwrap();
    for (auto _ : state) DoNotOptimize(document.toString(JsonFormat::COMPACT).get());
}

void print_python(State& state) {
    python_ptr const document = call_json("loads", python_text());
    for (auto _ : state) DoNotOptimize(call_json("dumps", document).get());
}

bench::Comparison const reading("json_document_read", 1.0, in_quor<read_ours>, in_python<read_python>, {1.5});
bench::Comparison const printing("json_document_print", 1.0, in_quor<print_ours>, in_python<print_python>, {1.0});

}  // namespace
