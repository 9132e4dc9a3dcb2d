#pragma once

// Every engine enumeration that scripts see. All the bindings include this list: in a file that lacked one of these
// headers, its enumerations would be bound as plain numbers.

#include "kestrimor_bindings/database/enumerations.h"
#include "kestrimor_bindings/schema/enumerations.h"
#include "kestrimor_bindings/sets/enumerations.h"
#include "kestrimor_bindings/sql/enumerations.h"
#include "kestrimor_bindings/values/enumerations.h"
