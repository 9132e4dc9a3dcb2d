/*
 * Describes the logger class to the runtime: its methods, properties, fields and documentation.
 * Each logging method is declared twice under one name, once for a given logger and once,
 * independent of an object, for the default logger. The second kind fetches that logger at each
 * call, so declaring the class does not create it.
 */
#include "quor/builtins/logging/Logger.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

using namespace internal;

// `Method` is a member function of `Logger`. The first call may make the default logger, through
// `get_logger`.
template <auto Method, class Argument>
void on_default_logger(Argument const& argument) {
    (get_logger().*Method)(argument);
}

/// The method that logs at one level, and its independent overload. `kind` is such as "an error".
template <auto Method>
void declare_level(class_builder& c, char const* name, char const* kind) {
    // `kind` brings its own article: "an error" gives "Log an error message."
    c.method<Method>(name, "self, message").doc("Log {} message."_string.arg(kind));
    c.method<&on_default_logger<Method, String>>(name, "message")
        .independent()
        .doc("Log {} message to default logger."_string.arg(kind));
}

void define_logger(class_builder& c) {
    c.extends<I_HasName, I_RuntimeOnly>()
        .doc("A Logger object is used to log messages for a specific system or application component.")
        .example_cpp("get_logger().unwrap().records();")
        .example_js_py("quor.get_logger().records");

    c.method<&Logger_Impl::init>(Any::$__init__, "self, name");
    c.method<&Logger::addFilter>("addFilter", "self, filter").doc("Adds a filter.");
    c.method<&Logger::addHandler>("addHandler", "self, handler").doc("Adds a handler to process logs.");
    declare_level<&Logger::critical>(c, "critical", "a critical");
    declare_level<&Logger::debug>(c, "debug", "a debug");
    declare_level<&Logger::error>(c, "error", "an error");
    declare_level<&Logger::info>(c, "info", "an info");
    // Bound to the body in `Logger_Impl`, not to `Logger::log`: that one calls the method `$log`
    // and would come back here without end.
    c.method<&Logger_Impl::log>(Logger::$log, "self, record").doc("Log a message to registered handlers.");
    // Here `Logger::log` is right, since it reaches whatever `log` method the default logger has.
    c.method<&on_default_logger<&Logger::log, LogRecord>>(Logger::$log, "record")
        .independent()
        .doc("Log a message to registered handlers of default logger.");
    c.method<&Logger::removeFilter>("removeFilter", "self, filter").doc("Removes a filter.");
    c.method<&Logger::removeHandler>("removeHandler", "self, handler").doc("Removes a handler.");
    declare_level<&Logger::warning>(c, "warning", "a warning");

    c.property<&Logger::name>(I_HasName::$$name).overrides<I_HasName>().doc("Name of the logger.");
    c.property<&Logger::filters>("filters").doc("Direct reference to filters.");
    c.property<&Logger::handlers>("handlers").doc("Direct reference to handlers.");
    // The same key that `Logger_Impl::log` names when it reports a change.
    c.property<&Logger::records>(Logger::$$records).doc("Direct reference to collected log entries.");
    c.fields(Logger::$_entries, Logger::$_filters, Logger::$_handlers, Logger::$_name);
}

}  // namespace

constinit native_class Logger::definition{kCast, {.name = "Logger", .define = define_logger}};

}  // namespace quor
