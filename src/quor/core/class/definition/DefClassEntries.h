#pragma once

#include <cstdint>

namespace quor::internal {

/// The first item of an entry in a definition list. Scripts write the numbers.
enum class DefClassEntries : int32_t {
    abstract = 1,
    annotation = 2,
    default_parameters = 3,
    doc = 4,
    entries = 5,
    enums = 6,
    enums_expose = 7,
    example = 8,
    extends = 9,
    fields = 10,
    fields_local = 11,
    fields_persistent = 12,
    fields_versioned = 13,
    finalized = 14,
    finalizer = 15,
    importance = 16,
    instantiates = 17,
    methods = 18,
    methods_abstract = 19,
    methods_delete = 20,
    methods_final = 21,
    methods_inherit = 22,
    methods_override = 23,
    methods_override_final = 24,
    parent_module = 25,
    post_init = 26,
    properties = 27,
    properties_abstract = 28,
    properties_delete = 29,
    properties_inherit = 30,
    properties_override = 31,
    type_factory = 32,
    validator = 33,
    watcher = 34,
};

}  // namespace quor::internal
