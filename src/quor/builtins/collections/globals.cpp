/*
 * Keeps one table for the whole process, created by the first call to ask for it, and lets C++
 * callers and scripts reach that same table, the latter through a module property.
 */
#include "quor/builtins/collections/globals.h"

#include "quor/core/module/module_builder.h"

namespace quor {
namespace {

using namespace internal;

void define_properties(module_builder& m) {
    m.property<&globals>("globals").doc(
        "Returns default global symbol table. Used to extend the scripting environments.");
}

module_registration const registration("quor", define_properties, INIT_PROPERTIES);

}  // namespace

HashMap<String, Any> const& globals() {
    static constinit once<HashMap<String, Any>> table;
    return table.get("globals", [] { return HashMap<String, Any>(); });
}

}  // namespace quor
