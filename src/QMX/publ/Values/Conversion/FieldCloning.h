#pragma once

#include "QMX/publ/Base/smart_ptr.h"

namespace qmx {

class I_Field;

/// Copies the current record's value from one field to another, both of `type`. The bytes of a BLOB, Picture, Sound
/// or Movie field are copied too, but a NULL one leaves the target as it is.
void Clone_Current_Value(unsigned int type, smart_ptr<I_Field> source, smart_ptr<I_Field> target);

}  // namespace qmx
