#pragma once

#include "quor/builtins/enums/enumeration.h"
#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/builtins/protocols/I_RuntimeOnly.h"

namespace quor {
namespace internal {

inline constexpr enum_declaration kLogLevel{
    .name = "Level",
    .kind = enum_kind::open,
    .constants = "DEBUG_LEVEL = 10, INFO_LEVEL = 20, WARNING_LEVEL = 30, ERROR_LEVEL = 40, CRITICAL_LEVEL = 50",
    .doc = "Logging level enumeration."};

}  // namespace internal

/// One message, with its severity and the second at which it was made.
class LogRecord : public internal::handle<LogRecord, I_Immutable, I_RuntimeOnly> {
public:
    /// A higher number is more severe.
    class Level : public internal::enumeration<Level, internal::kLogLevel> {
    public:
        enum Value : uint32_t {
            DEBUG_LEVEL = 10,
            INFO_LEVEL = 20,
            WARNING_LEVEL = 30,
            ERROR_LEVEL = 40,
            CRITICAL_LEVEL = 50
        };
        using enumeration::enumeration;
    };

    using handle::handle;
    LogRecord(Level const& level, String const& message);

    // A record that was never initialised has level 0, an empty message and time 0.
    Level level() const { return levelNumber(); }
    Level::Value levelNumber() const;
    String message() const;

    /// Seconds since the Unix epoch.
    int64_t time() const;

    /// Whether the level is ERROR_LEVEL or CRITICAL_LEVEL; not one between or above them.
    bool isError() const;

    static inline constinit meta_field_fixed<Integer, 0> const $_level{"_level"};
    static inline constinit meta_field_fixed<String, 1> const $_message{"_message"};
    static inline constinit meta_field_fixed<Integer, 2> const $_time{"_time"};

    static internal::native_class definition;
};

}  // namespace quor
