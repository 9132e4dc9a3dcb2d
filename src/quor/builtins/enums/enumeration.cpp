#include "quor/builtins/enums/enumeration.h"

#include "quor/builtins/enums/builders/enum_builder.h"
#include "quor/core/class/object_value_class.h"

namespace quor::internal {
namespace {

void capitalize_labels(enum_builder& builder) {
    for (enumerator const& constant : builder.enumerators()) builder.label(constant.name, constant.name.capitalized());
}

template <class Builder>
Class_Generic build(enum_declaration const& declaration) {
    Builder builder(declaration.name, declaration.constants);
    if constexpr (std::same_as<Builder, enum_builder>)
        if (declaration.capitalized_labels) capitalize_labels(builder);
    builder.doc(declaration.doc);
    if (declaration.module) builder.parent_module(declaration.module);

    Class_Generic cls = builder.unwrap();
    if (declaration.exact_type) class_object(cls).set_typemask(enum_type(cls));
    return cls;
}

}  // namespace

Class_Generic make_enumeration(enum_declaration const& declaration) {
    if (declaration.kind == enum_kind::flags) return build<flags_builder>(declaration);
    if (declaration.kind == enum_kind::open) return build<open_enum_builder>(declaration);
    return build<enum_builder>(declaration);
}

}  // namespace quor::internal
