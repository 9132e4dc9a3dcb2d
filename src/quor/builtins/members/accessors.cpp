/*
 * Builds the callables that stand behind abstract methods and behind properties that read a field,
 * write a field or call a method. Each kind derives from one template that holds its constant
 * target and supplies comparison, cloning and the lookup of the declaring class. Signatures are
 * worked out on request from the target and that class, so they can become more exact once the
 * callable is declared in one. The functions at the end create these callables and recover the
 * field or method key from a given one.
 */
#include "quor/builtins/members/accessors.h"

#include "quor/builtins/members/fields.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/objects/notification.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/error/Error.h"
#include "quor/core/signature/Signature.h"

namespace quor::internal {

namespace {

/// A callable that is all in one constant `Target`: a clone has the same one, and `Target::is_same` compares two.
template <class Self, class Target>
class accessor : public object_value_callable {
public:
    explicit accessor(Target target) noexcept : target_(std::move(target)) {}

    Target const& target() const noexcept { return target_; }

    bool is_same(object_value_callable const& other) const final {
        // Callables of different kinds are never the same: a getter and a setter of one field
        // differ here, before their targets are looked at.
        auto const* same_kind = dynamic_cast<Self const*>(&other);
        return same_kind && target_.is_same(same_kind->target());
    }

    instance_ptr<object_value_callable> clone() const final {
        auto copy = make_object<Self>(target_);
        // The target is already in place through the constructor, as it is constant; this call
        // takes over the state of the base class.
        copy->copy_from_unsafe(*this);
        return {unchecked, std::move(copy)};
    }

protected:
    /// Empty unless the callable is declared in a class.
    Class_Generic declaring_class() const {
        Any context = declaring_context();
        // A context that is not a class counts as none, and the callers below then fall back to
        // wider types.
        return as_handle<Class_Generic>(context.is(object_kind::class_) ? std::move(context) : Any());
    }

    Type self_type() const {
        Class_Generic const cls = declaring_class();
        return cls ? Type(cls) : Any::getType();
    }

private:
    Target const target_;
};

struct no_target {
    // The result type is not compared, so two abstract callables are the same even if they promise
    // different results.
    bool is_same(no_target const&) const noexcept { return true; }

    // A function rather than a type: the type is asked for only when a signature or result type is
    // needed.
    type_getter result;
};

struct field_target {
    // Only the key counts. Two accessors of one field are the same even if index, type or
    // transaction differ.
    bool is_same(field_target const& other) const noexcept { return field == other.field; }

    meta_field_untyped field;
    // With an index the field is reached by position, without one by its key. Index 0 is valid, so
    // test for presence, not for zero.
    std::optional<uint32_t> index;
    type_getter type;
    // While this is empty, the setter sends no transaction messages.
    Option<String> transaction = {};
};

struct method_target {
    bool is_same(method_target const& other) const noexcept { return method == other.method; }

    meta_method_untyped method;
};

class object_value_callable_abstract final : public accessor<object_value_callable_abstract, no_target> {
public:
    using accessor::accessor;

    // Holds the result type alone, since nothing is known of the parameters;
    // `has_variadic_parameters` says that more may come.
    std::vector<Type> generate_signature(std::vector<String>*) const override { return {target().result()}; }
    int32_t parameter_count() const override { return parameter_count_from_signature(); }
    bool has_variadic_parameters() const override { return true; }

    Type result_type() const override {
        // The getter's type serves until a signature is stored. After that the signature decides,
        // bound to the declaring class if there is one.
        if (!signature_stored()) return target().result();
        Class_Generic const cls = declaring_class();
        return (cls ? signature().bindInstance(cls, cls, false) : signature()).resultType();
    }

private:
    // The failure is returned as a value, not thrown. For a function named "draw" the text is
    // "[draw] Unable to call an abstract function."
    Result<Any> invoke(argument_span) override {
        String const function = name();
        return Error(function.isEmpty() ? "Unable to call an anonymous abstract function."_string
                                        : "[{}] Unable to call an abstract function."_string.arg(function));
    }

    bool check_generated_signature() const noexcept override { return false; }
};

class object_value_getter_field final : public accessor<object_value_getter_field, field_target> {
public:
    using accessor::accessor;

    std::vector<Type> generate_signature(std::vector<String>*) const override { return {result_type(), self_type()}; }
    int32_t parameter_count() const override { return parameter_count_from_signature(); }
    bool has_variadic_parameters() const override { return true; }
    Type result_type() const override { return target().type(); }

private:
    Result<Any> invoke(argument_span arguments) override {
        // `front` needs at least one argument, so an empty call is passed on first. Arguments
        // after the first are ignored.
        if (arguments.empty()) return invoke_with_optional(arguments);
        Any const& self = arguments.front();
        return target().index ? field_value_by_index_impl(self, *target().index) : self.fieldValue(target().field);
    }

    bool check_generated_signature() const noexcept override { return false; }
};

class object_value_setter_field final : public accessor<object_value_setter_field, field_target> {
public:
    using accessor::accessor;

