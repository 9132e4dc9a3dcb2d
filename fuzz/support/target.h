#pragma once

#include <cstdint>
#include <source_location>
#include <string_view>

namespace fuzz {

/// What each target defines. The runtime is started and the engine installed; no zero follows the input.
/// An exception that escapes is a finding.
void run(std::string_view input);

/// Ends the process, naming the caller's line, when a property does not hold.
void require(bool holds, std::source_location where = std::source_location::current());

/// Removes the first byte, by which a target chooses how to read the rest; 0 when there is none.
uint8_t take_byte(std::string_view& input);

/// False when `work` throws one of the `Refusals`, the exceptions by which it may answer bad input.
template <class Refusal, class... Refusals>
bool succeeds(auto const& work) {
    try {
        if constexpr (sizeof...(Refusals) > 0) return succeeds<Refusals...>(work);
        work();
        return true;
    } catch (Refusal const&) {
        return false;
    }
}

}  // namespace fuzz

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv);
extern "C" int LLVMFuzzerTestOneInput(uint8_t const* data, size_t size);
