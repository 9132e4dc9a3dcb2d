#pragma once

#include "kestrimor_bindings/frame/enumerations.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor::kestrimor {

/// The encoding in which a dump is written and read, unless a script names another.
inline constexpr char kDumpEncoding[] = "UTF-16";

/// Gives a class the method `dump`, which databases and tables declare alike.
template <auto Function>
internal::method_builder& declare_dump(internal::class_builder& c) {
    return c.method<Function>("dump", "self, location, type, data, format, os_type, encoding")
        .defaults(DUMP_DATA(qmx::kStructureAndRecords), true, OS_TYPE(qmx::kOsDefault), kDumpEncoding);
}

}  // namespace quor::kestrimor
