#pragma once

#include "QMX/publ/Sql/Registries/DatabaseManager.h"
#include "QMX/publ/Values/Dates/Formats/DTFormat.h"
#include "QMX/publ/Values/Numbers/Value_Numeric.h"
#include "QMX/publ/Values/WithoutNumbers.h"

namespace qmx {

/// What dates, times and date-times share: where their format comes from, and native accessors that store nothing
/// and read 0 unless the class says otherwise.
///
/// A value follows the settings of its database for as long as that is registered as open, and then keeps those that it
/// was made with. A lent format must outlive the value and its clones; a value with neither uses the default format.
template <class Numeric, class Interface>
class Value_Calendar : public WithoutNumbers<Extends<Numeric, Interface>> {
public:
    explicit Value_Calendar(smart_ptr<I_Database> const& database) : mDatabase(database.get()) {
        if (DTFormat const* const format = mDatabase ? mDatabase->dtFormat() : nullptr) mOwnFormat = *format;
    }
    explicit Value_Calendar(DTFormat const* format = nullptr) : mLentFormat(format) {}

    DTFormat const* get_DTFormat() const override {
        if (mDatabase && DatabaseManager::get_DatabaseManager()->IsOpen(mDatabase)) return mDatabase->dtFormat();
        return mLentFormat ? mLentFormat : &mOwnFormat;
    }

private:
    I_Database* mDatabase = nullptr;  ///< It may be gone.
    DTFormat const* mLentFormat = nullptr;
    DTFormat mOwnFormat;
};

}  // namespace qmx
