#pragma once

#include <optional>

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Values/I_Value.h"
#include "QMX/publ/Values/StandardCreators.h"

/// The value factory: a process-wide table from type identifier to creator, empty until the host fills it.
/// The table has no lock, so registration must end before any thread makes values.
///
/// Raw pointers returned here have a reference count of 0: the caller's holder takes the first reference.

namespace qmx {

class I_Database;
class I_Localizable;
class I_Type_Enumerated;

/// The one field flag that the factory reads.
inline constexpr unsigned short kNullableValueFlag = 1;

/// Adds a creator. False when the type already has one, which stays.
bool RegisterValue(unsigned int type, ValueCreator creator);

/// A compound of empty clones of the items.
I_Value* CreateValueCompound(smart_ptr<ArrayOfSmartPtrs<I_Value_Ptr>> items);

namespace internal {

/// Registers the standard creators for the types that have none yet.
void RegisterStandardValues();

/// Null when the type has no creator.
I_Value* CreateValue(unsigned int type, unsigned short flags, void* param1 = nullptr, void* param2 = nullptr,
                     bool remote = false);

/// `CreateValue` for callers that have a size and any type: passes the size in the form that the type's creator
/// reads (a length, a capacity or a precision), and the database to those that expect one instead.
I_Value* CreateValueOfSize(unsigned int type, bool nullable, std::optional<unsigned int> size, bool remote = false,
                           I_Database* database = nullptr);

I_Value* CreateValue_String(unsigned short flags, int maxChars, smart_ptr<I_Localizable> localizable,
                            bool remote = false);
I_Value* CreateValue_VarChar(unsigned short flags, int maxChars, smart_ptr<I_Localizable> localizable,
                             bool remote = false);
I_Value* CreateValue_Text(unsigned short flags, smart_ptr<I_Localizable> localizable, bool remote = false);
I_Value* CreateValue_JSON(unsigned short flags, smart_ptr<I_Localizable> localizable, bool remote = false);

/// A value of an enumerated type. Throws `xFeatureError` unless the type's largest value is 255 or 65535.
I_Value* CreateValue_Enum(smart_ptr<I_Type_Enumerated> type, unsigned short flags, bool remote = false);

}  // namespace internal
}  // namespace qmx
