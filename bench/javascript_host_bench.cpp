// JavaScript on the runtime's objects beside the same on the interpreter's own. Reads of one property are compared with
// a `Proxy` that returns a constant, as no live object can be faster.

#include <duktape.h>

#include <string>
#include <utility>

#include "bench/comparison.h"
#include "hosts/engine/kestrimor_engine.h"
#include "hosts/javascript/kestrimor_javascript.h"
#include "quor/core/module/quor_init.h"
#include "quor/languages/javascript/JavaScriptLanguage.h"

namespace {

using benchmark::State;
using quor::I_Callable_Generic;
using quor::JavaScriptLanguage;

/// Works on the variables that `kOurs` and `kPeer` create.
constexpr char kWork[] = R"javascript(
var order = 0;
var work = {
    javascript_map_read: function () { for (var n = 0; n < 1000; ++n) map.year; },
    javascript_list_read: function () { for (var n = 0; n < 1000; ++n) list[n]; },
    javascript_row_read: function () { for (var n = 0; n < 1000; ++n) row.year; },
    javascript_sort: function () {
        // Another order than the last time, since sorted rows take less time.
        var factor = ++order % 2 ? 7919 : 1;
        books.sort(function (a, b) { return a.year * factor % 1009 - b.year * factor % 1009; });
    },
    javascript_json_of_rows: function () { JSON.stringify(rows); },
};
)javascript";

constexpr char kOurs[] = R"javascript(
function newList(items) {
    var list = quor.List(quor.Any)();
    list.extend(items);
    return list;
}
var map = quor.HashMap(quor.String, quor.Any)();
map.title = 'Emma';
map.year = 1815;
var thousand = [];
for (var n = 0; n < 1000; ++n) thousand.push(n);
var list = newList(thousand);
var db = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM);
db.create();
db.sqlExecute('CREATE TABLE books (title TEXT, year INTEGER, price REAL)');
for (var n = 0; n < 100; ++n) db.sqlExecute('INSERT INTO books VALUES (?, ?, ?)', ['Title ' + n, 1800 + n, n + 0.5]);
var rows = newList([]);
db.sqlSelect('SELECT * FROM books').forEach(function (found) { rows.push(found); });
var row = rows[0], books = newList(rows);
)javascript";

constexpr char kPeer[] = R"javascript(
var map = new Proxy({}, {get: trap}), list = map, row = map;
var rows = [];
for (var n = 0; n < 100; ++n)
    rows.push({0: 'Title ' + n, title: 'Title ' + n, 1: 1800 + n, year: 1800 + n, 2: n + 0.5, price: n + 0.5});
var books = rows.slice();
)javascript";

bool start_ours() {
    static bool const is_started = kestrimor_engine_install() && quor_init() && kestrimor_javascript_start() &&
                                   !JavaScriptLanguage::evaluate(kOurs).isError() &&
                                   !JavaScriptLanguage::evaluate(kWork).isError();
    return is_started;
}

template <auto& kName>
void ours(State& state) {
    if (!start_ours()) return state.SkipWithError("JavaScript did not start");
    auto const work = I_Callable_Generic::cast(JavaScriptLanguage::evaluate(std::string("work.") + kName).unwrap());
    for (auto _ : state) work().unwrap();
}

duk_context* start_peer() {
    static duk_context* const context = duk_create_heap_default();
    static bool is_started = false;
    if (std::exchange(is_started, true)) return context;
    auto const trap = [](duk_context* active) -> duk_ret_t { return duk_push_int(active, 1815), 1; };
    duk_push_c_function(context, trap, 3);
    duk_put_global_string(context, "trap");
    duk_eval_string_noresult(context, kPeer);
    duk_eval_string_noresult(context, kWork);
    return context;
}

template <auto& kName>
void peer(State& state) {
    duk_context* const context = start_peer();
    duk_get_global_string(context, "work");
    duk_get_prop_string(context, -1, kName);
    for (auto _ : state) {
        duk_dup_top(context);
        duk_call(context, 0);
        duk_pop(context);
    }
    duk_pop_2(context);
}

template <auto& kName>
bench::Comparison compare(double wanted_ratio) {
    return bench::Comparison(kName, wanted_ratio, ours<kName>, peer<kName>);
}

constexpr char kMapRead[] = "javascript_map_read";
constexpr char kListRead[] = "javascript_list_read";
constexpr char kRowRead[] = "javascript_row_read";
constexpr char kSort[] = "javascript_sort";
constexpr char kJsonOfRows[] = "javascript_json_of_rows";

bench::Comparison const comparisons[] = {compare<kMapRead>(2.4), compare<kListRead>(2.4), compare<kRowRead>(3.2),
                                         compare<kSort>(4), compare<kJsonOfRows>(3.8)};

}  // namespace
