#pragma once

#include <utility>
#include <vector>

#include "quor/core/class/Class.h"
#include "quor/core/class/Property.h"
#include "quor/core/signature/Signature.h"

// How the stubs of classes and of modules look at a class.
namespace quor::internal {

inline constexpr char const* kConstructorName = "__init__";

// What the class itself declares under public names: the abstract members, then the others, each group by name.
// The constructor counts as public.
std::vector<std::pair<String, I_Callable_Generic>> public_methods_of(Class_Generic const& cls);
std::vector<std::pair<String, Property>> public_properties_of(Class_Generic const& cls);

/// The callable's signature with the concrete types that it has as a member of the class.
Signature bind_signature(I_Callable_Generic const& callable, Class_Generic const& cls);

/// True for an enumeration of numbers or of texts.
bool is_enumeration(Class_Generic const& cls);

}  // namespace quor::internal
