#include "quor/builtins/enums/builders/enum_builder.h"
#include "quor/builtins/protocols/I_Symbol.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/type/Type.h"

namespace quor {

using namespace internal;

namespace {

Class_Generic make_kind() {
    enum_builder builder("Kind",
                         "UNKNOWN, CLASS, CONSTANT, ENUM, FIELD, FUNCTION, KEYWORD, LABEL, METHOD, MODULE, NAMESPACE, "
                         "PARAMETER, PROPERTY, TYPE, VALUE, VARIABLE");
    builder.doc("Language symbol kind.");
    for (enumerator const& constant : builder.enumerators()) builder.label(constant.name, constant.name.capitalized());
    return builder.unwrap();
}

void define_symbol(class_builder& c) {
    c.abstract().extends<I_HasName>().doc("Language symbol.").enums(I_Symbol::Kind::getClass());
    c.abstract_property<Option<I_Symbol>>(I_Symbol::$$containingSymbol)
        .importance(kImportanceSecondary)
        .doc("Immediately containing symbol if any.");
    c.abstract_property<I_Symbol::Kind>(I_Symbol::$$kind).importance(kImportanceSecondary).doc("Symbol kind.");
}

class_registration const registration(I_Symbol::definition);

}  // namespace

constinit native_class I_Symbol::Kind::definition{kCast, {.name = "Kind", .make = make_kind, .make_type = enum_type}};
constinit native_class I_Symbol::definition{kCast, {.name = "I_Symbol", .define = define_symbol}};

I_Symbol::Kind::Kind(Value value) : handle(unchecked, make_enum_instance(definition.get(), value)) {}

I_Symbol::Kind I_Symbol::Kind::cast(Any const& value) { return as_handle<Kind>(enum_cast(value, definition.get())); }

Option<I_Symbol> I_Symbol::containingSymbol() const { return $$containingSymbol(*this).unwrapOr(); }

I_Symbol::Kind I_Symbol::kind() const { return $$kind(*this).unwrapOr(Kind::UNKNOWN); }

}  // namespace quor
