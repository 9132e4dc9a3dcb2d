#pragma once

#include "quor/core/class/definition/DefClassEntries.h"
#include "quor/core/handle/Union.h"

// Each of these takes a definition list: the class's name, or the class to extend, then entries and documentation
// texts. An entry is a list of a `DefClassEntries` kind and its arguments. None of them throws, and one that fails
// leaves no trace in any class. The unchecked forms run neither the checks nor the validators.

namespace quor::internal {

Result<Class_Generic> defclass_impl(List<Any> const& definition) noexcept;
Result<Generic_Generic> defgeneric_impl(List<Any> const& definition) noexcept;
Result<Class_Generic> extension_impl(List<Any> const& definition) noexcept;

Result<Class_Generic> defclass_unchecked_impl(List<Any> const& definition) noexcept;
Result<Generic_Generic> defgeneric_unchecked_impl(List<Any> const& definition) noexcept;
Result<Class_Generic> extension_unchecked_impl(List<Any> const& definition) noexcept;

class class_info;

/// Makes, or extends, the class that a record which has been read describes. A new class is made in `shell`, if
/// there is one. Returns the class or an Error. The caller holds a `definition_guard`.
Any define_class(class_info& definition, object_value_class* shell);

}  // namespace quor::internal
