#include <array>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "QMX/publ/Values/QMX_Value_Factory.h"
#include "QMX/publ/Values/toValue.h"
#include "bench/comparison.h"

namespace {

using qmx::I_Value_Ptr;

/// Numbers of many lengths and both signs; one iteration converts them all.
constexpr std::array<long long, 8> kNumbers{
    7, -42, 65'535, -1'234'567, 2'147'483'648, -987'654'321'012, 1'000'000'000'000'001, -9'223'372'036'854'775'807};

/// Converts a source made of each number into a value of `type`.
void ConvertAll(benchmark::State& state, qmx::I_Value* (*makeSource)(long long), unsigned type) {
    std::vector<I_Value_Ptr> sources;
    for (long long const number : kNumbers) sources.emplace_back(makeSource(number));
    I_Value_Ptr const target = qmx::internal::CreateValue(type, 0);
    for (auto _ : state) {
        for (I_Value_Ptr const& source : sources)
            benchmark::DoNotOptimize(qmx::ConvertValue(source.get(), target.get()));
    }
}

void LLongToString(benchmark::State& state) { ConvertAll(state, qmx::toValue_llong, qmx::kTypeString); }

void StringToLLong(benchmark::State& state) {
    ConvertAll(
        state, [](long long number) { return qmx::toValue_string(std::to_string(number).c_str()); }, qmx::kTypeLLong);
}

void Snprintf(benchmark::State& state) {
    char text[21];
    for (auto _ : state) {
        for (long long number : kNumbers) {
            benchmark::DoNotOptimize(number);
            benchmark::DoNotOptimize(std::snprintf(text, sizeof text, "%lli", number));
            benchmark::DoNotOptimize(text);
        }
    }
}

void Strtoll(benchmark::State& state) {
    std::vector<std::string> texts;
    for (long long const number : kNumbers) texts.push_back(std::to_string(number));
    for (auto _ : state) {
        for (std::string const& text : texts) benchmark::DoNotOptimize(std::strtoll(text.c_str(), nullptr, 10));
    }
}

bench::Comparison const toText("llong_to_string", 1.0, LLongToString, Snprintf);
bench::Comparison const toNumber("string_to_llong", 1.0, StringToLLong, Strtoll);

}  // namespace
