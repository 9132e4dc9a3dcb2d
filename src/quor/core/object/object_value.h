#pragma once

#include <atomic>
#include <cstddef>

#include "quor/core/handle/fwd.h"
#include "quor/core/object/object_kind.h"
#include "quor/core/object/reference_counts.h"
#include "quor/core/support/member_table.h"
#include "quor/core/support/spin_lock.h"

namespace quor::internal {

struct added_members;
class dependency;
struct dynamic_members;

using constant_table = member_table<meta_property_untyped, Any>;

enum class lifetime : bool { counted, static_ };

/// The common part of every runtime object. Make one with `make_object`, hold it through `Any`.
/// A kind derives from it alone, so that the object starts where its memory block does.
class object_value {
public:
    object_value(object_value const&) = delete;
    object_value& operator=(object_value const&) = delete;

    object_kind type() const noexcept { return kind_; }
    bool is_static() const noexcept { return counts_.is_static(); }

    /// Keeps the object for the life of the process and stops counting its references.
    void make_static() const noexcept { counts_.make_static(); }

    void retain() const noexcept { counts_.add_strong(); }
    void release() const noexcept {
        if (counts_.drop_strong()) const_cast<object_value*>(this)->release_last();
    }
    /// Drops a reference that is not the last, which destroys nothing and runs no code. Returns false for the last one.
    [[nodiscard]] bool release_shared() const noexcept { return counts_.drop_shared(); }
    bool is_uniquely_held() const noexcept { return counts_.is_sole_owner(); }

    /// Guards the dynamic members and the fields of the kind.
    spin_lock& lock() const noexcept { return lock_; }

    bool is_frozen() const noexcept { return flags_.load(std::memory_order_relaxed) & kFrozen; }
    void freeze() noexcept { flags_.fetch_or(kFrozen, std::memory_order_relaxed); }
    bool is_silenced() const noexcept { return flags_.load(std::memory_order_relaxed) & kSilenced; }
    void silence() noexcept { flags_.fetch_or(kSilenced, std::memory_order_relaxed); }

    // Each of these four is one load, so the common object without such members takes no lock.
    bool has_dynamic_methods() const noexcept { return flags_.load(std::memory_order_relaxed) & kHasMethods; }
    bool has_dynamic_properties() const noexcept { return flags_.load(std::memory_order_acquire) & kHasProperties; }
    bool has_prototype() const noexcept { return flags_.load(std::memory_order_relaxed) & kHasPrototype; }
    bool has_watchers() const noexcept { return flags_.load(std::memory_order_relaxed) & kHasWatchers; }

    /// False if a notification concerns nobody: no watcher, no cached lazy value, no owner of a container.
    bool has_listeners() const noexcept {
        return flags_.load(std::memory_order_relaxed) & (kHasWatchers | kHasDependents | kHasOwner);
    }

    /// Empty when there is none. Follow a chain of them with `prototype_walk`.
    Any prototype() const noexcept;
    void set_prototype(Any prototype);

    /// The object's own callable or Property of that name; empty when absent or marked as removed.
    Any dynamic_method(meta_method_untyped name) const noexcept;
    Any dynamic_property(meta_property_untyped name) const noexcept;

    /// What the own property's getter gives for this object; empty when there is no such property.
    Any dynamic_property_value(meta_property_untyped name);

    HashMap<String, I_Callable_Generic> dynamic_methods() const;
    HashMap<String, Property> dynamic_properties() const;

    /// The values that some own properties always give, as an enumeration's constants. Until an own property changes,
    /// threads find them by `constant`, without a lock. The object and the table live for ever.
    void set_constants(constant_table const& values);
    Any const* constant(meta_property_untyped name) const noexcept;

    /// These three validate nothing and notify nobody. They return false when the object is frozen.
    bool insert_method(meta_method_untyped name, I_Callable_Generic method);
    bool insert_property_unsafe(meta_property_untyped name, Any property);
    bool insert_property_value_unsafe(meta_property_untyped name, Any value);

