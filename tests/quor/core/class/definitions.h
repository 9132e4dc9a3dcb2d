/*
 * Lets a test pass a braced list of entries to the functions that define, extend and make generic
 * classes, and builds the members that go into such lists. Defining and extending can hand back a
 * Result, so that a refusal can be checked; the variants for classes and generics that must
 * succeed unwrap at once. The member helpers give renamed closures or tuples of a name and a
 * descriptor, which are placed in the entry lists as they are.
 */
#pragma once

#include "quor/builtins/collections/List.h"
#include "quor/builtins/logging/warnings.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/class/Field.h"
#include "quor/core/class/Generic.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/definition/defclass.h"
#include "quor/core/class/object_value_class.h"
#include "tests/support/runtime.h"

// Writes definition lists as a script does.

namespace quor::test {

using E = internal::DefClassEntries;
using internal::class_object;
using items = std::initializer_list<Any>;

inline List<Any> as_definition(Any const& definition) { return internal::as_handle<List<Any>>(definition); }

inline Result<Class_Generic> try_class(items definition) {
    return internal::defclass_impl(as_definition(list(definition)));
}
inline Result<Class_Generic> extend(items definition) {
    return internal::extension_impl(as_definition(list(definition)));
}
inline Class_Generic new_class(items definition) { return try_class(definition).unwrap(); }
inline Class_Generic new_generic(items definition) {
    return internal::defgeneric_impl(as_definition(list(definition))).unwrap();
}

// Renames the callable's own object and returns the handle it was given, so pass a fresh closure:
// the object is not copied first.
inline I_Callable_Generic named(char const* name, I_Callable_Generic function) {
    function.object<internal::object_value_callable>().rename(name);
    return function;
}

/// A method that gives `answer`.
inline I_Callable_Generic method(char const* name, int answer = 0) {
    return named(name, closure([answer](Any const&) { return answer; }));
}

/// The declaration of a property that gives `answer`.
inline Any property(char const* name, int answer = 0) {
    return tuple({name, Property(method(name, answer), String())});
}

inline Any field(char const* name, internal::field_builder const& attributes) {
    return tuple({name, attributes.build()});
}
inline internal::field_builder attributes() { return internal::field_builder(String("field")); }

// Keeps the order of the list, so tests can check order as well as content. The separator is added
// only once there is a name before it.
inline std::string names_of(internal::class_list const& classes) {
    std::string names;
    for (Class_Generic const& cls : classes)
        names += (names.empty() ? "" : " ") + class_object(cls).name().toStdString();
    return names;
}

// Keeps a warning on for a scope. The end of the scope switches it off whatever its state was
// before, so of two nested guards for one id the inner ends the effect of both.
class enabled_warning {
public:
    explicit enabled_warning(WarningID id) : id_(id) { set_warning_enabled(id, true); }
    ~enabled_warning() { set_warning_enabled(id_, false); }

private:
    WarningID const id_;
};

}  // namespace quor::test
