#include "quor/core/error/error_hooks.h"

#include <atomic>
#include <stdexcept>

#include "quor/core/boxed/Boxed.h"
#include "quor/core/callable/I_Callable.h"
#include "quor/core/error/EvaluationError.h"
#include "quor/core/support/immortal.h"

namespace quor {
namespace {

using internal::as_handle;

constinit internal::spin_lock g_error_handler_lock;
constinit internal::immortal<Any> g_error_handler;
constinit std::atomic<bool> g_has_error_handler = false;  // Spares all others the lock.
constinit thread_local bool t_inside_error_handler = false;

/// The chain of translators, newest first. Links are never changed or freed, so readers need no lock.
struct translator_link {
    exception_translator translate;
    translator_link const* previous;
};

constinit std::atomic<translator_link const*> g_exception_handler{nullptr};

void rethrow_through(translator_link const* link, std::exception_ptr const& exception) {
    if (link) {
        link->translate([&] { rethrow_through(link->previous, exception); });
    } else if (exception) {
        std::rethrow_exception(exception);
    }
}

/// Stands for the cause of an error that was itself thrown. Keeping the exception would keep the error for ever.
struct thrown_itself {};

template <class Exception, class Test>
bool holds(std::exception_ptr const& exception, Test const& test) noexcept try {
    if (exception) std::rethrow_exception(exception);
    return false;
} catch (Exception const& caught) {
    return test(caught);
} catch (...) {
    return false;
}

Error translate(std::exception_ptr const& exception) {
    try {
        rethrow_through(g_exception_handler.load(std::memory_order_acquire), exception);
    } catch (Error const& error) {
        if (error.get()) return error;
    } catch (std::bad_alloc const&) {
        return BadAlloc();
    } catch (std::exception const& standard) {
        return Error(standard.what());
    } catch (...) {
    }
    return Error("Unhandled exception.");
}

}  // namespace

void register_exception_handler(exception_translator handler) {
    if (!handler) return;
    auto* const link = new translator_link{std::move(handler), g_exception_handler.load()};
    while (!g_exception_handler.compare_exchange_weak(link->previous, link)) {
    }
}

Option<I_Callable<None>> Error::installErrorHandler(Option<I_Callable<None>> handler) noexcept {
    internal::spin_guard const guard(g_error_handler_lock);
    g_error_handler->swap(handler);
    g_has_error_handler = static_cast<bool>(*g_error_handler);
    return handler;
}

void internal::report_new_error(Any const& error) noexcept {
    if (t_inside_error_handler || !g_has_error_handler) return;
    auto const handler = [] {
        spin_guard const guard(g_error_handler_lock);
        return as_handle<I_Callable_Generic>(*g_error_handler);
    }();
    if (!handler || definition_guard::postpone(report_new_error, error)) return;
    t_inside_error_handler = true;
    (void)handler(error);
    t_inside_error_handler = false;
}

Error Error::fromException(std::exception_ptr exception) noexcept try {
    Error error = translate(exception);
    if (!error.get()->is_frozen()) error.setCause(std::move(exception));
    return error;
} catch (...) {
    return BadAlloc();
}

Error Error::fromCurrentException() noexcept { return fromException(std::current_exception()); }

void Error::setCause(std::exception_ptr exception) const {
    if (holds<Error>(exception, [this](Error const& thrown) { return thrown.get() == get(); })) {
        // Being thrown on does not hide what the error came from.
        if (Boxed<std::exception_ptr>::cast(value()).get()) return;
        exception = std::make_exception_ptr(thrown_itself());
    }
    setValue(Boxed<std::exception_ptr>(std::move(exception)));
}

void Error::setCause(std::exception const& exception) const {
    if (auto const* error = dynamic_cast<Error const*>(&exception)) return setCause(std::make_exception_ptr(*error));
    // A copy of its own type cannot be made, and one of the base class would lose the message.
    setCause(std::make_exception_ptr(std::runtime_error(exception.what())));
}

std::exception_ptr Error::cause() const {
    auto const box = Boxed<std::exception_ptr>::cast(value());
    std::exception_ptr exception = box.get() ? box.value() : nullptr;
    if (!holds<thrown_itself>(exception, [](thrown_itself) { return true; })) return exception;
    if (BadArgument const argument = BadArgument::cast(*this)) return std::make_exception_ptr(argument);
    if (EvaluationError const evaluation = EvaluationError::cast(*this)) return std::make_exception_ptr(evaluation);
    return std::make_exception_ptr(*this);
}

}  // namespace quor
