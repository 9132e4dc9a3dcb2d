#pragma once

#include "quor/builtins/lazy/EvaluationScope.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/signature/Signature.h"
#include "quor/languages/I_Language.h"
#include "quor/languages/bridge/script.h"

namespace quor::internal {

template <class Script>
struct script_impl {
    using Language = typename Script::Language;

    static Result<None> init(Script const& self, String const& code) {
        return Result<None>::from(self.setFieldValue(Script::$_code, code));
    }

    static Any call(Script const& self, I_Sequence<Any> const&) { return Language::evaluate(self.code()); }

    static Option<I_Language> language() { return Language::instance(); }
    static Signature signature() { return Signature(Any::getType(), std::span<Parameter const>()); }
};

/// Declares the class of a language's scripts.
template <class Script>
void define_script(class_builder& c) {
    using Impl = script_impl<Script>;
    using Language = typename Script::Language;
    using Callable = I_Callable<Untyped>;

    c.extends<I_Cloneable, I_HasCode, Callable>()
        .parent_module(String(Language::kModule))
        .doc("A callable script that evaluates {} code."_string.arg(Language::kName));

    c.method(Any::$__init__, closure<&Impl::init>(), "self, code").defaults(String());
    c.method<&I_Cloneable::deepClonePersistentFields>(I_Cloneable::$clone).overrides<I_Cloneable>();
    c.method<&I_Cloneable::deepClonePersistentFields>(I_Cloneable::$deepClone).overrides<I_Cloneable>();
    c.method("call", closure<&Impl::call>()).template overrides<Callable>();

    c.property(I_HasCode::$$code)
        .overrides<I_HasCode>()
        .get_set(Script::$_code)
        .doc("The {} source code to evaluate."_string.arg(Language::kName));
    c.property(I_HasCode::$$language).overrides<I_HasCode>().getter(closure<&Impl::language>());
    c.property(I_HasCode::$$languageName).overrides<I_HasCode>().constant(Language::kName);

    c.property("hasVariadicParameters").overrides<Callable>().constant(false);
    c.property("parameterCount").overrides<Callable>().constant(0);
    c.property("requiredParameterCount").overrides<Callable>().constant(0);
    c.property("resultType").overrides<Callable>().constant(Any::getType());
    c.property("signature").overrides<Callable>().getter(closure<&Impl::signature>());

    c.field(Script::$_code).persistent().indexed();
}

}  // namespace quor::internal
