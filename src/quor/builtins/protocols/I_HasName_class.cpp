#include "quor/builtins/members/properties.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/object/object_value_enum_value.h"

namespace quor {

using namespace internal;

bool I_HasName::has_name_property(Any const& value) {
    return !value.is(object_kind::none) && property_of(value, $$name);
}

String I_HasName::name() const {
    switch (kind()) {
        case object_kind::callable: return object<object_value_callable>().name();
        case object_kind::class_: return object<object_value_class>().name();
        case object_kind::instance: return $$name.dispatch(*this).unwrapOr();
        case object_kind::integer: {
            auto const* constant = object_value_enum_value::of(*this);
            return constant ? constant->name() : String();
        }
        default: return {};
    }
}

namespace {

void define_has_name(class_builder& c) {
    c.abstract().doc("Objects with names.");
    c.abstract_property<String>(I_HasName::$$name).importance(kImportanceSecondary).doc("Object name.");
}

}  // namespace

constinit native_class I_HasName::definition{kCast, {.name = "I_HasName", .define = define_has_name}};

}  // namespace quor
