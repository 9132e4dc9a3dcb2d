#include <cJSON.h>
#include <malloc.h>

#include <string>

#include "QMX/publ/Util_classes/Readers/json_parse.h"
#include "bench/comparison.h"
#include "bench/real_json.h"

namespace {

/// Otherwise the C library returns freed memory to the system after some parses and not after others, and the page
/// faults of taking it back outweigh the parsing.
void KeepFreedMemory() {
    constexpr int kMoreThanOneParseNeeds = 32 << 20;
    mallopt(M_MMAP_THRESHOLD, kMoreThanOneParseNeeds);
    mallopt(M_TRIM_THRESHOLD, 8 * kMoreThanOneParseNeeds);
}

void ParseInPlace(benchmark::State& state) {
    KeepFreedMemory();
    std::string const source = bench::RealJson();
    for (auto _ : state) {
        std::string text = source;
        qmx::JsonAllocator allocator;
        qmx::JsonValue value;
        char* end = nullptr;
        if (qmx::json_parse(text.data(), &end, &value, allocator) != qmx::kJsonOk)
            return state.SkipWithError("the sample is missing or is not JSON");
    }
}

void ParseWithCJson(benchmark::State& state) {
    KeepFreedMemory();
    std::string const source = bench::RealJson();
    for (auto _ : state) cJSON_Delete(cJSON_Parse(source.c_str()));
}

bench::Comparison const parse("json_parse_in_place", 0.4, ParseInPlace, ParseWithCJson);

}  // namespace
