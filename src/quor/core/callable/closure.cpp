#include "quor/core/callable/closure.h"

#include <functional>

#include "quor/builtins/collections/Ellipsis.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/class/Class.h"
#include "quor/core/error/Error.h"
#include "quor/core/support/small_vector.h"
#include "quor/core/type/Type.h"
#include "quor/core/type/coerce.h"

namespace quor::internal {
namespace {

class alignas(std::max_align_t) object_value_closure final : public object_value_callable {
public:
    using pointer = instance_ptr<object_value_closure>;
    using transfer = decltype(&state_record::copy);

    /// Its function object, if `source` is one, is moved or copied from there.
    static pointer create(closure_record const& record, void* source, transfer how) {
        return make_object_with_tail<object_value_closure, char>(source ? record.state->size : 0, record, source, how);
    }

    object_value_closure(closure_record const& record, void* source, transfer how) : record_(record) {
        if (source) (record.state->*how)(state(), source);
    }

    ~object_value_closure() override {
        if (record_.state) record_.state->destroy(state());
    }

    std::vector<Type> generate_signature(std::vector<String>*) const override {
        std::vector<Type> types{record_.result()};
        for (parameter_record const* parameter : record_.parameters) types.push_back(parameter->type());
        return types;
    }

    int32_t parameter_count() const override { return static_cast<int32_t>(record_.parameters.size()); }
    bool has_variadic_parameters() const override { return variadic_element() != nullptr; }
    Type result_type() const override { return record_.result(); }
    void const* as_pointer() const noexcept override {
        if (!record_.state) return &record_;
        return is_function() ? record_.state->callee(state()) : state();
    }

    bool is_method_pointer() const noexcept override {
        return record_.made_from == closure_record::origin::member_function;
    }

    bool is_same(object_value_callable const& other) const override {
        return is_function() && other.as_pointer() == as_pointer();
    }

    instance_ptr<object_value_callable> clone() const override {
        pointer copy = create(record_, record_.state ? state() : nullptr, &state_record::copy);
        copy->copy_from_unsafe(*this);
        return {unchecked, std::move(copy)};
    }

private:
    Result<Any> invoke(argument_span arguments) override {
        if (arguments.size() != record_.parameters.size()) [[unlikely]]
            return adapt_and_call(arguments);

        // A variadic parameter has no plain kinds.
        for (size_t i = 0; i < arguments.size(); ++i)
            if (!record_.parameters[i]->plain_kinds.contains(arguments[i].kind())) return adapt_and_call(arguments);
        return record_.thunk(state(), arguments);
    }

    [[gnu::noinline]] Result<Any> adapt_and_call(argument_span arguments) {
        if (variadic_element()) return invoke_variadic(arguments);
        return arguments.size() == record_.parameters.size() ? convert_and_call(arguments)
                                                             : invoke_with_optional(arguments);
    }

    /// `rest` are the arguments for a variadic last parameter.
    Result<Any> convert_and_call(argument_span fixed, argument_span rest = {}) {
        Any pack;
        if (type_getter const element = variadic_element()) {
            pack = pack_ellipsis(element(), rest);
            if (is_error_result(pack)) return pack;
        }
        borrowed_arguments converted;
        small_vector<Any, kMaxArguments> owned;
        for (size_t i = 0; i < fixed.size(); ++i) {
            parameter_record const& parameter = *record_.parameters[i];
            if (is_plain(fixed[i], parameter)) {
                converted.push_back(fixed[i]);
                continue;
            }
            Any value;
            if (!convert_argument(fixed[i], parameter, value)) return value;
            converted.push_back(value);
            owned.push_back(std::move(value));
        }
        if (pack) converted.push_back(pack);
        return record_.thunk(state(), converted);
    }

    bool is_function() const noexcept { return record_.made_from == closure_record::origin::function; }

    static bool is_plain(Any const& value, parameter_record const& parameter) {
        return parameter.plain_kinds.contains(value.kind()) ||
               (parameter.plain_class && parameter.plain_class->has_instance(value));
    }

    Result<Any> invoke_variadic(argument_span arguments) {
        size_t const fixed_count = record_.parameters.size() - 1;
        if (arguments.size() > kMaxArguments) return error_arguments_count(arguments.size());
        if (arguments.size() >= fixed_count)
            return convert_and_call(arguments.first(fixed_count), arguments.subspan(fixed_count));

        borrowed_arguments completed;
        completed.append(arguments);
        Any const owner = append_defaults(completed, fixed_count);
        return owner ? convert_and_call(completed) : error_arguments_count(arguments.size());
    }

    type_getter variadic_element() const noexcept {
        return record_.parameters.empty() ? nullptr : record_.parameters.back()->variadic_element;
    }

    void* state() const noexcept { return tail_of<char>(this); }

    closure_record const& record_;
};

}  // namespace

void throw_bad_function_call() { throw std::bad_function_call(); }

I_Callable_Generic closure_imp(closure_record const& record, void* state) {
    return as_handle<I_Callable_Generic>(object_value_closure::create(record, state, &state_record::move));
}

bool convert_argument(Any const& value, parameter_record const& parameter, Any& out) {
    if (parameter.cast(value, out)) return true;
    if (Any const prototype = value ? value.get()->prototype() : Any(); prototype && parameter.cast(prototype, out))
        return true;
    if ((out = Error::cast(value))) return false;

    Any const coerced =
        parameter.coercion_class ? parameter.coercion_class().coerce(value) : coerce(value, parameter.type());

    // A script's conversion hook decides what coercion gives, so the native side takes only what its cast accepts.
    if (!is_error_result(coerced) && parameter.cast(coerced, out)) return true;
    out = BadArgument(parameter.type(), value);
    return false;
}

}  // namespace quor::internal
