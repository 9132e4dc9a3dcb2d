#include "quor/builtins/iteration/Generator.h"
#include "quor/builtins/protocols/collections/element_types.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/object/object_value_instance.h"

namespace quor {

using namespace internal;

namespace {

struct Generator_Impl {
    static void init(Generator_Generic const& self, I_Callable_Generic const& function) {
        Generator_Generic::$_func.store(self, function);
    }

    static Any next(Generator_Generic const& self) {
        Any const function = Generator_Generic::$_func.raw(self);
        if (function.is(object_kind::none)) return StopIteration();

        Any result = function.as<I_Callable_Generic>().unwrap()();
        if (Error::cast(result)) Generator_Generic::$_func.store(self, {});
        return result;
    }
};

void define_generator(class_builder& c) {
    c.extends<I_Iterator_Generic>().instantiates<I_Iterator_Generic>().finalized().parent_module("quor");
    c.doc("Implementation of iterator over a generator function.");
    c.type_factory<&instantiation_type<&holds_elements_of<I_Iterator_Generic>>>();
    c.fields(Generator_Generic::$_func);

    c.method<&Generator_Impl::init>(Any::$__init__, "self, func")
        .doc("Initializes an iterator with a generator function.");
    c.method<&Generator_Generic::make>(Generator_Generic::$make, "( func: I_Callable<@T> ) -> Generator<@T>")
        .independent()
        .doc("Creates new generator from a source function.");
    c.method<&Generator_Impl::next>(I_Iterator_Generic::$next).overrides<I_Iterator_Generic>();
}

}  // namespace

constinit native_class Generator_Generic::definition{kCast, {.name = "Generator<T>", .define = define_generator}};

Generator_Generic Generator_Generic::make(I_Callable_Generic const& function) {
    return createInstance(function.resultType(), function);
}

Generator_Generic Generator_Generic::createInstance(Type const& element, I_Callable_Generic const& function) {
    auto generator = as_handle<Generator_Generic>(object_value_instance::create(instantiate(definition, {element})));
    $_func.store(generator, function);
    return generator;
}

}  // namespace quor
