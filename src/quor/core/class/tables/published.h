#pragma once

#include <atomic>
#include <forward_list>
#include <utility>

namespace quor::internal {

/// The versions of a value that any thread reads without a lock. A version never changes, and stays for as long as
/// this object does. Writers hold a `definition_guard`.
template <class T>
class published {
public:
    /// `initial` outlives this object.
    explicit published(T const& initial) noexcept : current_(&initial) {}

    T const& get() const noexcept { return *current_.load(std::memory_order_acquire); }

    void publish(T&& version) { revert_to(versions_.emplace_front(std::move(version))); }

    /// Publishes a copy that `change` has been applied to.
    template <class Change>
    void change(Change const& change) {
        T changed = get();
        change(changed);
        publish(std::move(changed));
    }

    /// `version` is one that `get` has given.
    void revert_to(T const& version) noexcept { current_.store(&version, std::memory_order_release); }

private:
    std::atomic<T const*> current_;
    std::forward_list<T> versions_;
};

}  // namespace quor::internal
