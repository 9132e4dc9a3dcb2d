#pragma once

#include "quor/builtins/collections/List.h"
#include "quor/builtins/logging/LogRecord.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/builtins/scalars/Boolean.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/type/kinds/CallableWith.h"

namespace quor {

/// Keeps the records that all its filters answer TRUE for, and hands them to its handlers. Any thread may log, and so
/// may a filter or a handler; no lock is held while they run.
class Logger : public internal::handle<Logger, I_HasName, I_RuntimeOnly> {
public:
    using Filter = CallableWith<Boolean(LogRecord)>;
    using Handler = CallableWith<None(LogRecord)>;

    using handle::handle;

    /// A logger that is in no registry.
    explicit Logger(String const& name);

    String name() const;

    // The logger's own lists, not copies.
    List<LogRecord> records() const;
    List<I_Callable<Boolean>> filters() const;
    List<I_Callable<None>> handlers() const;

    // These do nothing when an equal one is present, or the list is frozen.
    void addFilter(Filter const& filter) const;
    void addHandler(Handler const& handler) const;

    // These tell whether one was removed.
    bool removeFilter(I_Callable<Boolean> const& filter) const;
    bool removeHandler(I_Callable<None> const& handler) const;

    void debug(String const& message) const { log({LogRecord::Level::DEBUG_LEVEL, message}); }
    void info(String const& message) const { log({LogRecord::Level::INFO_LEVEL, message}); }
    void warning(String const& message) const { log({LogRecord::Level::WARNING_LEVEL, message}); }
    void error(String const& message) const { log({LogRecord::Level::ERROR_LEVEL, message}); }
    void critical(String const& message) const { log({LogRecord::Level::CRITICAL_LEVEL, message}); }

    /// Calls the object's method `log`, which a script may have replaced. A failure is not reported.
    void log(LogRecord const& record) const;

    /// The one filter that passes everything but errors and critical records.
    static Filter const& filterExceptErrors();

    /// A new filter that passes only the records of that level.
    static Filter filterExceptLevel(LogRecord::Level const& level);

    static inline constinit meta_field_fixed<Any, 0> const $_entries{"_entries"};
    static inline constinit meta_field_fixed<Any, 1> const $_filters{"_filters"};
    static inline constinit meta_field_fixed<Any, 2> const $_handlers{"_handlers"};
    static inline constinit meta_field_fixed<String, 3> const $_name{"_name"};
    static inline constinit meta_method<Any> const $log{"log"};
    static inline constinit meta_property<List<LogRecord>> const $$records{"records"};

    static internal::native_class definition;
};

/// The logger registered under the name, made at the first request and kept for ever. That of the empty name is the
/// default logger, which prints information and warnings on standard output and errors on standard error.
Logger get_logger(String const& name = {});

namespace internal {

/// The bodies of the script methods that have no native twin.
struct Logger_Impl {
    static void init(Logger const& self, String const& name);
    static void log(Logger const& self, LogRecord const& record);
};

/// Unlike a comparison with `get_logger()`, it makes nothing.
bool is_default_logger(Logger const& logger) noexcept;

}  // namespace internal
}  // namespace quor
