#include "hosts/script/class_definition.h"

namespace kestrimor::script {
namespace {

/// The first item of an entry in a definition list.
enum class EntryKind { extends = 9, fields = 10, methods_override = 23, properties_override = 31 };

void add_entry(Quor_Object* entries, EntryKind kind, Objects items) {
    Ref const entry = new_list({made(Quor_Integer_New(static_cast<int>(kind)))});
    for (Quor_Object* item : items) append(entry, item);
    append(entries, entry);
}

void add_base(Quor_Object* entries, Base const& base, bool independent) {
    add_entry(entries, EntryKind::extends, {base.cls});

    for (auto [name, callback] : base.methods) {
        Ref const method = made(Quor_Invokable_New(callback));
        set_property(method, "name", new_string(name));
        set_property(method, "isIndependent", independent ? Quor_TRUE() : Quor_FALSE());
        add_entry(entries, EntryKind::methods_override, {base.cls, method});
    }
    for (auto [name, getter] : base.properties) {
        Ref const property = call("quor.Property", {made(Quor_Invokable_New(getter))});
        add_entry(entries, EntryKind::properties_override,
                  {base.cls, tuple_of(new_list({new_string(name), property}))});
    }
}

}  // namespace

Ref define_class(ClassDefinition const& definition) {
    Ref const entries = new_list({new_string(definition.name)});
    for (Base const& base : definition.bases) add_base(entries, base, definition.independent);
    for (char const* field : definition.fields) add_entry(entries, EntryKind::fields, {new_string(field)});
    return call("quor.defclass", {entries});
}

}  // namespace kestrimor::script
