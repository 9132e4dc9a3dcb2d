#pragma once

#include <optional>
#include <utility>

#include "quor/core/class/object_value_class.h"
#include "quor/core/object/object_value_instance.h"

// What the operations on methods, properties and fields have in common.

namespace quor::internal {

/// A plain operation sees through lazy values and weak references, and lets a magic method take over. A raw one works
/// on the object as it is given.
enum class access : bool { raw, plain };

/// Whether the operation passes over `value` to what it stands for.
inline bool is_passed_over(Any const& value, access form) noexcept {
    return form == access::plain && is_wrapped(value);
}

/// The value on which an operation works.
inline Any subject_of(Any const& value, access form) { return form == access::plain ? unwrap(value) : value; }

/// The result of a lazy value or the target of a weak reference, which may be either again.
Any unwrap_once(Any const& wrapped);

/// The magic method with which the class of `value` takes the operation over; else null. It lives as long as `value`.
inline I_Callable_Generic const* magic_method(Any const& value, well_known_method method,
                                              access form = access::plain) noexcept {
    auto const* instance = value.object_if<object_value_instance>();
    return instance && form == access::plain ? instance->class_value().method_slot(method) : nullptr;
}

/// The class whose tables hold the members of a value that is not empty. For a class, that is `Class` or `Generic`.
class lookup_class {
public:
    explicit lookup_class(Any const& value) {
        auto const* instance = value.object_if<object_value_instance>();
        if (!instance) owner_ = class_of_builtin(value);
        class_ = instance ? &instance->class_value() : &owner_.object<object_value_class>();
    }

    object_value_class const& operator*() const noexcept { return *class_; }
    object_value_class const* operator->() const noexcept { return class_; }

private:
    static Any class_of_builtin(Any const& value);

    Any owner_;  // An instance holds its class itself.
    object_value_class const* class_;
};

/// The name of `class_of(value)`, for a message.
String class_name_of(Any const& value);

// What a visit of `search_members` answers without a member: the search goes on behind the object, or ends.
constexpr std::nullopt_t kGoOn = std::nullopt;
inline Any no_member() noexcept { return {}; }

/// Asks `visit` about `object`, then about what it stands for or else its prototype, and so on, until it answers.
/// When the chain ends or returns to itself, the answer is that of `missing` for the last object: None if a lazy value
/// or a weak reference stood for nothing. `visit` is never given an empty handle.
template <class Visit, class Missing>
auto search_members(Any const& object, access form, Visit const& visit, Missing const& missing)
    -> decltype(missing(object)) {
    if (!object) return missing(object);
    if (auto answer = visit(object)) [[likely]]
        return std::move(*answer);

    for (prototype_walk walk(object, prototype_walk::unwrapping::none);;) {
        Any const last = *walk;
        bool const passed_over = is_passed_over(last, form);
        walk.go_to(passed_over ? unwrap_once(last) : last.get()->prototype());
        if (!walk) return missing(passed_over ? Any() : last);
        if (auto answer = visit(*walk)) return std::move(*answer);
    }
}

/// The same with an empty handle for a member that is missing.
template <class Visit>
Any search_members(Any const& object, access form, Visit const& visit) {
    return search_members(object, form, visit, [](Any const&) { return Any(); });
}

}  // namespace quor::internal
