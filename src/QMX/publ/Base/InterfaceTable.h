#pragma once

#include <cstddef>

namespace qmx {

/// A row of an interface table, for a host's classes that do not derive from `Implements`.
struct INTERFACE_ITEM {
    unsigned id;            ///< 0 ends the table.
    std::ptrdiff_t offset;  ///< Bytes from the start of the object to the interface's sub-object.
};

/// The sub-object of `self` that `table` lists for `id`, or null. The first row also answers
/// `kIID_Unknown`. Adds no reference.
void* InterfaceTableQueryInterface(void const* self, INTERFACE_ITEM const* table, unsigned id);

}  // namespace qmx
