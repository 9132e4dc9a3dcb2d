#include "quor/core/type/kinds/TypeVariable.h"

#include "quor/core/class/Class.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

Any create_type_variable(String const& name) { return TypeVariable(name); }

void define_type_variable(internal::class_builder& c) {
    c.finalized().extends<I_HasName>().doc("Placeholder for a type that can be specified later..");
    c.field(TypeVariable::$_name).persistent();
    c.method<&create_type_variable>(Any::$__init__, "name").independent();
    c.property("name").overrides<I_HasName>().get(TypeVariable::$_name);
}

}  // namespace

// A signature text may name a variable while the kernel's classes are being defined, hence the early slot.
constinit internal::native_class TypeVariable::definition{kCast,
                                                          {.name = "TypeVariable",
                                                           .define = define_type_variable,
                                                           .early_slots = 1,
                                                           .early_bit = internal::builtin_class::I_HasName}};

TypeVariable::TypeVariable(String name) : handle(internal::unchecked, definition.allocate()) {
    $_name.store(*this, std::move(name));
}

}  // namespace quor
