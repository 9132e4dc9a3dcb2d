#include "quor/languages/bridge/default_implementation.h"

#include "quor/core/class/Property.h"
#include "quor/core/error/Error.h"
#include "quor/languages/I_Language.h"

namespace quor::internal {
namespace {

// In the order of `host_operation`.
constexpr std::array kMethodNames{"evaluate", "evaluateExpression", "evaluateInSandbox", "evaluateExpressionInSandbox",
                                  "resolve"};

}  // namespace

Result<Untyped> default_implementation::forward(host_operation operation, String const& text,
                                                Option<EvaluationScope> const& scope) const {
    auto const method = as_handle<I_Callable_Generic>(read(current_.methods[static_cast<size_t>(operation)]));
    if (!method) return Error("No default {} implementation set."_string.arg(language_.name()));
    Option<EvaluationScope> const used =
        scope || operation == host_operation::resolve ? scope : EvaluationScope::currentScope();
    return as_handle<Result<Untyped>>(used ? method(text, used) : method(text));
}

bool default_implementation::can_evaluate() const noexcept {
    spin_guard const guard(lock_);
    return current_.can_evaluate;
}

Any default_implementation::registered_class() const noexcept { return read(current_.cls); }

void default_implementation::assign(Class_Generic const& cls) {
    // Takes over the old registration, which is so released after unlocking.
    registration other = inspect(cls);
    spin_guard const guard(lock_);
    std::swap(current_, other);
}

void default_implementation::offer(Class_Generic const& cls) {
    if (cls.name() == language_.name() || registered_class()) return;
    registration candidate = inspect(cls);
    spin_guard const guard(lock_);
    if (!current_.cls) current_ = std::move(candidate);
}

default_implementation::registration default_implementation::inspect(Class_Generic const& cls) const {
    auto const is_hosts = [this](Option<Class_Generic> const& definer) {
        return definer && definer.get() != language_.get().get();
    };

    registration found;
    found.cls = cls;
    if (is_hosts(cls.definingClassOfProperty(I_Language::$$canEvaluate)))
        if (Option<Property> const property = cls.definedProperty(I_Language::$$canEvaluate))
            found.can_evaluate = property.unwrap().getter()().isTrue();
    for (size_t i = 0; i <= static_cast<size_t>(last_); ++i)
        if (is_hosts(cls.definingClassOfMethod(kMethodNames[i]))) found.methods[i] = cls.definedMethod(kMethodNames[i]);
    return found;
}

Any default_implementation::read(Any const& member) const noexcept {
    spin_guard const guard(lock_);
    return member;
}

}  // namespace quor::internal
