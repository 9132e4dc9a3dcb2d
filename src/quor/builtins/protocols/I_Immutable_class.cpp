#include <algorithm>

#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_hash_set.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/Type.h"

namespace quor {

using namespace internal;

namespace {

bool has_immutable_items(object_value_tuple const& tuple) {
    recursion_guard const guard(recursive_operation::reflection, &tuple, &I_Immutable::definition);
    return !guard.refused() && std::ranges::all_of(tuple.copy_and_load_items(),
                                                   [](Any const& item) { return I_Immutable::cast(item).get(); });
}

void define_immutable(class_builder& c) { c.doc("Base class for immutable objects.").importance(kImportanceSecondary); }

}  // namespace

constinit native_class I_Immutable::definition{kCast, {.name = "I_Immutable", .define = define_immutable}};

bool I_Immutable::has_immutable_content(Any const& value) {
    bool const is_frozen = value.get()->is_frozen();
    switch (value.kind()) {
        case object_kind::hash_map:
            return is_frozen && value.object<object_value_hash_map>().values_type().conformsTo(getType());
        case object_kind::hash_set:
            return is_frozen && value.object<object_value_hash_set>().elements_type().conformsTo(getType());
        case object_kind::tuple: return has_immutable_items(value.object<object_value_tuple>());
        case object_kind::boxed: return value.object<object_value_boxed_base>().is_const();
        default: return false;
    }
}

}  // namespace quor
