#include "bench/comparison.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <map>
#include <optional>
#include <string_view>
#include <thread>
#include <vector>

namespace bench {
namespace {

struct Case {
    std::string name;
    double wanted_ratio;
    Body ours;
    Body peer;
};

std::vector<Case>& cases() {
    static std::vector<Case> all;
    return all;
}

std::vector<Case>& threaded_cases() {
    static std::vector<Case> all;
    return all;
}

/// Why the run failed, if it did. Google Benchmark 1.8 has renamed what tells that.
std::optional<std::string> failure_of(auto const& run) {
    if constexpr (requires { run.skipped; }) {
        if (run.skipped) return run.skip_message;
    } else {
        if (run.error_occurred) return run.error_message;
    }
    return std::nullopt;
}

class RatioReporter : public benchmark::BenchmarkReporter {
public:
    explicit RatioReporter(std::vector<Case> const& cases) : cases_(cases) {}

    bool ReportContext(Context const&) override { return true; }

    void ReportRuns(std::vector<Run> const& runs) override {
        for (Run const& run : runs) {
            if (auto const failure = failure_of(run)) {
                std::fprintf(stderr, "%s: %s\n", run.benchmark_name().c_str(), failure->c_str());
                failed_ = true;
            } else if (run.aggregate_name == "median") {
                medians_[run.run_name.function_name] = run.GetAdjustedRealTime();
            }
        }
    }

    void Finalize() override {
        for (auto const& [name, wanted_ratio, our_body, peer_body] : cases_) {
            auto const ours = medians_.find(name + "/ours");
            auto const peer = medians_.find(name + "/peer");
            if (ours == medians_.end() || peer == medians_.end()) continue;
            std::printf("%s %.1f %.1f %.2f %.2f\n", name.c_str(), ours->second, peer->second,
                        ours->second / peer->second, wanted_ratio);
        }
    }

    bool failed() const { return failed_; }

private:
    std::vector<Case> const& cases_;
    std::map<std::string, double> medians_;
    bool failed_ = false;
};

}  // namespace

Comparison::Comparison(std::string const& name, double wanted_ratio, Body ours, Body peer, Threaded threaded) {
    if (wanted_ratio > 0) cases().push_back({name, wanted_ratio, ours, peer});
    if (threaded.wanted_ratio > 0)
        threaded_cases().push_back(
            {name + "+thread", threaded.wanted_ratio, ours, threaded.peer ? threaded.peer : peer});
}

}  // namespace bench

int main(int argc, char** argv) {
    char** const end = std::remove(argv, argv + argc, std::string_view("--second_thread"));
    bool const is_threaded = end != argv + argc;
    argc = static_cast<int>(end - argv);
    if (is_threaded) std::thread([] { std::this_thread::sleep_for(std::chrono::hours(1)); }).detach();

    auto const& cases = is_threaded ? bench::threaded_cases() : bench::cases();
    for (auto const& [name, wanted_ratio, ours, peer] : cases) {
        for (auto [side, body] : {std::pair{"/ours", ours}, std::pair{"/peer", peer}})
            benchmark::RegisterBenchmark((name + side).c_str(), body)->UseRealTime()->Repetitions(11)->MinTime(0.1);
    }
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 2;
    bench::RatioReporter reporter(cases);
    benchmark::RunSpecifiedBenchmarks(&reporter);
    return reporter.failed() ? 1 : 0;
}
