#pragma once

#include <benchmark/benchmark.h>

#include <string>

namespace bench {

using Body = void (*)(benchmark::State&);

/// What to expect of a case while the process has a second thread, which only sleeps: reference counts and locks then
/// need atomic instructions. The program measures that instead when it is called with "--second_thread".
struct Threaded {
    double wanted_ratio = 0;  ///< 0 for a case that is not measured so.
    Body peer = nullptr;      ///< Null for the same peer.
};

/// Registers one case: our code beside a peer that does the same work. Define one at namespace scope:
///
///     bench::Comparison const append("list_append", 1.9, ours, cpython, {0.75, locked_vector});
///
/// The program prints a line for each: name, our time, the peer's time (medians, in nanoseconds),
/// their ratio and the wanted ratio.
struct Comparison {
    /// `name` holds no blanks. `wanted_ratio` is the most that our time over the peer's may be; 0 for a case that
    /// starts threads, and so is measured only beside a second one.
    Comparison(std::string const& name, double wanted_ratio, Body ours, Body peer, Threaded threaded = {});
};

}  // namespace bench
