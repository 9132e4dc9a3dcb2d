#include "quor/core/object/watchers_notifier.h"

#include "quor/core/callable/I_Callable.h"
#include "quor/core/object/dynamic_members.h"

namespace quor::internal {

void watchers_notifier::copy_watchers_of(object_value const& object) noexcept {
    try {
        watchers_ = object.members_->watchers;
    } catch (std::bad_alloc const&) {
        // The change still happens; this one notification is lost.
    }
}

void watchers_notifier::notify_unsafe(Any const& message, Any const& extra) const {
    for (Any const& watcher : watchers_) {
        if (watcher.is(object_kind::callable) || watcher.is(object_kind::instance))
            call_watcher(watcher, borrowed_arguments(message, extra));
    }
}

void call_watcher(Any const& watcher, argument_span arguments) {
    borrowed<I_Callable_Generic> const callable(watcher.get());
    auto const count = static_cast<size_t>(callable->parameterCount());  // A negative count takes them all.
    (void)callable->call(arguments.first(std::min(count, arguments.size())));
}

}  // namespace quor::internal
