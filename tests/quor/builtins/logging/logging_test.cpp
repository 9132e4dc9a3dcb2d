/*
 * Follows log records through loggers, the default logger's output and the warning switches. A
 * logger asks its filters first, then stores the record and then calls its handlers; `messages_of`
 * reads back what was stored and `printed_by` what was printed. Loggers found by name and the
 * warning switches are shared by the whole process, so cases count from a starting point or switch
 * off what they switched on.
 */
#include "quor/builtins/logging/logging.h"

#include <thread>

#include "quor/builtins/iteration/collect_vector.h"
#include "quor/builtins/logging/Logger.h"
#include "quor/builtins/logging/logger_filter_guard.h"
#include "quor/builtins/logging/warnings.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/objects/watching.h"
#include "quor/core/inspection/compare_objects.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

using Level = LogRecord::Level;
using Texts = std::vector<std::string>;

Texts messages_of(Logger const& logger) {
    Texts messages;
    for (LogRecord const& record : internal::collect_vector<LogRecord>(logger.records()))
        messages.push_back(record.message().toStdString());
    return messages;
}

/// What `body` writes to standard output and to standard error.
template <class Body>
Texts printed_by(Body const& body) {
    testing::internal::CaptureStdout();
    testing::internal::CaptureStderr();
    body();
    return {testing::internal::GetCapturedStdout(), testing::internal::GetCapturedStderr()};
}

TEST(LogRecord, OrdersByLevelThenMessage) {
    LogRecord const record(Level::INFO_LEVEL, "b");
    EXPECT_EQ(compare_objects_value(record, LogRecord(Level::ERROR_LEVEL, "a")), -1);
    EXPECT_EQ(compare_objects_value(record, LogRecord(Level::INFO_LEVEL, "a")), 1);
    // A level of -1 sorts below INFO_LEVEL, although its property reads as 4294967295.
    EXPECT_EQ(compare_objects_value(record, call_quor("LogRecord", -1, "c")), 1);
    EXPECT_EQ(call(record, "__isSame__", call_quor("LogRecord", 20, "b")), true);
    EXPECT_NE(compare_objects_value(record, 20), 0);
}

TEST(LogRecord, ConvertsFromAndToItsMessage) {
    LogRecord const record = convert_to<LogRecord>("text").unwrap();
    // A bare text becomes a record of INFO_LEVEL with the current time in seconds.
    EXPECT_EQ(record.propertyValue("level").get(), LogRecord::getClass().propertyValue("INFO_LEVEL").get());
    EXPECT_NEAR(record.time(), std::time(nullptr), 60);
    EXPECT_EQ(convert_to<String>(record), "text");
    EXPECT_TRUE(UnsupportedConversion::cast(call(record, "__tryConvertTo__", Integer::getClass())));
    EXPECT_TRUE(convert_to<LogRecord>(5).isError());
    // The property is unsigned with 32 bits, so -1 wraps to 2^32 - 1.
    EXPECT_EQ(call_quor("LogRecord", -1, "").propertyValue("level"), 4294967295);
}

TEST(Logger, OnlyTrueFromEveryFilterLetsARecordThrough) {
    for (Any const& answer : {Any(true), Any(false), Any(1), Any(), Any(Error("no"))}) {
        Logger const logger("filtered");
        int later_calls = 0;
        logger.addFilter(closure([answer](LogRecord const&) { return answer; }));
        logger.addFilter(closure([&](LogRecord const&) { return ++later_calls > 0; }));
        logger.addHandler(closure([](LogRecord const&) { throw Error("A failing handler stops no other."); }));
        logger.addHandler(closure([&](LogRecord const&) { ++later_calls; }));
        call(logger, "info", "x");
        // After a true answer the second filter counts 1 and the last handler makes it 2, in spite
        // of the handler that throws between them. After any other answer neither is called.
        EXPECT_EQ(later_calls, answer.isTrue() ? 2 : 0) << answer;
        EXPECT_EQ(messages_of(logger).size(), answer.isTrue() ? 1U : 0U) << answer;
    }
}

