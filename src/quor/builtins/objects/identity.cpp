#include "quor/builtins/objects/identity.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <utility>

#include "quor/builtins/members/member_search.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/container/equality.h"
#include "quor/core/error/Error.h"
#include "quor/core/object/object_value_scalars.h"
#include "quor/core/support/recursion_guard.h"

namespace quor {

namespace {

using namespace internal;

/// The pairs of instances that this thread's outermost comparison has come to. Each is compared once, and counts by
/// identity until then. Otherwise two chains of objects, whose methods each compare the next ones, would take twice as
/// long with every further object.
class compared_pairs {
public:
    compared_pairs() noexcept : outer_(current_) {
        if (!outer_) current_ = this;
    }
    compared_pairs(compared_pairs const&) = delete;
    ~compared_pairs() {
        if (!outer_) current_ = nullptr;
    }

    template <class Compare>
    bool compare_once(Any const& a, Any const& b, Compare const& compare) {
        auto& pairs = current_->pairs_;
        auto const [place, is_new] = pairs.try_emplace(std::minmax(a.get(), b.get()), a, b, a.get() == b.get());
        bool& same = std::get<bool>(place->second);
        if (is_new) same = compare();
        return same;
    }

    /// Once the stack has run out, every further question would run into its end again.
    bool has_overflowed() const noexcept { return stack_refusal_count() != current_->stack_refusals_; }

private:
    static inline constinit thread_local compared_pairs* current_ = nullptr;

    compared_pairs* const outer_;
    size_t const stack_refusals_ = stack_refusal_count();

    // The instances are held, so that no other takes the address of one.
    std::map<std::pair<object_value*, object_value*>, std::tuple<Any, Any, bool>> pairs_;
};

bool is_same_instance(Any const& a, Any const& b) {
    auto const* first = magic_method(a, Any::$__isSame__);
    auto const* second = magic_method(b, Any::$__isSame__);
    if (!first && !second) return a.get() == b.get();

    compared_pairs pairs;
    return pairs.compare_once(a, b, [&] {
        Any const answer = first ? Any((*first)(a, b)) : Any();
        if (answer == true) return true;
        return second && !Error::cast(answer) && !pairs.has_overflowed() && (*second)(b, a) == true;
    });
}

bool is_same_callable(Any const& a, Any const& b) {
    // Callables hold values, which may be or stand for callables again.
    recursion_guard const guard(recursive_operation::comparison, a.get(), b.get());
    return !guard.refused() && a.object<object_value_callable>().is_same(b.object<object_value_callable>());
}

}  // namespace

bool raw_is_same(Any const& a, Any const& b) {
    if (a.kind() != b.kind()) return false;
    switch (a.kind()) {
        case object_kind::none: return true;
        case object_kind::byte_array:
        case object_kind::integer:
        case object_kind::string: return safe_equal(a, b).value_or(false);
        case object_kind::float_:
            return a.object<object_value_float>().value() == b.object<object_value_float>().value();
        case object_kind::callable: return a.get() == b.get() || is_same_callable(a, b);
        case object_kind::boxed:
            return a.object<object_value_boxed_base>().is_same(&b.object<object_value_boxed_base>());
        default: return a.get() == b.get();
    }
}

bool is_same(Any const& a, Any const& b) noexcept {
    try {
        Any const x = unwrap(a);
        Any const y = unwrap(b);
        return x.is(object_kind::instance) && y.is(object_kind::instance) ? is_same_instance(x, y) : raw_is_same(x, y);
    } catch (...) {
        return false;  // What cannot be compared is not shown to be the same.
    }
}

}  // namespace quor
