#pragma once

#include <utility>
#include <vector>

#include "quor/builtins/collections/List.h"
#include "quor/core/module/Module.h"

// The process-wide registry of modules by dotted name. Any thread may use it; an entry is never removed.
// A module under the name "a.b" is also the property `b` of module "a".

namespace quor {

/// The module registered under exactly that name.
Option<Module> find_module(String const& name);

/// The same, but an absent module is made, and so are its missing parents.
Result<Module> get_module(String const& name) noexcept;

/// Enters the module under a further name. Its own name does not change.
Result<None> register_module(String const& name, Module const& module) noexcept;

/// A new list with the module of each entry.
List<Module> modules();

namespace internal {

/// A snapshot of the registry, oldest entry first.
std::vector<std::pair<String, Module>> registered_modules();

/// "a.b.c" as the path "a.b" and the name "c". Without a dot the path is empty.
struct dotted_name {
    explicit dotted_name(String const& text);

    String path;
    String name;
};

}  // namespace internal
}  // namespace quor
