/*
 * Holds the type arithmetic that the generic collections share. It finds the element types that a
 * class inherits, settles on the narrowest of them, and builds types that test values against
 * given arguments. A generic class is recognised by the identity of its class object.
 */
#include "quor/builtins/protocols/collections/element_types.h"

#include "quor/builtins/collections/List.h"
#include "quor/core/container/object_value_list.h"

namespace quor::internal {

Class_Generic instantiate(native_class& generic, type_vector arguments) {
    return class_object(generic.get()).instantiate(std::move(arguments)).unwrap();
}

Type const& type_argument(std::span<Type const> arguments, size_t index) {
    return index < arguments.size() ? arguments[index] : Any::getType();
}

std::vector<Type> inherited_type_arguments(object_value_class const& cls, native_class& generic) {
    std::vector<Type> types;
    auto const visit = [&](object_value_class const& ancestor) {
        if (ancestor.generic_class() == &generic.object()) types.push_back(type_argument(ancestor.type_arguments(), 0));
    };
    visit(cls);
    for (Class_Generic const& ancestor : cls.ancestors()) visit(class_object(ancestor));
    return types;
}

// With Any and Integer, in either order, the narrowest is Integer. With Integer and String neither
// conforms to the other, so the walk stops and reports String as conflicting.
inherited_elements inherited_elements_of(object_value_class const& cls) {
    std::optional<Type> narrowest;
    for (Type const& candidate : inherited_type_arguments(cls, I_Iterable_Generic::definition)) {
        if (candidate.isTypeVariable()) return {narrowest, std::nullopt, true};
        if (narrowest && narrowest->conformsTo(candidate)) continue;
        if (narrowest && !candidate.conformsTo(*narrowest)) return {narrowest, candidate};
        narrowest = candidate;
    }
    return {narrowest, std::nullopt};
}

bool has_elements_of(I_Iterable_Generic const& iterable, Type const& element) noexcept {
    try {
        // Any accepts every iterable without asking for its element type, so even one whose
        // `elementsType` would throw passes.
        return element.isAny() || iterable.elementsType().conformsTo(element);
    } catch (...) {
        return false;
    }
}

Type make_collection_type(Class_Generic const& cls, instantiation_test test, std::vector<Type> arguments,
                          variance rule) {
    // The closure owns the arguments, because the type can outlive the caller's list.
    auto accepts = [test, arguments = std::move(arguments)](Any const& value) { return test(value, arguments); };
    // An invariant type gets no conformance predicate. A covariant one is also given the predicate
    // of `cls`.
    if (rule == variance::invariant) return make_class_type(cls, closure(std::move(accepts)));
    return make_class_type(cls, closure(std::move(accepts)), I_Callable_Generic(Type::conformancePredicate(cls)));
}

List<Type> single_type_argument(Type const& argument) {
    return as_handle<List<Type>>(object_value_list::create({argument}, &Type::getType));
}

}  // namespace quor::internal
