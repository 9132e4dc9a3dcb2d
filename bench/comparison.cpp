#include "bench/comparison.h"

#include <cstdio>
#include <map>
#include <vector>

namespace bench {
namespace {

struct Case {
    std::string name;
    double wanted_ratio;
};

std::vector<Case>& cases() {
    static std::vector<Case> all;
    return all;
}

class RatioReporter : public benchmark::BenchmarkReporter {
public:
    bool ReportContext(Context const&) override { return true; }

    void ReportRuns(std::vector<Run> const& runs) override {
        for (Run const& run : runs) {
            if (run.error_occurred) {
                std::fprintf(stderr, "%s: %s\n", run.benchmark_name().c_str(), run.error_message.c_str());
                failed_ = true;
            } else if (run.aggregate_name == "median") {
                medians_[run.run_name.function_name] = run.GetAdjustedRealTime();
            }
        }
    }

    void Finalize() override {
        for (auto const& [name, wanted_ratio] : cases()) {
            auto const ours = medians_.find(name + "/ours");
            auto const peer = medians_.find(name + "/peer");
            if (ours == medians_.end() || peer == medians_.end()) continue;
            std::printf("%s %.1f %.1f %.2f %.2f\n", name.c_str(), ours->second, peer->second,
                        ours->second / peer->second, wanted_ratio);
        }
    }

    bool failed() const { return failed_; }

private:
    std::map<std::string, double> medians_;
    bool failed_ = false;
};

}  // namespace

Comparison::Comparison(std::string const& name, double wanted_ratio, Body ours, Body peer) {
    cases().push_back({name, wanted_ratio});
    for (auto [side, body] : {std::pair{"/ours", ours}, std::pair{"/peer", peer}})
        benchmark::RegisterBenchmark((name + side).c_str(), body)->Repetitions(11)->MinTime(0.1);
}

}  // namespace bench

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 2;
    bench::RatioReporter reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
    return reporter.failed() ? 1 : 0;
}
