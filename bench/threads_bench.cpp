// Eight threads that share nothing beside one that does the work of all: 0.13 if they do not notice each other.

#include <thread>
#include <vector>

#include "bench/comparison.h"
#include "bench/runtimes.h"
#include "hosts/engine/kestrimor_engine.h"
#include "kestrimor_bindings/database/Database.h"
#include "kestrimor_bindings/schema/Cursor.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/time/Date.h"

namespace {

using namespace quor;
using benchmark::DoNotOptimize;
using benchmark::State;
using quor::kestrimor::Cursor;
using quor::kestrimor::Database;

constexpr int kThreads = 8;
constexpr int kRounds = 100'000;

constinit meta_method<Any> const $create{"create"};
constinit meta_method<Integer> const $sqlExecute{"sqlExecute"};
constinit meta_method<Cursor> const $sqlSelect{"sqlSelect"};

void fill_and_read_list() {
    List<Integer> const list;
    for (int i = 0; i < kRounds; ++i) list.append(i).unwrap();
    for (Integer const& item : list) DoNotOptimize(item.value());
}

void read_property() {
    Any const date = Date(2000, 1, 1);
    for (int i = 0; i < kRounds; ++i) DoNotOptimize(date.propertyValue("year").get());
}

void make_errors() {
    for (int i = 0; i < kRounds; ++i) DoNotOptimize(Error("No such file."_string).get());
}

void use_database() {
    Database const database(qmx::kStorage_RAM);
    $create(database).unwrap();
    $sqlExecute(database, "CREATE TABLE t (n INTEGER, s TEXT)"_string).unwrap();
    for (int i = 0; i < kRounds / 20; ++i) {
        $sqlExecute(database, "INSERT INTO t VALUES (1, 'a line of text')"_string).unwrap();
        DoNotOptimize($sqlSelect(database, "SELECT * FROM t WHERE rowid = 1"_string).unwrap().at(0).unwrap().get());
    }
}

template <void (*Work)()>
void at_once(State& state) {
    for (auto _ : state) {
        std::vector<std::jthread> threads;
        for (int i = 0; i < kThreads; ++i) threads.emplace_back(Work);
    }
}

template <void (*Work)()>
void in_turn(State& state) {
    for (auto _ : state)
        for (int i = 0; i < kThreads; ++i) Work();
}

template <void (*Body)(State&)>
void over_engine(State& state) {
    if (!kestrimor_engine_install()) return state.SkipWithError("the engine did not start");
    bench::in_quor<Body>(state);
}

template <void (*Work)()>
bench::Comparison compare(char const* name) {
    return {name, 0, over_engine<at_once<Work>>, over_engine<in_turn<Work>>, {0.35}};
}

bench::Comparison const comparisons[] = {
    compare<fill_and_read_list>("list_by_eight_threads"),
    compare<read_property>("property_by_eight_threads"),
    compare<make_errors>("error_by_eight_threads"),
    compare<use_database>("database_by_eight_threads"),
};

}  // namespace
