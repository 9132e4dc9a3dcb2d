#pragma once

#include "quor/core/handle/Any.h"
#include "quor/core/handle/builtin_class.h"

namespace quor::internal {

/// True for a lazy value and a weak reference, which stand for another value.
inline bool is_wrapped(Any const& value) noexcept {
    return value.is(object_kind::computed) || value.is(object_kind::weak_ref);
}

/// Evaluates lazy values and resolves weak references until neither is left. A dead reference gives an empty handle;
/// a value that never comes to an end gives the Error "Recursion detected!".
Any unwrap(Any value);

/// Visits a value and then its prototypes. A chain that returns to itself ends.
///
///     for (prototype_walk walk(value); walk; walk.next())
///         if (has_it(*walk)) return *walk;
class prototype_walk {
public:
    enum class unwrapping : bool { none, each_link };

    explicit prototype_walk(Any value, unwrapping mode = unwrapping::each_link);

    explicit operator bool() const noexcept { return static_cast<bool>(current_); }
    Any const& operator*() const noexcept { return current_; }
    Any const* operator->() const noexcept { return &current_; }

    /// Goes to the prototype of the current value.
    void next();

    /// Goes to `link` instead: for a walk that unwraps one step at a time, or asks a hook for the prototype.
    void go_to(Any link);

private:
    Any current_;
    Any landmark_;
    uint32_t steps_ = 0;
    unwrapping const mode_;
};

/// One row for each handle: which values it can hold. A value is accepted if any column accepts it.
/// A row with no column filled accepts the instances of the handle's class, as `cast_object` does.
struct cast_rule {
    /// Objects of these kinds.
    kind_set kinds = {};

    /// Instances whose class has this bit. The handle's class sets it.
    builtin_class bit = builtin_class::none;

    /// Whatever else this accepts, such as some boxes. It gets an unwrapped value that is not empty.
    bool (*test)(Any const& value) = nullptr;

    bool walks_prototypes = true;

    constexpr bool is_by_class() const noexcept { return kinds.empty() && bit == builtin_class::none && !test; }
};

/// The first value that the rule accepts: `value` unwrapped, then its prototypes. Empty when there is none.
/// An instance is judged by its effective class.
Any cast_by_rule(Any const& value, cast_rule const& rule);

/// The predicate of a handle's Type: the rule accepts `value`, unwrapped. No prototype or `__class__` is asked.
bool matches_rule(Any const& value, cast_rule const& rule);

/// True for an instance created with a class that has the bit.
bool is_instance_of(Any const& value, builtin_class bit) noexcept;

/// The instance of `cls`, or of a class derived from it, that `value` unwraps to. The prototype is tried only for a
/// value that is no instance. Empty when there is none.
Any cast_object(Any const& value, Class_Generic const& cls);
Any cast_object(Any const& value, object_value_class const& cls);

}  // namespace quor::internal
