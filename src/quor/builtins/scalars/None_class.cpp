/*
 * Sets up the classes None and Undefined, and the module functions that test for them. Each class
 * gets its factory from its validator, and neither factory makes a new object: None yields an
 * empty handle, Undefined its shared object. The two tests are added to the module "quor" through
 * a registration object at namespace scope.
 */
#include "quor/builtins/scalars/None.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/module/module_builder.h"

namespace quor {
namespace {

using namespace internal;

// An empty handle will do as the constant, since it is the same value as the shared none object.
void construct_none(Class_Generic const& cls) { class_object(cls).set_factory(make_constant_callable(Any())); }

void construct_undefined(Class_Generic const& cls) {
    class_object(cls).set_factory(closure([] { return Undefined(); }));
}

void define_none(class_builder& c) {
    c.finalized().validator<&construct_none>().doc("No object.").example_cpp("const Option<Integer> o = None();");
}

void define_undefined(class_builder& c) {
    c.extends<I_Immutable>().finalized().validator<&construct_undefined>().doc("Indicates the absence of a value.");
}

void define_functions(module_builder& m) {
    m.function<&is_none>("is_none", "( obj: Any ) -> Boolean")
        .doc("Returns TRUE if an argument is instance of 'None'.");
    m.function<&is_undefined>("is_undefined", "( obj: Any ) -> Boolean")
        .doc("Returns TRUE if an argument is instance of 'Undefined'.");
}

// Must stay a namespace-scope object: its construction is what hands define_functions over.
module_registration const registration("quor", define_functions);

}  // namespace

constinit native_class None::definition{kCast, {.name = "None", .define = define_none}};
constinit native_class Undefined::definition{kCast, {.name = "Undefined", .define = define_undefined}};

}  // namespace quor
