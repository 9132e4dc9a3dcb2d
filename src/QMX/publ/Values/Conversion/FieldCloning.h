#pragma once

#include "QMX/publ/Base/smart_ptr.h"

namespace qmx {

class I_Field;

/// Copies the current record's value from one field to another, both of `inType`. The bytes of a BLOB, Picture, Sound
/// or Movie field are copied too, but a NULL one leaves the target as it is.
void Clone_Current_Value(unsigned int inType, smart_ptr<I_Field> inSource, smart_ptr<I_Field> inTarget);

}  // namespace qmx
