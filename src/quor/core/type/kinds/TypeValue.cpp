#include "quor/core/type/kinds/TypeValue.h"

#include "quor/builtins/enums/Ordering.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/inspection/compare_objects.h"

namespace quor {
namespace {

struct TypeValue_Impl {
    static TypeValue init(Any const& value) { return TypeValue(value); }

    static Ordering compare(TypeValue const& self, Any const& other) {
        if (TypeValue const that = TypeValue::cast(other)) return compare_objects(self.value(), that.value());
        return static_cast<Ordering::Value>(compare_identities(self, internal::unwrap(other)));
    }
};

void define_type_value(internal::class_builder& c) {
    c.finalized()
        .doc("A type that matches exactly one value (literal/singleton type).")
        .example_cpp("const auto t = TypeValue( Integer( 42 ) );")
        .example_js_py("quor.TypeValue( 42 )");
    c.field(TypeValue::$_value).persistent();

    c.method<&TypeValue_Impl::init>(Any::$__init__, "value").independent();
    c.method<&TypeValue_Impl::compare>(Any::$__compare__);
    c.property("value").get(TypeValue::$_value).doc("The value this type matches.");
}

}  // namespace

constinit internal::native_class TypeValue::definition{kCast, {.name = "TypeValue", .define = define_type_value}};

TypeValue::TypeValue(Any value) : handle(internal::unchecked, definition.allocate()) {
    $_value.store(*this, std::move(value));
}

}  // namespace quor
