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
    void put_String(UChar const* inBegin, UChar const* inEnd = nullptr) override;
    void put_String(char const* inBegin, char const* inEnd = nullptr) override;

    void put_Milliseconds(unsigned short inMilliseconds) override;

    /// Leaves the NULL state alone.
    void put_Long(int inValue) override;
    int get_Long() const override;
    void put_ULong(unsigned int inValue) override;
    unsigned int get_ULong() const override;
    long long get_LLong() const override;

    void Init() override;
    void Increment() override;

protected:
    ShortText Print() const override;
    TimeFields Time() const override;
    void StoreTime(TimeFields const& inTime) override;
};

class Value_time : public Value_time_imp {
public:
    using Value_time_imp::Value_time_imp;
    /// Stores the fields as they are given.
    Value_time(unsigned short inHours, unsigned short inMinutes, unsigned short inSeconds,
               unsigned short inMilliseconds, DTFormat const* inFormat = nullptr);

    I_Value_Ptr Clone(bool inCopyData) const override;
};

class Value_time_null final : public policyNullable<Value_time> {
public:
    using policyNullable::policyNullable;
    /// A value that is not NULL.
    Value_time_null(unsigned short inHours, unsigned short inMinutes, unsigned short inSeconds,
                    unsigned short inMilliseconds, DTFormat const* inFormat = nullptr);

    I_Value_Ptr Clone(bool inCopyData) const override;
};

}  // namespace qmx
