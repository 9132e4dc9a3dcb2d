#pragma once

#include "quor/builtins/enums/Importance.h"
#include "quor/core/class/Class.h"
#include "quor/core/module/Module.h"

// Describes the runtime's classes to Python tools, as declarations without bodies. It needs no interpreter.
// The Error of a member whose signature cannot be resolved is thrown.
namespace quor {

/// The class with those of its own members that are at least that important. PRIMARY gives a partial stub, whose
/// members have no docstrings.
String generate_python_stubs(Class_Generic const& cls, Importance const& minimum);

/// The module's classes, but for the enumerations. Unless they form a cycle, each follows those that it returns.
String generate_python_stubs(Module const& module);

}  // namespace quor
