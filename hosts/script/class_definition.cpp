#include "hosts/script/class_definition.h"

namespace kestrimor::script {
namespace {

/// The first item of an entry in a definition list.
enum class EntryKind { extends = 9, fields = 10, methods_override = 23, properties_override = 31 };

/// Adds an entry to the list, and returns it for filling.
Ref add_entry(Quor_Object* entries, EntryKind kind, Objects items = {}) {
    Ref entry = new_list({made(Quor_Integer_New(static_cast<int>(kind)))});
    for (Quor_Object* item : items) append(entry, item);
    append(entries, entry);
    return entry;
}

}  // namespace

Ref define_class(ClassDefinition const& definition) {
    Ref const entries = new_list({new_string(definition.name)});
    add_entry(entries, EntryKind::extends, {definition.base});
    for (char const* field : definition.fields) add_entry(entries, EntryKind::fields, {new_string(field)});

    Ref const methods = add_entry(entries, EntryKind::methods_override, {definition.base});
    for (auto [name, callback] : definition.methods) {
        Ref const method = made(Quor_Invokable_New(callback));
        set_property(method, "name", new_string(name));
        set_property(method, "isIndependent", definition.independent ? Quor_TRUE() : Quor_FALSE());
        append(methods, method);
    }

    Ref const properties = add_entry(entries, EntryKind::properties_override, {definition.base});
    for (auto [name, getter] : definition.properties) {
        Ref const property = call("quor.Property", {made(Quor_Invokable_New(getter))});
        append(properties, tuple_of(new_list({new_string(name), property})));
    }
    return call("quor.defclass", {entries});
}

}  // namespace kestrimor::script
