#pragma once

#include "quor/core/error/Error.h"

namespace quor::internal {

class class_info;

/// The first fault of a class definition that has been completed from its parents.
Option<Error> check_errors(class_info const& definition);

/// Logs what the definition should have, but can do without.
void check_warnings(class_info& definition);

}  // namespace quor::internal
