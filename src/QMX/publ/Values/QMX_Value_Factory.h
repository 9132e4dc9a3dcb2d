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
bool RegisterValue(unsigned int inType, ValueCreator inCreator);

/// A compound of empty clones of the items.
I_Value* CreateValueCompound(smart_ptr<ArrayOfSmartPtrs<I_Value_Ptr>> inItems);

namespace internal {

/// Registers the standard creators for the types that have none yet.
void RegisterStandardValues();

/// Null when the type has no creator.
I_Value* CreateValue(unsigned int inType, unsigned short inFlags, void* inParam1 = nullptr, void* inParam2 = nullptr,
                     bool inRemote = false);

/// `CreateValue` for callers that have a size and any type: passes the size in the form that the type's creator
/// reads (a length, a capacity or a precision), and the database to those that expect one instead.
I_Value* CreateValueOfSize(unsigned int inType, bool inNullable, std::optional<unsigned int> inSize,
                           bool inRemote = false, I_Database* inDatabase = nullptr);

I_Value* CreateValue_String(unsigned short inFlags, int inMaxChars, smart_ptr<I_Localizable> inLocalizable,
                            bool inRemote = false);
I_Value* CreateValue_VarChar(unsigned short inFlags, int inMaxChars, smart_ptr<I_Localizable> inLocalizable,
                             bool inRemote = false);
I_Value* CreateValue_Text(unsigned short inFlags, smart_ptr<I_Localizable> inLocalizable, bool inRemote = false);
I_Value* CreateValue_JSON(unsigned short inFlags, smart_ptr<I_Localizable> inLocalizable, bool inRemote = false);

/// A value of an enumerated type. Throws `xFeatureError` unless the type's largest value is 255 or 65535.
I_Value* CreateValue_Enum(smart_ptr<I_Type_Enumerated> inType, unsigned short inFlags, bool inRemote = false);

}  // namespace internal
}  // namespace qmx
