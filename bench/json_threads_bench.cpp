#include <algorithm>
#include <array>
#include <string>
#include <thread>
#include <vector>

#include "QMX/publ/Util_classes/Json/Json.h"
#include "bench/comparison.h"

namespace {

constexpr int kReaders = 8;

qmx::Json ManyTexts() {
    std::string json = R"({"texts": ["some text")";
    for (int i = 0; i < 20'000; ++i) json += R"(, "some text")";
    return qmx::Json((json + "]}").c_str());
}

void ReadTexts(qmx::Json const& document) {
    benchmark::DoNotOptimize(document.get_Strings_Matrix("texts")->get_Count());
}

/// Each thread has a document of its own, but all take the engine lock for each text.
void ReadAtOnce(benchmark::State& state) {
    std::array<qmx::Json, kReaders> documents;
    std::ranges::generate(documents, ManyTexts);
    for (auto _ : state) {
        std::vector<std::jthread> threads;
        for (qmx::Json const& document : documents) threads.emplace_back([&] { ReadTexts(document); });
    }
}

void ReadInTurn(benchmark::State& state) {
    qmx::Json const document = ManyTexts();
    for (auto _ : state) {
        for (int i = 0; i < kReaders; ++i) ReadTexts(document);
    }
}

bench::Comparison const readers("json_read_by_eight_threads", 5.0, ReadAtOnce, ReadInTurn);

}  // namespace
