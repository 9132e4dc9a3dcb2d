#include "quor/core/module/init_handlers.h"

#include <algorithm>
#include <memory>

#include "quor/builtins/logging/logging.h"
#include "quor/core/error/Error.h"
#include "quor/core/support/immortal.h"

namespace quor::internal {
namespace {

constinit immortal<std::vector<init_handler>> g_init_handlers;

/// Whether `quor_init` has taken the handlers, and so runs no more.
constinit bool g_is_closed = false;

void add(init_handler handler) {
    g_init_handlers->push_back(std::move(handler));
    if (g_is_closed) helpers::log_ident_warning("A class or function registered after quor_init is ignored."_string);
}

void log_new_error(Error const& error) { log_error(error.message()); }

std::vector<init_handler> take_handlers(InitLevel level) {
    auto const is_due = [level](init_handler const& handler) { return level == INIT_ALL || handler.level == level; };
    std::vector<init_handler> handlers;
    for (init_handler const& handler : *g_init_handlers)
        if (is_due(handler))
            handlers.insert(std::ranges::upper_bound(handlers, handler.level, {}, &init_handler::level), handler);
    std::erase_if(*g_init_handlers, is_due);
    return handlers;
}

/// Returns false when memory has run out. Any other failure is logged.
bool run(init_handler const& handler) noexcept {
    try {
        handler.run();
    } catch (std::bad_alloc const&) {
        return false;
    } catch (Error const& error) {
        if (BadAlloc::is_the_instance(error)) return false;
        log_current_exception();
    } catch (...) {
        log_current_exception();
    }
    return true;
}

}  // namespace

std::vector<init_handler>& init_handlers_unsafe() noexcept { return *g_init_handlers; }

void add_init_handler(InitLevel level, void (*handler)()) { add({level, handler}); }

module_registration::module_registration(char const* module, void (*define)(module_builder&), InitLevel level) {
    // The builder keeps what it has not added yet, so a second run goes on where the first has failed.
    auto const add_members = [module, define, builder = std::shared_ptr<module_builder>()]() mutable {
        if (!builder) {
            auto defined = std::make_shared<module_builder>();
            define(*defined);
            builder = std::move(defined);
        }
        builder->add_to(module);
    };
    add({level, add_members});
}

class_registration::class_registration(native_class& cls) {
    add({INIT_CLASSES, [&cls] { cls.get(); }});
}

void invoke_init_handlers_unsafe(InitLevel level) {
    Option<I_Callable<None>> const previous = install_logging_error_handler();
    std::vector<init_handler> handlers = take_handlers(level);
    g_is_closed = level == INIT_ALL;
    auto unfinished = handlers.begin();
    while (unfinished != handlers.end() && run(*unfinished)) ++unfinished;
    static_cast<void>(Error::installErrorHandler(previous));
    if (unfinished == handlers.end()) return;

    g_is_closed = false;

    // The registry has kept their room.
    std::move(unfinished, handlers.end(), std::back_inserter(*g_init_handlers));
    throw std::bad_alloc();
}

Option<I_Callable<None>> install_logging_error_handler() {
    return Error::installErrorHandler(I_Callable<None>(closure<&log_new_error>()));
}

void log_current_exception() noexcept {
    try {
        create_shared_errors();  // The exception may have cut their making short.
        log_error(Error::fromCurrentException().message());
    } catch (...) {
        // The logger itself has failed, so there is nobody left to tell.
    }
}

}  // namespace quor::internal
