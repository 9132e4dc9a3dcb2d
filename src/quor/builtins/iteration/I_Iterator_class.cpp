#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/protocols/collections/element_types.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {

using namespace internal;

namespace {

struct I_Iterator_Impl {
    static I_Iterator_Generic iter(I_Iterator_Generic const& self) { return self; }
};

void define_iterator(class_builder& c) {
    c.abstract().default_parameters<Any>();
    c.extends<I_Iterable_Generic, I_RuntimeOnly>().instantiates<I_Iterable_Generic>();
    c.importance(kImportancePrimary).doc("An iterator over a collection.");
    c.type_factory<&instantiation_type<&holds_elements_of<I_Iterator_Generic>>>();

    c.method<&I_Iterator_Impl::iter>(I_Iterable_Generic::$iter, "( self: @Self ) -> I_Iterator<@T>")
        .overrides<I_Iterable_Generic>()
        .doc("Returns itself.");
    c.abstract_method(I_Iterator_Generic::$next, "( self: @Self ) -> @T")
        .importance(kImportancePrimary)
        .doc("Returns a next element in the iteration. When no more elements are available, returns StopIteration.");
}

}  // namespace

constinit native_class I_Iterator_Generic::definition{kCast, {.name = "I_Iterator<T>", .define = define_iterator}};

Result<Any> I_Iterator_Generic::next() const { return $next.dispatch(*this); }

bool I_Iterator_Generic::castInstance(I_Iterator_Generic const& iterator, Type const& element) noexcept {
    return has_elements_of(iterator, element);
}

Class_Generic I_Iterator_Generic::genericInstance(Type const& element) { return instantiate(definition, {element}); }

Type I_Iterator_Generic::getTypeInstance(Type const& element, Class_Generic const& cls) {
    return make_collection_type(cls, holds_elements_of<I_Iterator_Generic>, {element});
}

}  // namespace quor
