#include "quor/builtins/protocols/I_Symbol.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/type/Type.h"

namespace quor {

using namespace internal;

namespace {

void define_symbol(class_builder& c) {
    c.abstract().extends<I_HasName>().doc("Language symbol.").enums(I_Symbol::Kind::getClass());
    c.abstract_property<Option<I_Symbol>>(I_Symbol::$$containingSymbol)
        .importance(kImportanceSecondary)
        .doc("Immediately containing symbol if any.");
    c.abstract_property<I_Symbol::Kind>(I_Symbol::$$kind).importance(kImportanceSecondary).doc("Symbol kind.");
}

class_registration const registration(I_Symbol::definition);

}  // namespace

constinit native_class I_Symbol::definition{kCast, {.name = "I_Symbol", .define = define_symbol}};

Option<I_Symbol> I_Symbol::containingSymbol() const { return $$containingSymbol(*this).unwrapOr(); }

I_Symbol::Kind I_Symbol::kind() const { return $$kind(*this).unwrapOr(Kind::UNKNOWN); }

}  // namespace quor