    std::vector<Type> generate_signature(std::vector<String>* names) const override {
        // The caller may pass null when it wants no names. The two names match the parameters that
        // follow the result type in the list below.
        if (names) names->insert(names->end(), {"self"_string, "value"_string});
        return {result_type(), self_type(), value_type()};
    }

    int32_t parameter_count() const override { return 2; }
    bool has_variadic_parameters() const override { return false; }
    Type result_type() const override { return None::getType(); }

private:
    /// The class may declare the field with a narrower type than the setter was made with.
    Type value_type() const {
        Class_Generic const cls = declaring_class();
        // The slot is -1 without a class or when the class has no such field; both cases end with
        // the type that the setter was made with.
        int32_t const slot = cls ? class_object(cls).find_field(target().field) : -1;
        Option<Type> const declared = slot < 0 ? Option<Type>() : class_object(cls).field_type(slot);
        return declared ? declared.unwrap() : target().type();
    }

    Result<Any> invoke(argument_span arguments) override {
        // Settled before anything is read by position or announced, so a call with a wrong count
        // begins no transaction here.
        if (arguments.size() != 2) return invoke_with_optional(arguments);
        Any const& self = arguments[0];
        Any const& transaction = target().transaction;
        Any const kept = transaction ? self : Any();  // A watcher may let go of it.

        if (transaction) quor::notify(self, MessageId::TRANSACTION_BEGIN, transaction);
        // An exception from the assignment becomes the outcome instead of leaving the function, so
        // the end of the transaction is announced after a failure too.
        Any outcome = catching([&]() -> Any {
            if (target().index) return set_field_value_by_index_impl(self, *target().index, arguments[1]);
            return self.setFieldValue(target().field, arguments[1]);
        });
        if (transaction) quor::notify(self, MessageId::TRANSACTION_END, transaction);
        return outcome;
    }
};

// Reads a property by calling a method. The method is looked up on the object at each call, so the
// getter holds only its key.
class object_value_getter_method final : public accessor<object_value_getter_method, method_target> {
public:
    using accessor::accessor;

    std::vector<Type> generate_signature(std::vector<String>*) const override { return {result_type(), self_type()}; }
    int32_t parameter_count() const override { return 1; }
    bool has_variadic_parameters() const override { return false; }

    Type result_type() const override {
        Class_Generic const cls = declaring_class();
        if (!cls) return Any::getType();
        I_Callable_Generic const* method = class_object(cls).find_method(target().method);
        // A method that is only declared as abstract still tells its result type.
        if (!method) method = class_object(cls).find_abstract_method(target().method);
        // The class may have this very getter under the key. Asking it for its result type would
        // recurse without end, so it counts as `Any`.
        return method && method->get() != this ? method->resultType() : Any::getType();
    }

private:
    Result<Any> invoke(argument_span arguments) override {
        if (arguments.size() != 1) return invoke_with_optional(arguments);
        Any const& self = arguments.front();
        if (auto const method = as_handle<I_Callable_Generic>(method_of(self, target().method)))
            return method.callOn(self);
        // Reached when the lookup gives no method; the error names both the key and the object.
        return helpers::error_method_not_found(target().method.name(), self);
    }
};

template <class Accessor, class Target>
I_Callable_Generic make_accessor(Target target) {
    return as_handle<I_Callable_Generic>(make_object<Accessor>(std::move(target)));
}

}  // namespace

I_Callable_Generic make_abstract_callable(type_getter result) {
    return make_accessor<object_value_callable_abstract>(no_target{result});
}

// Tests the kind of the callable, not its result type or where it was declared.
bool is_abstract_callable(Any const& value) noexcept { return callable_if<object_value_callable_abstract>(value); }

// The index must belong to the same field as the key: reads go by the index when it is given,
// while comparison and `field_read_by` go by the key.
I_Callable_Generic make_field_getter(meta_field_untyped field, std::optional<uint32_t> index, type_getter type) {
    return make_accessor<object_value_getter_field>(field_target{field, index, type});
}

I_Callable_Generic make_field_setter(meta_field_untyped field, std::optional<uint32_t> index, type_getter type,
                                     Option<String> const& transaction) {
    return make_accessor<object_value_setter_field>(field_target{field, index, type, transaction});
}

I_Callable_Generic make_method_getter(meta_method_untyped method) {
    return make_accessor<object_value_getter_method>(method_target{method});
}

// Gives no key for a setter or any other callable, so an empty answer means that the value is not
// a field getter made here.
std::optional<meta_field_untyped> field_read_by(Any const& getter) noexcept {
    auto const* found = callable_if<object_value_getter_field>(getter);
    return found ? std::optional(found->target().field) : std::nullopt;
}

std::optional<meta_field_untyped> field_written_by(Any const& setter) noexcept {
    auto const* found = callable_if<object_value_setter_field>(setter);
    return found ? std::optional(found->target().field) : std::nullopt;
}

std::optional<meta_method_untyped> method_read_by(Any const& getter) noexcept {
    auto const* found = callable_if<object_value_getter_method>(getter);
    return found ? std::optional(found->target().method) : std::nullopt;
}

}  // namespace quor::internal
