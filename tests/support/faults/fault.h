#pragma once

#include <cstddef>
#include <functional>

// Makes this thread's requests for memory, or its file calls, fail on purpose: those of the library, of the engine and
// of SQLite alike. A program that links `fault_injection` has its own `malloc`, `open` and so on.

namespace faults {

enum class resource { memory, files };

/// One planned failure.
class fault {
public:
    enum class duration : bool { once, lasting };

    /// The `position`th request, counted from 1, fails; with `lasting`, so does every one after it.
    fault(resource kind, size_t position, duration how_long) noexcept
        : kind_(kind), position_(position), duration_(how_long) {}

    /// What `work` returns. Only the requests made inside it count, and can fail.
    template <class Work>
    decltype(auto) during(Work const& work) {
        armed const scope(*this);
        return work();
    }

    size_t requests() const noexcept { return requests_; }
    bool has_struck() const noexcept { return requests_ >= position_; }

    /// For the stand-ins of the system's functions: counts a request and tells whether it is to fail.
    static bool strikes(resource kind) noexcept;

private:
    struct armed {
        explicit armed(fault& planned) noexcept;
        ~armed();
    };

    resource const kind_;
    size_t const position_;
    duration const duration_;
    size_t requests_ = 0;
};

/// Whether an attempt may keep memory for good, as the definition of a native class does.
enum class growth : bool { none, allowed };

/// Runs `attempt` with the first request failing, then the second, and so on until it makes no more: each alone,
/// and with all that follow it. The test fails if an attempt leaves memory or a descriptor behind, and stops at the
/// first attempt that fails it.
void for_each_fault(resource kind, std::function<void(fault&)> const& attempt, growth kept = growth::none);

/// How often `work` asks for memory, once a first run has filled the caches.
size_t allocations_of(std::function<void()> const& work);

/// The blocks that this thread has allocated, less those that it has freed.
std::ptrdiff_t live_blocks() noexcept;

}  // namespace faults
