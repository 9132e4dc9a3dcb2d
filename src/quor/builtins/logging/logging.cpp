/*
 * Provides the default logger, the registry of named loggers and the global functions that log a
 * message. A global call makes sure that the default logger exists, wraps the text in a record and
 * logs it, or hands it over for later while class definitions are under way. If the logger cannot
 * be had, the text goes to standard error instead.
 */
#include "quor/builtins/logging/logging.h"

#include <atomic>
#include <map>
#include <mutex>
#include <string>

#include "quor/builtins/logging/Logger.h"
#include "quor/builtins/logging/warnings.h"
#include "quor/core/inspection/print.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/support/immortal.h"
#include "quor/core/text/plain_string.h"

namespace quor {
namespace {

using namespace internal;
using Level = LogRecord::Level;

constinit once<Logger> g_default_logger;
// Kept apart from the cell so that `is_default_logger` can compare objects without making the
// logger. It is null until then.
constinit std::atomic<object_value const*> g_default_logger_object{nullptr};

// DEBUG records and those of unlisted levels, such as 45, are printed nowhere, though the logger
// still stores them.
void print_record(LogRecord const& record) {
    Level::Value const level = record.levelNumber();
    if (level == Level::INFO_LEVEL || level == Level::WARNING_LEVEL) print(record.message());
    if (record.isError()) print_error(record.message());
}

Logger const& default_logger() {
    return g_default_logger.get("default logger", [] {
        // Defines the record class ahead of the first record. A message that arises meanwhile
        // finds the logger in progress and goes to standard error.
        LogRecord::getClass();
        Logger logger{String()};
        logger.addHandler(closure<&print_record>());
        g_default_logger_object = logger.get();
        return logger;
    });
}

/// False for a message that comes of defining a class that the default logger needs.
bool has_default_logger() {
    if (g_default_logger.ready()) return true;

    definition_guard const guard;
    // Without this test, a message logged while the logger is being made would ask the cell for it
    // from within its own initialiser.
    if (g_default_logger.in_progress()) return false;
    try {
        (void)default_logger();
        return true;
    } catch (std::exception const&) {
        return false;
    }
}

void log_record(Any const& record) { default_logger().log(as_handle<LogRecord>(record)); }

void log_to_default(Level::Value level, String const& message) {
    if (!has_default_logger()) return print_error(message);
    // Made before any postponement, so the record keeps the time of the message.
    LogRecord const record(level, message);
    // When `postpone` accepts the record, `log_record` must not be called here too, or the message
    // would appear twice.
    if (!definition_guard::postpone(log_record, record)) log_record(record);
}

template <class Text>
void log_without_throwing(void (*log)(String const&), Text const& message) noexcept {
    try {
        // `Text` may be a C string. Its conversion to `String` takes place inside the try block,
        // so a failure there is swallowed as well.
        log(message);
    } catch (...) {
        // There is nowhere left to report it.
    }
}

/// The loggers other than the default one.
class logger_registry {
public:
    Logger find_or_create(String const& name) {
        std::u16string const key(name.view());
        std::unique_lock guard(lock_);
        if (auto const found = loggers_.find(key); found != loggers_.end()) return found->second;

        // Made unlocked, because its class may need defining. Of two threads that race, the first one's stays.
        guard.unlock();
        Logger const created(name);
        std::lock_guard const again(lock_);
        // If another thread was faster, `try_emplace` leaves its logger in place and returns that
        // one. `created` is declared before the lock and so is released after it.
        return loggers_.try_emplace(key, created).first->second;
    }

private:
    std::mutex lock_;
    std::map<std::u16string, Logger> loggers_;
};

void define_functions(module_builder& m) {
    m.function<&get_logger>("get_logger", "name")
        .defaults(String())
        .doc("Returns a logger with the specified name, creates a new if needed.");
    m.function<&log_critical>("log_critical", "message").doc("Log a critical message to a default logger.");
    m.function<&log_error>("log_error", "message").doc("Log an error message to a default logger.");
    m.function<&log_info>("log_info", "message").doc("Log an info message to a default logger.");
    m.function<&log_warning>("log_warning", "message").doc("Log a warning message to a default logger.");
}

module_registration const registration("quor", define_functions);

}  // namespace

Logger get_logger(String const& name) {
    static immortal<logger_registry> registry;
    String const text = internal::plain_string(name).handle();
    // The default logger is never in the registry, so the empty name is settled before the lookup.
    return text.isEmpty() ? default_logger() : registry->find_or_create(text);
}

void log_critical(String const& message) { log_to_default(Level::CRITICAL_LEVEL, message); }
void log_error(String const& message) { log_to_default(Level::ERROR_LEVEL, message); }
void log_info(String const& message) { log_to_default(Level::INFO_LEVEL, message); }

void log_warning(String const& message) {
    log_to_default(is_warning_enabled(WarningID::WARNING_IS_ERROR) ? Level::ERROR_LEVEL : Level::WARNING_LEVEL,
                   message);
}

bool internal::is_default_logger(Logger const& logger) noexcept { return logger.get() == g_default_logger_object; }
void internal::log_assert_error(char const* message) noexcept { log_without_throwing(log_error, message); }
void internal::helpers::log_ident_warning(String const& message) noexcept {
    log_without_throwing(log_warning, message);
}

}  // namespace quor
