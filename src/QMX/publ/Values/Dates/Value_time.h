#pragma once

#include "QMX/publ/Values/Dates/CalendarFields.h"
#include "QMX/publ/Values/Dates/I_ValueTime.h"
#include "QMX/publ/Values/Dates/Value_Calendar.h"

namespace qmx {

/// A time of day. Of the native accessors only those below work; they reach the packed time.
class Value_time_imp
    : public TimeAccessors<
          Value_Calendar<Value_Numeric<kTypeTime, VALUE_CATEGORY::Time, InPlace<unsigned int>>, I_ValueTime>> {
public:
    using TimeAccessors::TimeAccessors;

    unsigned int get_MaxChars() const override;

    using Value_Base::put_String;
    /// Throws `xValueError` and changes nothing when the text is refused; see `ParseTime`.
    void put_String(UChar const* begin, UChar const* end = nullptr) override;
    void put_String(char const* begin, char const* end = nullptr) override;

    void put_Milliseconds(unsigned short milliseconds) override;

    /// Leaves the NULL state alone.
    void put_Long(int value) override;
    int get_Long() const override;
    void put_ULong(unsigned int value) override;
    unsigned int get_ULong() const override;
    long long get_LLong() const override;

    void Init() override;
    void Increment() override;

protected:
    ShortText Print() const override;
    TimeFields Time() const override;
    void StoreTime(TimeFields const& time) override;
};

class Value_time : public Value_time_imp {
public:
    using Value_time_imp::Value_time_imp;
    /// Stores the fields as they are given.
    Value_time(unsigned short hours, unsigned short minutes, unsigned short seconds, unsigned short milliseconds,
               DTFormat const* format = nullptr);

    I_Value_Ptr Clone(bool copyData) const override;
};

class Value_time_null final : public policyNullable<Value_time> {
public:
    using policyNullable::policyNullable;
    /// A value that is not NULL.
    Value_time_null(unsigned short hours, unsigned short minutes, unsigned short seconds, unsigned short milliseconds,
                    DTFormat const* format = nullptr);

    I_Value_Ptr Clone(bool copyData) const override;
};

}  // namespace qmx
