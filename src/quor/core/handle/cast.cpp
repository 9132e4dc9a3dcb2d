/*
 * Decides whether a handle can hold a value, and finds the object it would hold. `cast_by_rule`
 * and `cast_object` settle a plain value at once and leave the rest to a `prototype_walk`, which
 * by default unwraps each link. Casts also consult the effective class of an instance, while
 * `matches_rule` and `is_instance_of` go by the class it was created with.
 */
#include "quor/core/handle/cast.h"

#include <bit>

#include "quor/core/class/Class.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/error/Error.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/object/object_value_weak_ref.h"

namespace quor::internal {
namespace {

/// Lazy values can make a fresh link at every step, which no cycle test sees.
constexpr uint32_t kMaxLinks = 1 << 16;

// The effective class counts only if the created class has a `__class__` property, and then it
// alone decides: a bit of the created class no longer helps.
bool has_bit_as_presented(Any const& value, builtin_class bit) {
    auto const* instance = value.object_if<object_value_instance>();
    if (!instance || bit == builtin_class::none) return false;
    object_value_class const& cls = instance->class_value();
    return cls.property_slot(Any::$$__class__) ? instance->effective_class_value()->has(bit) : cls.has(bit);
}

// Needs an unwrapped value that is not empty, since `rule.test` is called without a check.
bool accepts(Any const& value, cast_rule const& rule) {
    return rule.kinds.contains(value.kind()) || has_bit_as_presented(value, rule.bit) ||
           (rule.test && rule.test(value));
}

/// True when a walk from the value would visit no other.
bool stands_alone(Any const& value) noexcept { return value && !is_wrapped(value) && !value.get()->has_prototype(); }

[[gnu::noinline]] Any first_accepted(Any const& value, cast_rule const& rule) {
    for (prototype_walk walk(value); walk; walk.next()) {
        if (accepts(*walk, rule)) return *walk;
        if (!rule.walks_prototypes) break;
    }
    return {};
}

[[gnu::noinline]] Any first_instance_if_of(Any const& value, object_value_class const& cls) {
    for (prototype_walk walk(value); walk; walk.next()) {
        if (auto const* instance = walk->object_if<object_value_instance>()) {
            bool const accepted = instance->class_value().is_or_derives_from(cls) ||
                                  instance->effective_class_value()->is_or_derives_from(cls);
            // The first instance settles the answer even when it is refused; its own prototypes
            // are not tried.
            return accepted ? *walk : Any();
        }
    }
    return {};
}

}  // namespace

Any unwrap(Any value) {
    for (uint32_t links = 0; is_wrapped(value); ++links) {
        if (links == kMaxLinks) return error_recursion();
        // A lazy value gives null here and is evaluated one step instead. A dead reference
        // resolves to an empty handle, which ends the loop.
        auto const* reference = value.object_if<object_value_weak_ref>();
        value = reference ? reference->resolve() : result_unwrap_lazy(value);
    }
    return value;
}

prototype_walk::prototype_walk(Any value, unwrapping mode)
    : current_(mode == unwrapping::each_link ? unwrap(std::move(value)) : std::move(value)), mode_(mode) {}

// Call only while the walk is true, because an empty `current_` would be dereferenced.
void prototype_walk::next() { go_to(current_.get()->prototype()); }

// For A -> B -> A, step 1 sets the landmark to A and goes to B, step 2 sets it to B and goes to A,
// and step 3 meets B again and ends. A value can thus be visited twice.
void prototype_walk::go_to(Any link) {
    if (mode_ == unwrapping::each_link) link = unwrap(std::move(link));

    // Brent's method: the landmark moves up at every power of two, so a cycle comes back to it within two rounds.
    if (std::has_single_bit(++steps_)) landmark_ = std::move(current_);
    // `current_` may have been moved from just above, so it is assigned on either outcome.
    current_ = link.get() == landmark_.get() || steps_ == kMaxLinks ? Any() : std::move(link);
}

Any cast_by_rule(Any const& value, cast_rule const& rule) {
    // An empty handle takes this path too; its walk is false from the start, so the result is
    // empty.
    if (!stands_alone(value)) return first_accepted(value, rule);
    return accepts(value, rule) ? value : Any();
}

bool matches_rule(Any const& value, cast_rule const& rule) {
    // Recurses once at most, as `unwrap` leaves nothing wrapped.
    if (is_wrapped(value)) return matches_rule(unwrap(value), rule);
    return rule.kinds.contains(value.kind()) || is_instance_of(value, rule.bit) ||
           (value && rule.test && rule.test(value));
}

bool is_instance_of(Any const& value, builtin_class bit) noexcept {
    auto const* instance = value.object_if<object_value_instance>();
    return instance && instance->class_value().has(bit);
}

// Does not unwrap, so a lazy value counts as no Error whatever it would give.
bool is_error_result(Any const& result) noexcept { return is_instance_of(result, builtin_class::Error); }

Any cast_object(Any const& value, Class_Generic const& cls) {
    return cls ? cast_object(value, cls.object<object_value_class>()) : Any();
}

Any cast_object(Any const& value, object_value_class const& cls) {
    auto const* instance = value.object_if<object_value_instance>();
    if (instance && instance->class_value().is_or_derives_from(cls)) return value;
    // An instance refused above may still pass by its effective class. A plain value that is no
    // instance has no prototype to try.
    return instance || !stands_alone(value) ? first_instance_if_of(value, cls) : Any();
}

}  // namespace quor::internal
