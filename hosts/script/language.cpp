#include "hosts/script/language.h"

namespace kestrimor::script {
namespace {

/// The entries of a definition list that a language needs.
enum class Entry { extends = 9, methods_override = 23, properties_override = 31 };

Ref new_entry(Entry entry, Quor_Object* base) {
    return new_list({made(Quor_Integer_New(static_cast<int>(entry))), base});
}

}  // namespace

void define_language(char const* name, char const* base, std::span<Method const> methods,
                     Quor_InvokableCallback can_evaluate) {
    Quor_Object* const base_class = find(base);

    Ref const overrides = new_entry(Entry::methods_override, base_class);
    for (Method const& method : methods) {
        Ref const callable = made(Quor_Invokable_New(method.callback));
        set_property(callable, "name", new_string(method.name));
        set_property(callable, "isIndependent", Quor_TRUE());
        append(overrides, callable);
    }

    Ref const properties = new_entry(Entry::properties_override, base_class);
    Ref const flag = call("quor.Property", {made(Quor_Invokable_New(can_evaluate))});
    append(properties, tuple_of(new_list({new_string("canEvaluate"), flag})));

    call("quor.defclass", {new_list({new_string(name), new_entry(Entry::extends, base_class), overrides, properties})});
}

Request::Request(Quor_Object* arguments) : code(checked(Quor_Sequence_At(arguments, 0))) {
    Ref const scope(Quor_Sequence_AtOr(arguments, 1, Quor_NONE()));
    has_scope = !Quor_None_Check(scope);
    if (!has_scope) return;

    locals = pairs_of(property(scope, "locals"));
    globals = pairs_of(property(scope, "globals"));
    out_locals = property(scope, "outLocals");
    if (Ref const self = property(scope, "self"); !Quor_None_Check(self)) globals.emplace_back(new_string("self"), self);
}

void Request::store_locals(Pairs const& variables) const {
    for (auto const& [name, value] : variables) call_method(out_locals, "set", {name, value});
}

}  // namespace kestrimor::script
