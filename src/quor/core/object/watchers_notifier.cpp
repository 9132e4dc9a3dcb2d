#include "quor/core/object/watchers_notifier.h"

#include <algorithm>

#include "quor/builtins/lazy/object_value_computed.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/callable/I_Callable.h"
#include "quor/core/object/MessageId.h"
#include "quor/core/object/dynamic_members.h"
#include "quor/core/object/object_value_weak_ref.h"

namespace quor::internal {
namespace {

/// A negative count takes them all.
void call_with_leading(Any const& watcher, argument_span arguments, int64_t count) {
    size_t const taken = std::min(static_cast<size_t>(count), arguments.size());
    (void)borrowed<I_Callable_Generic>(watcher.get())->call(arguments.first(taken));
}

}  // namespace

void watchers_notifier::copy_watchers_of(object_value const& object) noexcept {
    try {
        auto const& watchers = object.members_->watchers;
        watchers_ = value_vector(watchers.begin(), watchers.end());
    } catch (std::bad_alloc const&) {
        // The change still happens; this one notification is lost.
    }
}

void watchers_notifier::collect_dependents(std::vector<Any>& values) const {
    for (Any const& watcher : watchers_) {
        auto const* reference = watcher.object_if<object_value_weak_ref>();
        if (Any value = reference ? reference->resolve() : Any()) values.push_back(std::move(value));
    }
}

void watchers_notifier::outdate_dependents(Any const& message) const {
    std::vector<Any> values;
    collect_dependents(values);
    if (!values.empty())
        object_value_computed::sources_sent(MessageId(Integer::cast(message).value()), std::move(values));
}

void watchers_notifier::call_watchers(Any const& message, Any const& extra) const {
    borrowed_arguments const arguments(message, extra);
    for (Any const& watcher : watchers_) {
        if (watcher.is(object_kind::callable)) {
            call_watcher(watcher, arguments);
        } else if (watcher.is(object_kind::instance)) {
            if (Integer const count = Integer::cast(I_Callable_Generic::$$parameterCount.dispatch(watcher)))
                call_with_leading(watcher, arguments, count.value());
        }
    }
}

void call_watcher(Any const& watcher, argument_span arguments) {
    call_with_leading(watcher, arguments, borrowed<I_Callable_Generic>(watcher.get())->parameterCount());
}

}  // namespace quor::internal
