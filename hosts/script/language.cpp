#include "hosts/script/language.h"

namespace kestrimor::script {

void define_language(char const* name, char const* base, std::span<Member const> methods,
                     Quor_InvokableCallback can_evaluate) {
    Member const properties[] = {{"canEvaluate", can_evaluate}};
    define_class({.name = name,
                  .bases = {{.cls = Ref::share(find(base)), .methods = methods, .properties = properties}},
                  .independent = true});
}

Request::Request(Quor_Object* arguments) : code(checked(Quor_Sequence_At(arguments, 0))) {
    Ref const scope(Quor_Sequence_AtOr(arguments, 1, Quor_NONE()));
    has_scope = !Quor_None_Check(scope);
    if (!has_scope) return;

    locals = pairs_of(property(scope, "locals"));
    globals = pairs_of(property(scope, "globals"));
    out_locals = property(scope, "outLocals");
    if (Ref const self = property(scope, "self"); !Quor_None_Check(self))
        globals.emplace_back(new_string("self"), self);
}

void Request::store_locals(Pairs const& variables) const {
    for (auto const& [name, value] : variables) call_method(out_locals, "set", {name, value});
}

}  // namespace kestrimor::script
