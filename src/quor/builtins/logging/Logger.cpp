/*
 * Runs each record through a logger's filters, its list of entries and its handlers, in that
 * order, and then tells watchers that `records` has changed. The lists live in fields that scripts
 * can reach, so they are fetched anew for each use and replaced if missing. A guard on the stack
 * limits how deeply filters, handlers and watchers may log in their turn.
 */
#include "quor/builtins/logging/Logger.h"

#include <algorithm>

#include "quor/builtins/logging/logger_filter_guard.h"
#include "quor/builtins/objects/notification.h"
#include "quor/core/callable/closure.h"
#include "quor/core/container/object_value_list.h"

namespace quor {
namespace {

using namespace internal;

constexpr size_t kMaxRecords = 32768;
// Cutting a block at a time spares a full list from being shrunk again for each further record.
constexpr size_t kRecordsCutAtOnce = 8192;

/// Bounds logging from within filters and handlers. Each call on this thread has room for some levels of further ones.
/// A call that finds no room leaves little of it to those around it: with the depth alone, two handlers that always log
/// would take for ever.
class nesting_guard {
public:
    // The outermost call gets room 31 and each nested one a step less, so the 32nd has 0 and the
    // 33rd, with -1, is refused.
    nesting_guard() noexcept : outer_(innermost_), room_(outer_ ? outer_->room_ - 1 : kMaxDepth - 1) {
        innermost_ = this;
        if (!refused()) return;
        // After a refusal the outermost call drops from 31 to 2. Its next nested call gets 1, the
        // one within that 0, and a third is refused.
        for (nesting_guard* call = outer_; call; call = call->outer_) call->room_ = std::min(call->room_, kRoomLeft);
    }
    nesting_guard(nesting_guard const&) = delete;
    ~nesting_guard() { innermost_ = outer_; }

    bool refused() const noexcept { return room_ < 0; }

private:
    static constexpr int kMaxDepth = 32;
    static constexpr int kRoomLeft = 2;
    // One chain per thread for all loggers together, so a handler that logs to another logger uses
    // up room as well.
    static inline constinit thread_local nesting_guard* innermost_ = nullptr;

    // Must stay declared before `room_`, whose initialiser reads it.
    nesting_guard* const outer_;
    int room_;
};

/// The list in the field; a new one in its place when a script has left none there.
template <class T>
object_value_list::pointer list_in(Logger const& logger, fixed_field_key const& field) {
    if (object_value_list::pointer list = raw_list_value(field.raw(logger))) return list;
    object_value_list::pointer list = object_value_list::create({}, &T::getType);
    // Stored before it is returned, so that what the caller appends is found at the next read of
    // the field.
    field.store(logger, list);
    return list;
}

auto entries_of(Logger const& logger) { return list_in<LogRecord>(logger, Logger::$_entries); }
auto filters_of(Logger const& logger) { return list_in<I_Callable<Boolean>>(logger, Logger::$_filters); }
auto handlers_of(Logger const& logger) { return list_in<I_Callable<None>>(logger, Logger::$_handlers); }

void add_once(object_value_list& list, Any const& callable) {
    if (list.index_of(callable) < 0) list.append(callable);
}

bool remove_first(object_value_list& list, Any const& callable) {
    return !list.is_frozen() && list.remove_one(callable);
}

bool passes_filters(Logger const& logger, LogRecord const& record) {
    if (logger_filter_guard::is_active() && is_default_logger(logger) && record.isError()) return false;
    // The loop runs over a copy, so a filter may add or remove filters; the change counts from the
    // next record on.
    for (Any const& filter : filters_of(logger)->copy_and_load_items())
        if (!Boolean::cast(I_Callable_Generic::cast(filter)(record)).isTrue()) return false;
    return true;
}

/// A full list loses its newest records, so that the beginning of a flood of messages stays.
void store(object_value_list& entries, LogRecord const& record) {
    // The test comes before the append, so the list may reach 32769. The next record then cuts it
    // to 24577 and becomes number 24578.
    if (size_t const length = entries.length(); length > kMaxRecords) entries.shrink(length - kRecordsCutAtOnce);
    entries.append(record);
}

bool is_no_error(LogRecord const& record) { return !record.isError(); }

}  // namespace

void Logger_Impl::init(Logger const& self, String const& name) {
    Logger::$_entries.store(self, List<LogRecord>());
    Logger::$_filters.store(self, List<I_Callable<Boolean>>());
    Logger::$_handlers.store(self, List<I_Callable<None>>());
    Logger::$_name.store(self, name);
}

void Logger_Impl::log(Logger const& self, LogRecord const& record) {
    // Declared first and alive to the end, so that filters, handlers and watchers are all counted.
    nesting_guard const nesting;
    if (nesting.refused() || !passes_filters(self, record)) return;
    // Stored before the handlers run, so a handler that reads `records` finds the record there.
    store(*entries_of(self), record);
    for (Any const& handler : handlers_of(self)->copy_and_load_items())
        static_cast<void>(I_Callable_Generic::cast(handler)(record));
    property_changed(self, Logger::$$records);
}

Logger::Logger(String const& name) : handle(unchecked, definition.allocate()) { Logger_Impl::init(*this, name); }

String Logger::name() const { return $_name.raw(*this).asOr<String>(); }

List<LogRecord> Logger::records() const { return as_handle<List<LogRecord>>(entries_of(*this)); }
List<I_Callable<Boolean>> Logger::filters() const { return as_handle<List<I_Callable<Boolean>>>(filters_of(*this)); }
List<I_Callable<None>> Logger::handlers() const { return as_handle<List<I_Callable<None>>>(handlers_of(*this)); }

void Logger::addFilter(Filter const& filter) const { add_once(*filters_of(*this), filter); }
void Logger::addHandler(Handler const& handler) const { add_once(*handlers_of(*this), handler); }
bool Logger::removeFilter(I_Callable<Boolean> const& filter) const { return remove_first(*filters_of(*this), filter); }
bool Logger::removeHandler(I_Callable<None> const& handler) const { return remove_first(*handlers_of(*this), handler); }

void Logger::log(LogRecord const& record) const { static_cast<void>($log(*this, record)); }

Logger::Filter const& Logger::filterExceptErrors() {
    static constinit once<Filter> cell;
    // Callers share one callable, which lets `add_once` notice a second adding and `removeFilter`
    // find it again.
    return cell.get("filterExceptErrors", [] { return Filter(closure<&is_no_error>()); });
}

Logger::Filter Logger::filterExceptLevel(LogRecord::Level const& level) {
    // Captures the number alone, so the filter does not depend on the caller's `level` object.
    return closure([number = level.value()](LogRecord const& record) { return record.levelNumber() == number; });
}

}  // namespace quor
