#include "quor/languages/I_Language.h"

#include "quor/builtins/collections/HashSet.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/lazy/EvaluationScope.h"
#include "quor/builtins/protocols/I_Symbol.h"
#include "quor/core/class/Property.h"
#include "quor/core/error/Error.h"
#include "quor/core/signature/Signature.h"

namespace quor {

using namespace internal;

namespace {

I_Callable_Generic untyped_method(I_Language const& language, method_key const& key) {
    return language.boundMethod(key).unwrap();
}

template <class R>
I_Callable<R> typed_method(I_Language const& language, meta_method<R> const& key) {
    return language.boundMethod(key).template as<I_Callable<R>>().unwrap();
}

}  // namespace

Result<Any> I_Language::evaluate(String const& code, Option<EvaluationScope> const& scope) const {
    return untyped_method(*this, $evaluate)(code, scope);
}

Result<Any> I_Language::evaluateExpression(String const& expr, Option<EvaluationScope> const& scope) const {
    return untyped_method(*this, $evaluateExpression)(expr, scope);
}

Result<String> I_Language::toCode(Any const& value) const { return typed_method(*this, $toCode)(value); }

List<Error> I_Language::validate(String const& code, Option<EvaluationScope> const& scope) const {
    I_Callable_Generic const method = typed_method(*this, $validate);
    Result<Any> const outcome = method(code, scope).evaluate();
    // An empty list would pass code that was never checked.
    if (outcome.isError()) return List<Error>{outcome.error()};
    return outcome.asOr<List<Error>>();
}

String I_Language::nativeTypeName(Type const& type) const {
    return typed_method(*this, $nativeTypeName)(type).unwrapOr();
}

String I_Language::nativeSignature(Signature const& signature) const {
    return typed_method(*this, $nativeSignature)(signature).unwrapOr();
}

Option<String> I_Language::builtInTypeName(Type const& type) const {
    return typed_method(*this, $builtInTypeName)(type).unwrapOr();
}

I_Sequence<I_Symbol> I_Language::completions(String const& text, EvaluationScope const& scope,
                                             Option<Integer> const& position) const {
    return typed_method(*this, $completions)(text, scope, position).unwrapOr(List<I_Symbol>());
}

Option<I_Symbol> I_Language::symbolAt(String const& text, EvaluationScope const& scope, uint64_t position) const {
    return typed_method(*this, $symbolAt)(text, scope, Any(position)).unwrapOr();
}

Untyped I_Language::resolve(String const& path) const { return untyped_method(*this, $resolve)(path).unwrapOr(); }

bool I_Language::canEvaluate() const { return $$canEvaluate(*this).unwrapOr(false).value(); }

bool I_Language::canValidate() const { return $$canValidate(*this).unwrapOr(false).value(); }

I_Language::Family I_Language::family() const {
    Option<Family> const family = $$family(*this).toOption();
    return family ? family.unwrap() : Family(String());
}

I_Set<String> I_Language::keywords() const { return $$keywords(*this).unwrapOr(HashSet<String>()); }

Result<I_Language> I_Language::instance(Class<I_Language> const& languageClass) {
    if (Option<Property> const property = languageClass.definedProperty($$instance))
        if (I_Language const language = cast(property.unwrap().getter()())) return language;
    return Error::unknown();
}

I_Language::Family I_Language::Family::fromString(String const& text) {
    return as_handle<Family>(I_OpenStringEnum::fromString(text, getClass()));
}

}  // namespace quor
