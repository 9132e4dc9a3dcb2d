/*
 * Writes the stubs of a whole module and offers stub generation to scripts as a function. The
 * module's classes are sorted by the result types of their own public methods and property
 * getters, then each is passed to the generator for single classes. Parameter types have no
 * influence on the order.
 */
#include <set>
#include <vector>

#include "quor/builtins/collections/HashMap.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/text/string_builder.h"
#include "quor/core/type/type_part.h"
#include "quor/languages/python/PythonLanguage.h"
#include "quor/languages/python/generate_python_stubs.h"
#include "quor/languages/python/stub_members.h"

namespace quor {

using namespace internal;

namespace {

/// The classes that the Types name, directly, in nested Types or in type arguments; each once.
std::vector<Class_Generic> collect_classes(std::vector<Type> types) {
    std::vector<Class_Generic> classes;
    std::set<Class_Generic> seen;
    // The vector serves as a queue that grows while it is walked. An index survives the
    // reallocation that would invalidate iterators, and the size has to be read anew in each
    // round.
    for (size_t i = 0; i < types.size(); ++i) {
        for (Any const& part : type_parts_unsafe(types[i])) {
            if (kind_of_part(part) == part_kind::type) {
                types.push_back(as_handle<Type>(part));
            } else if (auto const* cls = part.object_if<object_value_class>();
                       cls && seen.insert(cls->handle()).second) {
                // Type arguments are followed only when a class is first seen, so classes that
                // refer to each other cannot keep the queue growing.
                classes.push_back(cls->handle());
                types.insert(types.end(), cls->type_arguments().begin(), cls->type_arguments().end());
            }
        }
    }
    return classes;
}

/// The classes named by what the members of the class give.
std::vector<Class_Generic> references_of(Class_Generic const& cls) {
    std::vector<Type> results;
    for (auto const& [name, method] : public_methods_of(cls))
        results.push_back(bind_signature(method, cls).resultType());
    for (auto const& [name, property] : public_properties_of(cls))
        results.push_back(bind_signature(property.getter(), cls).resultType());
    return collect_classes(std::move(results));
}

/// Each class after those that it refers to. Depth first, without recursion: a chain can be of any length.
std::vector<Class_Generic> sort_classes(std::vector<Class_Generic> const& classes) {
    struct step {
        Class_Generic cls;
        // False on the way in, when the references still have to be scheduled; true on the way
        // out, when the class can be placed.
        bool has_references_placed;
    };
    // Classes not entered yet. Erasing fails for a class from outside the list and for one already
    // entered, which keeps the former out of the result and ends cycles.
    std::set<Class_Generic> unvisited(classes.begin(), classes.end());
    std::vector<step> pending;  // The next one last.
    auto const schedule = [&](std::vector<Class_Generic> const& next) {
        // Pushed in reverse, so that the first is popped first and unrelated classes keep their
        // given order.
        for (auto cls = next.rbegin(); cls != next.rend(); ++cls) pending.push_back({*cls, false});
    };

    std::vector<Class_Generic> sorted;
    for (schedule(classes); !pending.empty();) {
        // A copy, because the element is popped and later pushes can move the storage.
        step const current = pending.back();
        pending.pop_back();
        if (current.has_references_placed) {
            sorted.push_back(current.cls);
        } else if (unvisited.erase(current.cls)) {
            // Goes below its references on the stack. If A returns B, B is popped and placed
            // before A comes up again, giving B, A. If B also returns A, that A is no longer
            // unvisited and is ignored.
            pending.push_back({current.cls, true});
            schedule(references_of(current.cls));
        }
    }
    return sorted;
}

String stubs_of(Union<Class_Generic, Module> const& object) {
    // The same minimum as for the classes of a module, so a class reads alike alone and within its
    // module.
    if (Class_Generic const cls = Class_Generic::cast(object)) return generate_python_stubs(cls, Importance::SECONDARY);
    return generate_python_stubs(object.as<Module>().unwrap());
}

void define_functions(module_builder& m) {
    m.function<&stubs_of>("generate_python_stubs", "( obj: I_Callable | Module ) -> String")
        .doc("Generates Python stubs for the given QUOR module or callable.");
}

module_registration const registration(PythonLanguage::kModule, define_functions);

}  // namespace

String generate_python_stubs(Module const& module) {
    std::vector<Class_Generic> classes;
    for (auto const& entry : module.classes())
        if (Class_Generic const cls = entry.at<1>(); !is_enumeration(cls)) classes.push_back(cls);

    string_builder text(u"from typing import Any, List, Optional, Self\nimport builtins\n");
    for (Class_Generic const& cls : sort_classes(classes))
        text.append(u'\n').append(generate_python_stubs(cls, Importance::SECONDARY));
    return text.build();
}

}  // namespace quor
