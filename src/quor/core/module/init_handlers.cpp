#include "quor/core/module/init_handlers.h"

#include <algorithm>

#include "quor/builtins/logging/logging.h"
#include "quor/core/error/Error.h"
#include "quor/core/support/immortal.h"

namespace quor::internal {
namespace {

constinit immortal<std::vector<init_handler>> g_init_handlers;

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

}  // namespace

std::vector<init_handler>& init_handlers_unsafe() noexcept { return *g_init_handlers; }

void add_init_handler(InitLevel level, void (*handler)()) { g_init_handlers->push_back({level, handler}); }

module_registration::module_registration(char const* module, void (*define)(module_builder&), InitLevel level) {
    g_init_handlers->push_back({level, [module, define] {
                                    module_builder builder;
                                    define(builder);
                                    builder.add_to(module);
                                }});
}

class_registration::class_registration(native_class& cls) {
    g_init_handlers->push_back({INIT_CLASSES, [&cls] { cls.get(); }});
}

void invoke_init_handlers_unsafe(InitLevel level) {
    std::vector<init_handler> const handlers = take_handlers(level);
    Option<I_Callable<None>> const previous = install_logging_error_handler();
    for (init_handler const& handler : handlers) {
        try {
            handler.run();
        } catch (...) {
            log_current_exception();
        }
    }
    static_cast<void>(Error::installErrorHandler(previous));
}

Option<I_Callable<None>> install_logging_error_handler() {
    return Error::installErrorHandler(I_Callable<None>(closure<&log_new_error>()));
}

void log_current_exception() noexcept {
    try {
        log_error(Error::fromCurrentException().message());
    } catch (...) {
        // The logger itself has failed, so there is nobody left to tell.
    }
}

}  // namespace quor::internal
