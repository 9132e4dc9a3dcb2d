#include "quor/core/object/watchers_notifier.h"

#include <algorithm>

#include "quor/builtins/lazy/object_value_computed.h"
#include "quor/builtins/objects/notification.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/callable/I_Callable.h"
#include "quor/core/container/container.h"
#include "quor/core/object/MessageId.h"
#include "quor/core/object/dynamic_members.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/object/object_value_weak_ref.h"

namespace quor::internal {
namespace {

/// A negative count takes them all.
void call_with_leading(Any const& watcher, argument_span arguments, int64_t count) {
    size_t const taken = std::min(static_cast<size_t>(count), arguments.size());
    (void)borrowed<I_Callable_Generic>(watcher.get())->call(arguments.first(taken));
}

/// A list and its owner pass each RESET on to the other. One that has been passed on carries TRUE, and stops there.
void tell_owner(Any const& owner, object_value const& container, Any const& message, Any const& extra) {
    if (!owner.object<object_value_instance>().keeps_items_in(container)) return;
    auto const id = static_cast<MessageId>(borrowed<Integer>(message.get())->value());
    bool const is_returned = id == MessageId::RESET && container.type() == object_kind::list;
    if (!is_returned) {
        notify(owner, id, extra);
    } else if (extra.is(object_kind::none)) {
        notify(owner, id, true);
    }
}

}  // namespace

void watchers_notifier::copy_listeners_of(object_value const& object) noexcept {
    object_ = &object;
    try {
        if (object.flags_.load(std::memory_order_relaxed) & object_value::kHasOwner)
            static_cast<object_value_container const&>(object).append_owners_unsafe(owners_);
        if (!object.has_watchers()) return;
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
    for (Any const& owner : owners_) tell_owner(owner, *object_, message, extra);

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
