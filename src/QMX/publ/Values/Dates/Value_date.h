#pragma once

#include "QMX/publ/Values/Dates/CalendarFields.h"
#include "QMX/publ/Values/Dates/I_ValueDate.h"
#include "QMX/publ/Values/Dates/Value_Calendar.h"

namespace qmx {

/// A calendar date. Of the native accessors only those below work; they reach the packed date.
class Value_date_imp
    : public DateAccessors<Value_Calendar<Value_Numeric<kTypeDate, VALUE_CATEGORY::Date, InPlace<int>>, I_ValueDate>> {
public:
    using DateAccessors::DateAccessors;

    unsigned int get_MaxChars() const override;

    using Value_Base::put_String;
    /// Throws `xValueError` and changes nothing when the text is refused; see `ParseDate`.
    void put_String(UChar const* begin, UChar const* end = nullptr) override;
    void put_String(char const* begin, char const* end = nullptr) override;

    void put_Long(int value) override;
    int get_Long() const override;
    /// Leaves the NULL state alone.
    void put_ULong(unsigned int value) override;
    unsigned int get_ULong() const override;
    long long get_LLong() const override;

    void Init() override;
    void Increment() override;

protected:
    ShortText Print() const override;
    DateFields Date() const override;
    void StoreDate(DateFields const& date) override;
};

class Value_date : public Value_date_imp {
public:
    using Value_date_imp::Value_date_imp;
    /// Stores the fields as they are given.
    Value_date(int year, unsigned short month, unsigned short day, DTFormat const* format = nullptr);

    I_Value_Ptr Clone(bool copyData) const override;
};

class Value_date_null final : public policyNullable<Value_date> {
public:
    using policyNullable::policyNullable;
    /// A value that is not NULL.
    Value_date_null(int year, unsigned short month, unsigned short day, DTFormat const* format = nullptr);

    I_Value_Ptr Clone(bool copyData) const override;
};

}  // namespace qmx
