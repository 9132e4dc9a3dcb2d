#pragma once

#include <cstdint>

#include "quor/builtins/scalars/Integer.h"
#include "quor/core/text/String.h"

namespace quor {

/// A calendar day. The constructor does not check it, and scripts only check each part by itself.
class Date : public internal::handle<Date, I_Immutable, I_Cloneable> {
public:
    using handle::handle;

    /// 1970-01-01.
    Date();
    Date(int32_t year, uint8_t month, uint8_t day);

    /// Today, in UTC.
    static Date currentDate();

    int32_t year() const { return static_cast<int32_t>(packed()); }
    uint8_t month() const { return static_cast<uint8_t>(packed() >> 32); }
    uint8_t day() const { return static_cast<uint8_t>(packed() >> 40); }

    /// "2000-12-31"
    String toISOString() const;

    static inline constinit meta_field_fixed<Integer, 0> const $_packed{"_packed"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::Date};
    static internal::native_class definition;

private:
    int64_t packed() const { return $_packed.load(*this).value(); }
};

}  // namespace quor
