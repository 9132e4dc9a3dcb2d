#include "quor/builtins/members/properties.h"
#include "quor/builtins/protocols/I_HasCode.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/type/type_makers.h"
#include "quor/languages/I_Language.h"

namespace quor {

using namespace internal;

namespace {

void define_has_code(class_builder& c) {
    c.abstract().doc("Interface for object created from a source code.");
    c.abstract_property<String>(I_HasCode::$$code).doc("The entity's code.");
    c.abstract_property<Option<I_Language>>(I_HasCode::$$language).doc("Implementation language.");
    c.abstract_property<String>(I_HasCode::$$languageName).doc("Implementation language name.");
}

/// Narrower than the cast: a property "code" alone does not make a value of this Type.
Type make_has_code_type(Class_Generic const& cls) {
    return make_class_type(cls, closure([cls](Any const& value) { return kind_of(value, cls); }));
}

}  // namespace

constinit native_class I_HasCode::definition{
    kCast, {.name = "I_HasCode", .define = define_has_code, .make_type = make_has_code_type}};

String I_HasCode::code() const { return $$code(*this).unwrapOr(); }

Option<I_Language> I_HasCode::language() const { return $$language(*this).unwrapOr(); }

String I_HasCode::languageName() const { return $$languageName(*this).unwrapOr(); }

bool I_HasCode::has_code_property(Any const& value) {
    return !value.is(object_kind::none) && property_of(value, $$code);
}

}  // namespace quor