TEST(Logger, TellsItsWatchersThatItHasAnotherRecord) {
    Texts heard;
    Logger const logger("watched");
    auto const subscription = subscribe(
        logger, closure([&](Any const& id, Any const& value) { heard.push_back(shown(tuple({id, value}))); }));
    logger.addFilter(Logger::filterExceptErrors());
    logger.info("x");
    logger.error("y");
    // "y" is stopped by the filter, so it is not stored and the watcher hears nothing of it.
    EXPECT_EQ(heard, Texts{shown(tuple({5, "records"}))});
}

TEST(Logger, HoldsEachFilterOnce) {
    Logger const logger("levels");
    logger.addFilter(Logger::filterExceptErrors());
    // Each call of `filterExceptErrors` must give the same filter, or adding it again would
    // succeed and removing it below would find nothing.
    EXPECT_FALSE(call(logger, "addFilter", Logger::filterExceptErrors()));
    // The filter stops exactly 40 and 50, not all from 40 up: 45 gets through.
    for (int level : {10, 35, 40, 45, 50}) logger.log({Level(level), String::fromInteger(level)});
    EXPECT_EQ(call(logger, "removeFilter", Logger::filterExceptErrors()), true);
    // One removal was enough, because the second `addFilter` had added nothing.
    EXPECT_FALSE(logger.removeFilter(Logger::filterExceptErrors()));

    logger.addFilter(Logger::filterExceptLevel(Level::WARNING_LEVEL));
    logger.warning("warning");
    logger.critical("critical");
    EXPECT_EQ(messages_of(logger), (Texts{"10", "35", "45", "warning"}));
}

TEST(Logger, FiltersAndHandlersMayLog) {
    Logger const logger("nested");
    logger.addFilter(closure([&](LogRecord const& record) {
        // Reacts to "outer" alone, so the record logged here does not lead to another.
        if (record.message() == "outer") logger.info("by filter");
        return true;
    }));
    logger.addHandler(closure([&](LogRecord const& record) {
        if (record.message() == "outer") logger.info("by handler");
    }));
    logger.info("outer");
    // The filter logs before "outer" is stored, the handler after it.
    EXPECT_EQ(messages_of(logger), (Texts{"by filter", "outer", "by handler"}));
}

TEST(Logger, HandlersThatAlwaysLogComeToAnEnd) {
    Logger const logger("echo");
    // Three handlers that each log again would triple the records at each level, so a limit on the
    // depth alone would still let their number explode.
    for (int i = 0; i < 3; ++i) logger.addHandler(closure([&](LogRecord const&) { logger.info("echo"); }));
    logger.info("first");
    size_t const stored = messages_of(logger).size();
    EXPECT_LT(stored, 1000U);
    logger.info("second");
    // The limit starts afresh with the next record: "second" sits right behind those stored
    // before.
    EXPECT_EQ(messages_of(logger).at(stored), "second");
}

TEST(Logger, ARecordIsKeptAfterOthersThatNestedTooDeeply) {
    Logger const echo("echo"), disk("disk"), forwarded("forwarded");
    disk.addHandler(closure([&](LogRecord const& record) { forwarded.log(record); }));
    echo.addHandler(closure([&](LogRecord const& record) {
        echo.info("echo");
        // Reached once the nested echoes have returned, so the limit they ran into must no longer
        // hold back this record or its forwarding.
        if (record.message() == "first") disk.error("disk full");
    }));
    echo.info("first");
    // "first" and 31 echoes nested inside it.
    EXPECT_EQ(messages_of(echo).size(), 32U);
    EXPECT_EQ(messages_of(forwarded), Texts{"disk full"});
}

TEST(Logger, AFullListLosesItsNewestRecords) {
    Logger const logger("flood");
    for (int i = 0; i <= 32770; ++i) internal::Logger_Impl::log(logger, {Level::DEBUG_LEVEL, String::fromInteger(i)});
    Texts const kept = messages_of(logger);
    // Of 32,771 records 8,192 are gone in one stretch, "24577" to "32768". The list was cut back
    // to 24,577 records and then took the last two.
    ASSERT_EQ(kept.size(), 24579U);
    EXPECT_EQ(Texts(kept.end() - 3, kept.end()), (Texts{"24576", "32769", "32770"}));
}

