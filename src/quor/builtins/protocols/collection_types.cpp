#include "quor/builtins/protocols/collection_types.h"

#include "quor/builtins/collections/List.h"
#include "quor/core/container/object_value_list.h"

namespace quor::internal {

Class_Generic instantiate(native_class& generic, type_vector arguments) {
    return class_object(generic.get()).instantiate(std::move(arguments)).unwrap();
}

Type const& type_argument(std::span<Type const> arguments, size_t index) {
    return index < arguments.size() ? arguments[index] : Any::getType();
}

bool has_elements_of(I_Iterable_Generic const& iterable, Type const& element) noexcept {
    try {
        return element.isAny() || iterable.elementsType().conformsTo(element);
    } catch (...) {
        return false;
    }
}

Type make_collection_type(Class_Generic const& cls, instantiation_test test, std::vector<Type> arguments) {
    auto accepts = [test, arguments = std::move(arguments)](Any const& value) { return test(value, arguments); };
    return make_class_type(cls, closure(std::move(accepts)), I_Callable_Generic(Type::conformancePredicate(cls)));
}

List<Type> single_type_argument(Type const& argument) {
    return as_handle<List<Type>>(object_value_list::create({argument}, &Type::getType));
}

}  // namespace quor::internal
