#pragma once

// Each function creates one field in `table` and returns it. `flags` goes to the engine as it is;
// a `method` that is not empty is the SQL expression of a calculated field. The engine's failures pass on.

#include "qmx_engine_interfaces/engine_enumerations.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx {

smart_ptr<I_Field> CreateNumericField(smart_ptr<I_Table> table, String const& name, unsigned type, unsigned short flags,
                                      String const& method);
smart_ptr<I_Field> CreateMoneyField(smart_ptr<I_Table> table, String const& name, unsigned short flags,
                                    String const& method);

/// A precision or scale of 0 is left to the engine.
smart_ptr<I_Field> CreateFloatField(smart_ptr<I_Table> table, String const& name, unsigned short flags,
                                    String const& method, unsigned short precision, unsigned short scale);
smart_ptr<I_Field> CreateDoubleField(smart_ptr<I_Table> table, String const& name, unsigned short flags,
                                     String const& method, unsigned short precision, unsigned short scale);

smart_ptr<I_Field> CreateStringField(smart_ptr<I_Table> table, String const& name, unsigned maxLength,
                                     unsigned short flags, String const& method);
smart_ptr<I_Field> CreateVarCharField(smart_ptr<I_Table> table, String const& name, unsigned maxLength,
                                      unsigned short flags, String const& method);
smart_ptr<I_Field> CreateVarBinaryField(smart_ptr<I_Table> table, String const& name, unsigned maxLength,
                                        unsigned short flags, String const& method);

smart_ptr<I_Field> CreateTextField(smart_ptr<I_Table> table, String const& name, unsigned segmentSize,
                                   unsigned short flags, String const& method);
smart_ptr<I_Field> CreateBLOBField(smart_ptr<I_Table> table, String const& name, unsigned segmentSize,
                                   unsigned short flags);
smart_ptr<I_Field> CreatePictureField(smart_ptr<I_Table> table, String const& name, unsigned segmentSize,
                                      unsigned short flags);

/// A reference to a record of `target`. An empty link name is left to the engine.
smart_ptr<I_Field> CreateObjectPtr(smart_ptr<I_Table> table, String const& name, smart_ptr<I_Table> target,
                                   EOnDeletion onDeletion, unsigned short flags, String const& linkName);
/// Throws `xFeatureError` unless the type's largest value is 255 or 65535.
smart_ptr<I_Field> CreateEnumField(smart_ptr<I_Table> table, String const& name, smart_ptr<I_Type_Enumerated> type,
                                   unsigned short flags);
smart_ptr<I_Field> CreateVariantField(smart_ptr<I_Table> table, String const& name, unsigned short flags);
smart_ptr<I_Field> CreateArrayField(smart_ptr<I_Table> table, String const& name, unsigned itemType, unsigned itemCount,
                                    unsigned short flags);

/// Creates an enumerated type. When the engine refuses `maxValue` or a name, the type is dropped again.
/// Null when the engine makes no enumerated type.
smart_ptr<I_Type_Enumerated> CreateEnumType(smart_ptr<I_Database> database, String const& name,
                                            smart_ptr<ArrayOfStrings> valueNames, unsigned short maxValue);

}  // namespace qmx
