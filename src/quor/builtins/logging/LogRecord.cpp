/*
 * Implements log records for C++ and for scripts. The C++ constructor and the method behind
 * `$__init__` share one function, which stores level, message and time in the object's three
 * fields; the accessors read these raw, with a default for a field that was never set. Comparison
 * and conversion are static functions that the callback in `definition` ties to the runtime's
 * method keys.
 */
#include "quor/builtins/logging/LogRecord.h"

#include <ctime>

#include "quor/builtins/enums/Ordering.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/inspection/compare_objects.h"

namespace quor {
namespace {

using namespace internal;

/// Unlike `levelNumber`, with all its bits and its sign.
int64_t stored_level(LogRecord const& record) { return LogRecord::$_level.raw(record).asOr<Integer>().value(); }

struct LogRecord_Impl {
    static void init(LogRecord const& self, LogRecord::Level const& level, String const& message) {
        LogRecord::$_level.store(self, level);
        LogRecord::$_message.store(self, message);
        // The time is that of making the record, not of logging it: a record that is logged twice
        // shows the same second both times.
        LogRecord::$_time.store(self, std::time(nullptr));
    }

    // The level decides, and the message only breaks a tie. The time is left out, so two records
    // of equal level and text compare as equal even if they were made hours apart.
    static Ordering compare(LogRecord const& self, Any const& other) {
        LogRecord const record = LogRecord::cast(other);
        if (!record) return Ordering(compare_identities(self, other));
        // Whole numbers are compared because `levelNumber` keeps 32 bits: a stored 4294967316
        // would come out as 20 and tie with INFO_LEVEL.
        int64_t const ours = stored_level(self), theirs = stored_level(record);
        if (ours == theirs) return compare_objects(self.message(), record.message());
        return ours < theirs ? Ordering::LESS : Ordering::GREATER;
    }

    static bool isSame(LogRecord const& self, Any const& other) { return compare_objects_value(self, other) == 0; }

    static Any tryConvertTo(LogRecord const& self, Class_Generic const& target) {
        return target == String::getClass() ? Any(self.message()) : UnsupportedConversion();
    }

    // A string becomes an INFO record that carries the time of the conversion. Other values give
    // an empty option.
    static Option<LogRecord> tryFrom(Any const& value, Option<Class_Generic> const&) {
        String const message = String::cast(value);
        if (!message) return {};
        return LogRecord(LogRecord::Level::INFO_LEVEL, message);
    }
};

template <auto Getter>
void declare_property(class_builder& c, char const* name, char const* doc) {
    c.property<Getter>(name)
        .doc(doc)
        .example_cpp(R"(LogRecord( LogRecord::Level::INFO_LEVEL, "test" ).{}();)"_string.arg(name))
        .example_js_py("quor.LogRecord( quor.LogRecord.Level.INFO_LEVEL, 'test' ).{}"_string.arg(name));
}

void define_log_record(class_builder& c) {
    c.parent_module("quor")
        .extends<I_Immutable, I_RuntimeOnly>()
        .enums_expose(LogRecord::Level::getClass())
        .doc("Single log record to use with the 'Logger' class.")
        .example_cpp(R"(get_logger().log( LogRecord( LogRecord::Level::INFO_LEVEL, "text" ) );)")
        .example_js_py("quor.get_logger().log( quor.LogRecord( quor.LogRecord.Level.INFO_LEVEL, 'text' ) )");
    // Listed in the order of the fixed indices 0, 1 and 2 that the keys carry.
    c.fields(LogRecord::$_level, LogRecord::$_message, LogRecord::$_time);

    c.method<&LogRecord_Impl::compare>(Any::$__compare__, "self, other")
        .doc("Compares a log record with an other object.");
    c.method<&LogRecord_Impl::init>(Any::$__init__, "self, level, message");
    c.method<&LogRecord_Impl::isSame>(Any::$__isSame__, "self, other");
    c.method<&LogRecord_Impl::tryConvertTo>(Any::$__tryConvertTo__);
    // Independent, as there is no record yet to call it on. The default fills the second
    // parameter, which `tryFrom` ignores.
    c.method<&LogRecord_Impl::tryFrom>(Any::$__tryFrom__).independent().defaults(None());

    declare_property<&LogRecord::level>(c, "level", "Level of the record");
    declare_property<&LogRecord::message>(c, "message", "Content of the record as string.");
    declare_property<&LogRecord::time>(c, "time", "Time of the record's creation.");
}

}  // namespace

constinit native_class LogRecord::definition{kCast, {.name = "LogRecord", .define = define_log_record}};

// `allocate` runs no script initialiser, so the fields are filled here.
LogRecord::LogRecord(Level const& level, String const& message) : handle(unchecked, definition.allocate()) {
    LogRecord_Impl::init(*this, level, message);
}

LogRecord::Level::Value LogRecord::levelNumber() const { return static_cast<Level::Value>(stored_level(*this)); }

String LogRecord::message() const { return $_message.raw(*this).asOr<String>(); }
int64_t LogRecord::time() const { return $_time.raw(*this).asOr<Integer>().value(); }

bool LogRecord::isError() const {
    Level::Value const number = levelNumber();
    return number == Level::ERROR_LEVEL || number == Level::CRITICAL_LEVEL;
}

}  // namespace quor