    /// Erases the own member, or marks an absent one as removed. False when frozen or already marked.
    bool remove_method(meta_method_untyped name);
    bool remove_property(meta_property_untyped name);

    /// Appends a callable to the object's own watchers. The same one may be added more than once.
    void watch(Any watcher);

    /// Removes the first entry that is this very object.
    bool unwatch(Any const& watcher) noexcept;
    value_vector watchers() const;

    /// Makes the object's next change outdate the cached lazy value that owns `added`.
    void add_dependent(dependency& added);

    /// Whether cached lazy values may depend on the object. Stays true until a change finds none.
    bool has_dependents() const noexcept { return flags_.load(std::memory_order_relaxed) & kHasDependents; }

    /// Appends the lazy values that a change of the object outdates to `values`. For one thread at a time: see
    /// `outdating`.
    void take_dependents(value_vector& values) const noexcept;

    /// Keeps a value alive because native code points into it: until the object dies, or has kept `kMaxKept` more.
    void keep(Any value);
    static constexpr size_t kMaxKept = 64;

    /// The value that was kept last; empty when there is none.
    Any latest_kept() const noexcept;

    /// Tells the watchers of the object's class, then its own.
    void notify(Any const& message, Any const& extra) const;

protected:
    constexpr explicit object_value(object_kind kind, lifetime life = lifetime::counted) noexcept
        : counts_(life == lifetime::static_), kind_(kind) {}
    virtual ~object_value() {
        if (members_) [[unlikely]]
            discard_members();
    }

    /// Called when the strong count has dropped to 0. By default the object is destroyed without a word.
    virtual void on_release_last_strong() noexcept;

    /// The release of kinds that announce it: the watchers hear DESTROYING, then `last_words` runs, if given.
    /// The object is alive meanwhile, and stays so if any of them keeps a reference.
    void announce_and_destroy(void (*last_words)(Any const& self) noexcept = nullptr) noexcept;

    /// Lets `last_words` use the object once more, and destroys it unless that kept a reference.
    void revive_and_destroy(void (*last_words)(Any const& self) noexcept) noexcept;

    /// Runs the destructor. The memory goes when the last weak hold does.
    void destroy() noexcept;

private:
    friend class weak_hold;
    friend class watchers_notifier;
    friend class object_value_container;

    enum : uint8_t {
        kFrozen = 1 << 0,
        kSilenced = 1 << 1,
        kHasMethods = 1 << 2,
        kHasProperties = 1 << 3,
        kHasPrototype = 1 << 4,
        kHasWatchers = 1 << 5,
        kHasOwner = 1 << 6,
        kHasDependents = 1 << 7,
    };

    void release_last() noexcept;
    void release_chain() noexcept;
    void discard_members() noexcept;
    void set_flag(uint8_t flag, bool value) const noexcept;

    // The caller holds the lock. The first two make what is missing.
    dynamic_members& members();
    added_members& added();
    added_members const* added_if_any() const noexcept;

    mutable reference_counts counts_;
    dynamic_members* members_ = nullptr;  // Owned; made on first need.
    object_kind const kind_;
    mutable spin_lock lock_;
    mutable std::atomic<uint8_t> flags_{0};
};

/// Keeps an object's memory, but not the object, alive.
class weak_hold {
public:
    constexpr weak_hold() noexcept = default;

    /// The caller holds a strong reference to `object`, which may be null.
    explicit weak_hold(object_value* object) noexcept;
    weak_hold(weak_hold const& other) noexcept;
    weak_hold& operator=(weak_hold other) noexcept;
    ~weak_hold();

    /// Returns a new reference, or an empty handle once the object has been destroyed.
    Any resolve() const noexcept;
    bool is_expired() const noexcept { return !counts_ || !counts_->has_strong(); }

    /// For comparison only: the object may be gone.
    void const* address() const noexcept { return object_; }

private:
    object_value* object_ = nullptr;
    reference_counts* counts_ = nullptr;
};

}  // namespace quor::internal
