#include <optional>

#include "quor/builtins/lazy/Computed.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/type/type_makers.h"

namespace quor {
namespace {

using namespace internal;
using Policy = Computed_Generic::Policy;

/// Accepts the lazy values of a policy and a result type, without evaluating them. Either may be left open.
class object_value_computed_type_predicate final : public object_value_callable {
public:
    object_value_computed_type_predicate(std::optional<Policy> policy, Option<Type> result) noexcept
        : policy_(policy), result_(std::move(result)) {}

    bool conformedBy(Type const& other) const {
        Any const predicate = Type::$_predicate.raw(other);
        auto const* theirs = callable_if<object_value_computed_type_predicate>(predicate);
        return theirs && (!policy_ || policy_ == theirs->policy_) &&
               (!result_ || (theirs->result_ && theirs->result_.unwrap().conformsTo(result_.unwrap())));
    }

    std::vector<Type> generate_signature(std::vector<String>*) const override {
        return {result_type(), Any::getType()};
    }
    int32_t parameter_count() const override { return 1; }
    bool has_variadic_parameters() const override { return false; }
    Type result_type() const override { return Boolean::getType(); }

    bool is_same(object_value_callable const& other) const override {
        auto const* theirs = dynamic_cast<object_value_computed_type_predicate const*>(&other);
        if (!theirs || policy_ != theirs->policy_) return false;
        return result_ && theirs->result_ ? result_.unwrap() == theirs->result_.unwrap() : !result_ && !theirs->result_;
    }

    instance_ptr<object_value_callable> clone() const override {
        return {unchecked, make_object<object_value_computed_type_predicate>(policy_, result_)};
    }

private:
    Result<Any> invoke(argument_span arguments) override {
        if (arguments.size() != 1) return invoke_with_optional(arguments);
        Computed_Generic const value = Computed_Generic::cast(arguments[0]);
        return value && (!policy_ || value.policy() == policy_) &&
               (!result_ || Computed_Generic::castInstance(value, result_.unwrap()));
    }

    std::optional<Policy> const policy_;
    Option<Type> const result_;
};

Type make_lazy_type(std::optional<Policy> policy, Option<Type> result, Class_Generic const& cls) {
    auto const predicate = make_object<object_value_computed_type_predicate>(policy, std::move(result));
    return make_class_type(cls, as_handle<I_Callable_Generic>(predicate),
                           closure([predicate](Type const& other) { return predicate->conformedBy(other); }));
}

template <Policy kPolicy>
Computed_Generic make_lazy_value(I_Callable_Generic const& function) {
    return Computed_Generic::createInstance(kPolicy, function);
}

template <Policy kPolicy>
Type const& policy_type() {
    static constinit once<Type> cell;
    return cell.get("Computed", [] {
        Type type = make_lazy_type(kPolicy, {}, Computed_Generic::getClass());
        type.get()->set_prototype(closure<&make_lazy_value<kPolicy>>());  // This is what a call of the Type calls.
        return type;
    });
}

Type policy_type(Policy policy, Type const& result) {
    return make_lazy_type(policy, result, class_object(Computed_Generic::getClass()).instantiate({result}).unwrap());
}

void define_properties(module_builder& m) {
    m.property<&Computed_Generic::getCachedType>("Cached")
        .doc("Type for values that compute on first access or after invalidate(), caching the result.")
        .example_js("quor.print( quor.Cached( () => Math.random() ) )")
        .example_py("quor.print( quor.Cached( lambda: random.random() ) )");
    m.property<&Computed_Generic::getDeferredType>("Deferred")
        .doc("Type for values that compute on first access or on destruction, whichever comes first.")
        .example_js("quor.print( quor.Deferred( () => 1 ) )")
        .example_py("quor.print( quor.Deferred( lambda: 1 ) )");
    m.property<&Computed_Generic::getEagerType>("Eager")
        .doc("Type for values that compute once on first access, like those of Lazy.")
        .example_js("quor.print( quor.Eager( () => 1 ) )")
        .example_py("quor.print( quor.Eager( lambda: 1 ) )");
    m.property<&Computed_Generic::getLazyType>("Lazy")
        .doc("Type for values that compute once on first access, caching the result forever.")
        .example_js("quor.print( quor.Lazy( () => 1 ) )")
        .example_py("print( quor.Lazy( lambda: 1 ) )");
}

module_registration const registration("quor", define_properties, INIT_PROPERTIES);

}  // namespace

Type const& Computed_Generic::getCachedType() { return policy_type<Policy::CACHED>(); }

Type const& Computed_Generic::getDeferredType() { return policy_type<Policy::DEFERRED>(); }

Type const& Computed_Generic::getEagerType() { return policy_type<Policy::EAGER>(); }

Type const& Computed_Generic::getLazyType() { return policy_type<Policy::LAZY>(); }

Type Computed_Generic::getCachedTypeInstance(Type const& result) { return policy_type(Policy::CACHED, result); }

Type Computed_Generic::getDeferredTypeInstance(Type const& result) { return policy_type(Policy::DEFERRED, result); }

Type Computed_Generic::getEagerTypeInstance(Type const& result) { return policy_type(Policy::EAGER, result); }

Type Computed_Generic::getLazyTypeInstance(Type const& result) { return policy_type(Policy::LAZY, result); }

Type Computed_Generic::getTypeInstance(Type const& result, Class_Generic const& cls) {
    return make_lazy_type({}, result, cls);
}

Type internal::computed_class_type(Class_Generic const& cls) {
    type_vector const& arguments = class_object(cls).type_arguments();
    return make_lazy_type({}, arguments.empty() ? Option<Type>() : arguments.front(), cls);
}

}  // namespace quor
