/*
 * Plans failures of memory requests or file calls and checks that code under test cleans up after
 * each. `during` arms a fault for the current thread, the replaced system functions ask `strikes`
 * whether to fail, and `sweep` moves the failing position on until the work finishes without
 * reaching it.
 */
#include "tests/support/faults/fault.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <filesystem>

namespace faults {
namespace {

// The fault that `strikes` consults on this thread, null outside `during`. It is not owned.
constinit thread_local fault* t_armed = nullptr;

std::ptrdiff_t open_descriptors() {
    // Listing the directory opens a descriptor of its own, but it is in both counts and cancels
    // out.
    return std::ranges::distance(std::filesystem::directory_iterator("/proc/self/fd"));
}

/// Returns whether the work got as far as the planned failure.
bool strikes_in(std::function<void(fault&)> const& attempt, fault planned, growth kept) {
    std::ptrdiff_t const descriptors = open_descriptors();
    std::ptrdiff_t const blocks = live_blocks();
    attempt(planned);
    // A recorded test failure keeps memory itself, so the count would mean nothing after one.
    // Fewer blocks than before are fine, as the work may free older ones.
    if (kept == growth::none && !testing::Test::HasFailure()) {
        EXPECT_LE(live_blocks() - blocks, 0) << "blocks leaked";
    }
    EXPECT_EQ(open_descriptors(), descriptors);
    return planned.has_struck();
}

void sweep(resource kind, std::function<void(fault&)> const& attempt, growth kept) {
    // Work that makes two requests is struck at positions 1 and 2, both ways; at 3 nothing strikes
    // and the sweep ends.
    for (size_t position = 1;; ++position) {
        for (fault::duration const how_long : {fault::duration::once, fault::duration::lasting}) {
            SCOPED_TRACE(testing::Message() << "failing request " << position
                                            << (how_long == fault::duration::lasting ? " and all after it" : ""));
            bool const struck = strikes_in(attempt, {kind, position, how_long}, kept);
            ASSERT_TRUE(struck || position > 1) << "there was nothing to fail";
            if (!struck || testing::Test::HasFailure()) return;
        }
    }
}

}  // namespace

fault::armed::armed(fault& planned) noexcept { t_armed = &planned; }

// Disarms completely and does not restore an outer fault, so calls to `during` must not be nested
// on a thread.
fault::armed::~armed() { t_armed = nullptr; }

// A sanitizer's own start-up allocates, before instrumented code can run.
__attribute__((no_sanitize("address", "undefined"))) bool fault::strikes(resource kind) noexcept {
    fault* const planned = t_armed;
    if (!planned || planned->kind_ != kind) return false;
    size_t const position = ++planned->requests_;
    // With position 3, `once` fails only the third request, `lasting` the third and all later
    // ones.
    return planned->duration_ == duration::lasting ? position >= planned->position_ : position == planned->position_;
}

void for_each_fault(resource kind, std::function<void(fault&)> const& attempt, growth kept) {
    // The first round meets what is made on first use and kept; only the second can tell a leak.
    sweep(kind, attempt, growth::allowed);
    if (!testing::Test::HasFailure()) sweep(kind, attempt, kept);
}

size_t allocations_of(std::function<void()> const& work) {
    work();
    // No run gets as far as `SIZE_MAX` requests, so this fault only counts.
    fault never(resource::memory, SIZE_MAX, fault::duration::once);
    never.during(work);
    return never.requests();
}

}  // namespace faults
