/*
 * Copies an object's listeners while it is locked and tells them about a change afterwards.
 * Notification runs in two passes: for a change message, cached values that depend on the changed
 * objects or their owners are outdated first, and then the watchers are called. Watchers run
 * outside the lock and work from the copy, so they may add or remove watchers meanwhile.
 */
#include "quor/core/object/watchers_notifier.h"

#include <algorithm>

#include "quor/builtins/lazy/object_value_computed.h"
#include "quor/builtins/lazy/outdating.h"
#include "quor/builtins/objects/notification.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/callable/I_Callable.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/container.h"
#include "quor/core/object/MessageId.h"
#include "quor/core/object/dynamic_members.h"
#include "quor/core/object/object_value_instance.h"

namespace quor::internal {
namespace {

/// A negative count takes them all.
void call_with_leading(Any const& watcher, argument_span arguments, int64_t count) {
    // The cast turns -1 into the largest size_t, so min picks all the arguments. With a count of 1
    // and two arguments, the first alone is passed.
    size_t const taken = std::min(static_cast<size_t>(count), arguments.size());
    (void)borrowed<I_Callable_Generic>(watcher.get())->call(arguments.first(taken));
}

MessageId id_of(Any const& message) { return MessageId(borrowed<Integer>(message.get())->value()); }

// Relies on the order of the MessageId values: both ends count as changes, and METHOD_CALLED lies
// between them without being one.
bool is_change(MessageId message) {
    return MessageId::DESTROYING <= message && message <= MessageId::SET_REMOVED && message != MessageId::METHOD_CALLED;
}

/// A list and its owner pass each RESET on to the other. One that has been passed on carries TRUE, and stops there.
bool passes_between_list_and_owner(object_value const& container, Any const& message) {
    return container.type() == object_kind::list && id_of(message) == MessageId::RESET;
}

}  // namespace

watchers_notifier watchers_notifier::of(object_value const& object) noexcept {
    watchers_notifier listeners;
    listeners.object_ = Any::share(&object);
    // Without listeners the lock is not taken, but the snapshot still holds the object, whose
    // dependents may need outdating.
    if (object.has_listeners()) {
        spin_guard const guard(object.lock());
        listeners.copy_listeners();
    }
    return listeners;
}

void watchers_notifier::copy_listeners() noexcept {
    object_value const& object = *object_.get();
    // Copying may allocate, and this function must not throw. With the listeners unknown, all
    // computed values are outdated so that none stays stale.
    try {
        if (object.flags_.load(std::memory_order_relaxed) & object_value::kHasOwner)
            static_cast<object_value_container const&>(object).append_owners_unsafe(owners_);
        if (!object.members_) return;
        auto const& watchers = object.members_->watchers;
        watchers_ = value_vector(watchers.begin(), watchers.end());
    } catch (std::bad_alloc const&) {
        // The change still happens; this one notification is lost.
        object_value_computed::outdate_all();
    }
}

void watchers_notifier::notify_together(std::initializer_list<watchers_notifier const*> changed, Any const& message,
                                        Any const& extra) {
    if (is_change(id_of(message))) {
        // All changed objects are handled before the first watcher runs. Otherwise a watcher of
        // the first could read a cached value that still reflects the old state of the second.
        outdating outdated;
        for (watchers_notifier const* listeners : changed) {
            outdated.add_dependents(*listeners->object_.get());
            for (Any const& owner : listeners->owners_)
                if (listeners->reaches_owner(owner, message, extra)) outdated.add_dependents(*owner.get());
        }
        outdated.finish();
    }
    for (watchers_notifier const* listeners : changed) listeners->call_watchers(message, extra);
}

bool watchers_notifier::reaches_owner(Any const& owner, Any const& message, Any const& extra) const {
    // The owner is asked again because the snapshot may be out of date by now. The second
    // condition ends the exchange between list and owner: a RESET without extra goes on to the
    // owner carrying TRUE, and one that already has an extra stops here.
    return owner.object<object_value_instance>().keeps_items_in(*object_.get()) &&
           (extra.is(object_kind::none) || !passes_between_list_and_owner(*object_.get(), message));
}

void watchers_notifier::call_watchers(Any const& message, Any const& extra) const {
    if (auto const* instance = object_.object_if<object_value_instance>()) {
        // Class watchers serve many instances, so they get the object as a leading argument,
        // before message and extra.
        for (Any const& watcher : instance->class_value().members().watchers)
            call_watcher(watcher, borrowed_arguments(object_, message, extra));
    }

    for (Any const& owner : owners_)
        if (reaches_owner(owner, message, extra))
            tell_watchers(owner, id_of(message),
                          passes_between_list_and_owner(*object_.get(), message) ? Any(true) : extra);

    borrowed_arguments const arguments(message, extra);
    for (Any const& watcher : watchers_) {
        if (watcher.is(object_kind::callable)) {
            call_watcher(watcher, arguments);
        } else if (watcher.is(object_kind::instance)) {
            // An instance states its parameter count through dispatch; if that yields no Integer,
            // it is passed over.
            if (Integer const count = Integer::cast(I_Callable_Generic::$$parameterCount.dispatch(watcher)))
                call_with_leading(watcher, arguments, count.value());
        }
    }
}

void call_watcher(Any const& watcher, argument_span arguments) {
    call_with_leading(watcher, arguments, borrowed<I_Callable_Generic>(watcher.get())->parameterCount());
}

}  // namespace quor::internal
