#include "quor/builtins/protocols/I_HasDoc.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"

namespace quor {

using namespace internal;

namespace {

bool is_documented(Any const& value) {
    if (value.is(object_kind::instance) && I_HasDoc::definition.cast(value)) return true;
    return !value.is(object_kind::none) && value.get()->dynamic_property(I_HasDoc::$$doc);
}

void define_has_doc(class_builder& c) {
    c.abstract().doc("Objects with documentation.");
    c.abstract_property<String>(I_HasDoc::$$doc).doc("Object description.");
}

}  // namespace

I_HasDoc I_HasDoc::cast(Any const& value) {
    constexpr cast_rule kRule{.kinds = {object_kind::callable, object_kind::class_}, .test = is_documented};
    return as_handle<I_HasDoc>(cast_by_rule(value, kRule));
}

String I_HasDoc::doc() const {
    if (auto const* callable = object_if<object_value_callable>()) return callable->doc().unwrapOr();
    if (auto const* cls = object_if<object_value_class>()) return cls->doc();
    return $$doc(*this).unwrapOr();
}

constinit native_class I_HasDoc::definition{kCast, {.name = "I_HasDoc", .define = define_has_doc}};

}  // namespace quor
