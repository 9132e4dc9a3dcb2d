// The classes of native types, and the placeholder classes after which they are named.

#include <map>
#include <string>

#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/core/boxed/boxed_interfaces.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/support/backtrace.h"
#include "quor/core/support/immortal.h"

namespace quor {
namespace {

using internal::class_builder;

/// Guarded by the definition mutex. Entries are never removed.
struct class_registries {
    std::map<std::string, Class_Generic> placeholder_classes;
    // Keyed by the mangled name, with "const " in front for a const type, so that `T` and `const
    // T` get a class each.
    std::map<std::string, Class_Generic> foreign_classes;
    /// For each placeholder that names a native type, that type's key in `foreign_classes`.
    std::map<std::string, std::string> placeholder_owners;
};

// A function-local static is built on first use, so a request made during static initialisation
// finds it ready.
class_registries& registries() {
    static internal::immortal<class_registries> instance;
    return *instance;
}

// Unlike `std::isalnum`, this does not depend on the locale and accepts negative `char` values.
bool is_letter_or_digit(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9'); }

/// "CXX_void_" for `void*`. A number is appended when that name stands for another type already.
std::string placeholder_name(std::string const& key, std::string const& readable_name) {
    // Every other character becomes one underscore, so `a::b*` gives `CXX_a__b_`. Different types
    // can end up with the same stem.
    std::string stem = "CXX_";
    for (char const c : readable_name) stem += is_letter_or_digit(c) ? c : '_';

    std::string name = stem;
    // `emplace` leaves an existing entry as it is and returns it, so one call either claims a free
    // name or reads the owner of a taken one. The same key gets the same name again. If `f_` comes
    // first and `f*` second, they become `CXX_f_` and `CXX_f_2`.
    for (int suffix = 2; registries().placeholder_owners.emplace(name, key).first->second != key; ++suffix)
        name = stem + std::to_string(suffix);
    return name;
}

Multimethod<Any> overloads_of(std::vector<I_Callable_Generic> const& functions) {
    Multimethod<Any> const overloads;
    for (I_Callable_Generic const& function : functions) overloads.addOverloadChecked(function);
    return overloads;
}

void add_methods(Class_Generic const& cls, std::vector<I_Callable_Generic> const& methods) {
    std::map<String, std::vector<I_Callable_Generic>> by_name;
    for (I_Callable_Generic const& method : methods) {
        String const name = method.as<I_HasName>().unwrap().name();
        if (name.isEmpty()) throw Error::invalidArgument(method);
        // Methods that the class already has take precedence. Names are checked before anything is
        // added, so several new methods of one name do not shut each other out but become
        // overloads.
        if (!cls.definingClassOfMethod(name)) by_name[name].push_back(method);
    }
    if (by_name.empty()) return;

    class_builder extension(cls);
    for (auto const& [name, functions] : by_name) {
        I_Callable_Generic const overloads = overloads_of(functions);
        internal::method_builder& method = extension.method(name, overloads);
        if (overloads.isIndependent()) method.independent();
    }
    extension.unchecked().unwrap();
}

void add_properties(Class_Generic const& cls, std::vector<std::pair<String, Property>> const& properties) {
    internal::object_value_class& object = internal::class_object(cls);
    for (auto const& [name, property] : properties) object.add_class_property_unsafe(name, &object, property);
}

void add_constructors(Class_Generic const& cls, boxed_class_description const& type) {
    // Copies the function pointer, because the closure stays in the class after the description is
    // gone.
    auto const make_default = [factory = type.factory] { return factory(); };
    std::vector<I_Callable_Generic> constructors = type.constructors;
    if (type.factory) constructors.insert(constructors.begin(), closure(make_default));
    if (constructors.empty()) return;

    I_Callable_Generic const construct = constructors.size() == 1 ? constructors.front() : overloads_of(constructors);
    class_builder extension(cls);
    // If the description lists no constructors, there must be a factory, or the function would
    // have returned above. `make_default` is therefore not registered with a null pointer.
    internal::method_builder& init = type.constructors.empty()
                                         ? extension.method(Any::$__init__, closure(make_default), "() -> Boxed<@T>")
                                         : extension.method(Any::$__init__, construct);
    init.independent().overrides<Boxed_Generic>();
    extension.unchecked().unwrap();
    // Set only after `unwrap` has succeeded, so a failed extension does not leave a factory
    // behind.
    internal::class_object(cls).set_factory(construct);
}

}  // namespace

Class_Generic internal::get_placeholder_class(std::string name) {
    // `instantiateBoxedClass` calls this while holding the same guard, so the definition mutex
    // must let its owner enter again. Lookup and insertion share one guard, which gives threads
    // that ask for the same name the same class.
    definition_guard const guard;
    auto& classes = registries().placeholder_classes;
    if (auto const found = classes.find(name); found != classes.end()) return found->second;

    // Only the class itself gets the name: in a builder's, angle brackets would declare type parameters.
    auto const cls = make_object<object_value_class>(String(name));
    class_builder builder("Placeholder"_string);
    builder.unchecked().abstract().extends<I_RuntimeOnly>().abstract_method(Any::$__init__, "self");
    // `fill` moves the builder's definition into the object that bears the real name. It finishes
    // before the insertion starts, so a failure registers nothing.
    return classes.emplace(std::move(name), builder.fill(*cls)).first->second;
}

Class_Generic Boxed_Generic::instantiateBoxedClass(boxed_class_description const& description) {
    internal::definition_guard const guard;
    std::string const qualifier = description.is_const ? "const " : "";
    std::string const key = qualifier + description.native_name;
    auto& classes = registries().foreign_classes;
    if (auto const found = classes.find(key); found != classes.end()) return found->second;

    std::string const readable_name = qualifier + internal::cpp_demangle_name(description.native_name);
    Type const placeholder(internal::get_placeholder_class(placeholder_name(key, readable_name)));
    // The placeholder is the type argument, which is why its name must be unique to the native
    // type. A retry after a failure comes back to the same class and finds what the earlier
    // attempt added.
    Class_Generic const cls = internal::class_object(definition.get()).instantiate({placeholder}).unwrap();

    // The interfaces go first, since `add_methods` leaves out names that the class has by then.
    internal::add_boxed_interfaces(cls, description);
    add_methods(cls, description.methods);
    add_properties(cls, description.properties);
    add_constructors(cls, description);
    cls.setAnnotation("@cppNativeName"_string, readable_name);
    // Registered last, so that after an exception the next request goes through the steps again
    // instead of finding an unfinished class.
    return classes.emplace(key, cls).first->second;
}

}  // namespace quor
