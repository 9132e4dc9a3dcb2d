#pragma once

#include "QMX/publ/Values/Dates/Formats/DTFormat.h"
#include "QMX/publ/Values/Numbers/Value_Numeric.h"
#include "QMX/publ/Values/WithoutNumbers.h"
#include "qmx_engine_interfaces/I_Database.h"

namespace qmx {

/// What dates, times and date-times share: where their format comes from, and native accessors that store nothing
/// and read 0 unless the class says otherwise. A database or a lent format is borrowed and must outlive the value
/// and its clones; a value with neither uses the default format.
template <class Numeric, class Interface>
class Value_Calendar : public WithoutNumbers<Extends<Numeric, Interface>> {
public:
    explicit Value_Calendar(smart_ptr<I_Database> const& inDatabase) : mDatabase(inDatabase.get()) {}
    explicit Value_Calendar(DTFormat const* inFormat = nullptr) : mLentFormat(inFormat) {}

    DTFormat const* get_DTFormat() const override {
        if (mDatabase) return mDatabase->dtFormat();
        return mLentFormat ? mLentFormat : &mOwnFormat;
    }

private:
    I_Database* mDatabase = nullptr;
    DTFormat const* mLentFormat = nullptr;
    DTFormat mOwnFormat;
};

}  // namespace qmx