TEST(Logger, SurvivesWhatScriptsDoToIt) {
    // Allocated without running `__init__`, and the next line puts a number where the filters
    // belong. Logging must still store the record, whose message is empty.
    Logger const logger = Logger::cast(Logger::getClass().allocateInstance());
    logger.setFieldValue("_filters", 5);
    call(logger, "log", LogRecord::getClass().allocateInstance());
    EXPECT_EQ(messages_of(logger), Texts{""});

    int handled = 0;
    // Initializing again empties the list of records.
    call(logger, "__init__", "again");
    logger.addHandler(closure([&](LogRecord const&) { ++handled; }));
    // The frozen list takes no more records, but the handler still has to be called.
    logger.records().get()->freeze();
    logger.info("handled, not stored");
    EXPECT_EQ(messages_of(logger), Texts{});

    insert_method(logger, "log", closure([&](Any const&, LogRecord const&) { handled += 10; })).unwrap();
    logger.info("intercepted");
    // 1 from the handler and 10 from the inserted method. That method takes the place of `log`, so
    // the handler is not called again.
    EXPECT_EQ(handled, 11);
}

TEST(DefaultLogger, PrintsByLevelAndKeepsEverything) {
    // The default logger is shared with other cases, so only the difference counts.
    size_t const before = messages_of(get_logger()).size();
    Texts const printed = printed_by([] {
        log_info("í");
        call_quor("log_critical", "critical");
        log_warning("warning");
        Logger::getClass().definedMethod("debug").unwrap()("debug").unwrap();
        get_logger().log({Level(45), "between"});
        get_logger("named").error("elsewhere");

        // With this switch on, the same `log_warning` prints to standard error. It is switched off
        // again because it would outlast this case.
        call_quor("set_warning_enabled", 256, true);
        log_warning("escalated");
        set_warning_enabled(WarningID::WARNING_IS_ERROR, false);
    });
    EXPECT_EQ(printed, (Texts{"í\nwarning\n", "critical\nescalated\n"}));
    // Info, critical, warning, debug, 45 and the escalated warning. Debug and 45 are stored but
    // not printed, and the record of the named logger goes to neither place.
    EXPECT_EQ(messages_of(get_logger()).size() - before, 6U);
    EXPECT_EQ(call_quor("get_logger").get(), get_logger().get());
}

TEST(DefaultLogger, IsMutedForOneThreadOnly) {
    Texts const printed = printed_by([] {
        // Stops errors of this thread until the end of the block; its other records and the errors
        // of other threads are still printed.
        internal::logger_filter_guard const mute;
        log_error("muted");
        log_info("info");
        std::jthread([] { log_error("other thread"); }).join();
    });
    EXPECT_EQ(printed, (Texts{"info\n", "other thread\n"}));
}

TEST(LoggerRegistry, GivesEveryThreadTheSameLogger) {
    std::vector<std::jthread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back([] {
            for (int n = 0; n < 50; ++n) get_logger("shared").info("x");
        });
    // Joins the threads, so that all records are there before they are counted.
    threads.clear();
    // 8 threads with 50 records each. A second logger of that name or a lost record would leave
    // fewer.
    EXPECT_EQ(messages_of(get_logger("shared")).size(), 400U);
    // Names differ by case, and a new name gives a logger without records.
    EXPECT_EQ(messages_of(get_logger("Shared")), Texts{});
}

TEST(Warnings, AreSwitchedByBits) {
    call_quor("set_warning_enabled", 2, true);
    // One common bit is enough: 3 contains the 2 set above.
    EXPECT_EQ(call_quor("is_warning_enabled", 3), true);
    EXPECT_TRUE(BadArgument::cast(call_quor("set_warning_enabled", -1, true)));
    call_quor("set_warning_enabled", 3, false);
    // All bits are asked for at once, so false means that not one switch is left on.
    EXPECT_FALSE(is_warning_enabled(WarningID(UINT32_MAX)));
}

}  // namespace
}  // namespace quor::test
