#pragma once

#include "kestrimor_bindings/database/Database.h"
#include "kestrimor_bindings/frame/engine_member.h"
#include "quor/core/class/builders/class_builder.h"

// What the two files that declare the members of the script class share.

namespace quor::kestrimor::database_class {

template <auto Member>
inline constexpr auto engine = engine_member<&Database::getDatabasePtr, Member>;

/// Refused on a thread in server mode, once the arguments have been converted.
template <auto Member>
inline constexpr auto local_only_decorator = engine_member<&Database::getLocalDatabasePtr, Member>;

template <auto Member>
inline constexpr auto sql = engine_member<&Database::getSqlDatabasePtr, Member>;

inline constexpr char kExample[] = "kestrimor.Database(kestrimor.STORAGE_TYPE.RAM)";

/// The example calls the method, or reads the property, of a database in memory.
inline void with_example(internal::method_builder& method) {
    method.example_js_py("{}.{}()"_string.arg(kExample, method.name()));
}
inline void with_example(internal::property_builder& property) {
    property.example_js_py("{}.{}"_string.arg(kExample, property.name()));
}

void define_properties(internal::class_builder& c);

}  // namespace quor::kestrimor::database_class
