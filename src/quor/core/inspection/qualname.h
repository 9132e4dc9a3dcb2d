#pragma once

#include "quor/core/handle/Union.h"
#include "quor/core/text/String.h"

namespace quor {

/// The name behind those of the declaring classes and module: "quor.String.toUpper". Empty for an unnamed callable.
String qualname(I_Callable_Generic const& callable);

/// The text of a Type with its classes qualified: "quor.List<quor.String> | quor.None".
String qualname(Type const& type);

/// The module, class, function or property value that a dotted path names.
Result<Any> resolve_qualname(String const& path);

}  // namespace quor
