#include "quor/core/callable/ConstantCallable.h"
#include "quor/core/callable/callable_classes.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/type/type_makers.h"

namespace quor {

using namespace internal;

namespace {

struct ConstantCallable_Impl {
    static void validator(Class_Generic const& cls) {
        if (!class_object(cls).type_arguments().empty())
            class_object(cls).set_factory(closure<&ConstantCallable_Generic::make>());
    }
};

void define_constant_callable(class_builder& c) {
    c.default_parameters<Any>().finalized().extends<CppCallable_Generic>().instantiates<CppCallable_Generic>();
    c.type_factory<&callable_type_factory<ConstantCallable_Generic>>().validator<&ConstantCallable_Impl::validator>();
    c.doc("An invokable that always returns its stored value, regardless of the arguments passed.")
        .example_cpp(
            "const ConstantCallable<Integer> cc( 42 );\n"
            "cc()  // 42\n"
            "cc( \"ignored\"_string )  // 42");

    c.method<&init_signature<ConstantCallable_Generic, ConstantCallable_Generic const&, Any const&>>(
         Any::$__init__, "( self: @Self, value: @R )")
        .overrides<CppCallable_Generic>();
    override_cloning<ConstantCallable_Generic, CppCallable_Generic>(c);
    c.method<&ConstantCallable_Generic::make>(ConstantCallable_Generic::$make, "( value: @R ) -> ConstantCallable<@R>")
        .independent()
        .doc("Constructs a ConstantCallable from the given value.");

    c.property<&ConstantCallable_Generic::value>(ConstantCallable_Generic::$$value)
        .doc("The stored value returned by this callable.");
}

}  // namespace

constinit native_class ConstantCallable_Generic::definition{
    kCast, {.name = "ConstantCallable<R>", .define = define_constant_callable}};

ConstantCallable_Generic ConstantCallable_Generic::make(Any value) {
    return as_handle<ConstantCallable_Generic>(make_constant_callable(std::move(value)));
}

instance_ptr<object_value_callable> ConstantCallable_Generic::createValueInstance(Any value) {
    return {unchecked, make(std::move(value))};
}

Any ConstantCallable_Generic::value() const noexcept {
    return *this ? object<object_value_callable_constant>().value() : Any();
}

Type ConstantCallable_Generic::getTypeAny() { return make_class_type(ConstantCallable<Any>::getClass(), kCast); }

Type ConstantCallable_Generic::getTypeInstance(Type const& result, Class_Generic const& cls) {
    return make_callable_object_type(cls, result, kCast);
}

bool ConstantCallable_Generic::is_constant(Any const& value) noexcept {
    auto const* callable = value.object_if<object_value_callable>();
    return callable && callable->is_value();
}

}  // namespace quor
