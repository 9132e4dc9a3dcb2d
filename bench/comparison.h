#pragma once

#include <benchmark/benchmark.h>

#include <string>

namespace bench {

/// Registers one case: our code beside a peer that does the same work. Define one at namespace scope:
///
///     bench::Comparison const append("list_append", 3.0, ours, cpython);
///
/// The program prints a line for each: name, our time, the peer's time (medians, in nanoseconds),
/// their ratio and the wanted ratio.
struct Comparison {
    using Body = void (*)(benchmark::State&);

    /// `name` holds no blanks. `wanted_ratio` is the most that our time over the peer's may be.
    Comparison(std::string const& name, double wanted_ratio, Body ours, Body peer);
};

}  // namespace bench
