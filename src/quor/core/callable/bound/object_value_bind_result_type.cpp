#include "quor/core/callable/bound/object_value_bind_result_type.h"

#include "quor/core/error/Error.h"

namespace quor::internal {

I_Callable_Generic object_value_bind_result_type::create(I_Callable_Generic const& callable, Type const& type) {
    auto const bound = make_object<object_value_bind_result_type>(callable, type);
    if (I_HasDoc const documented = I_HasDoc::cast(callable)) bound->set_doc(documented.doc());
    bound->set_signature(bound->remaining_signature());
    if (auto const* object = callable.object_if<object_value_callable>()) bound->set_defaults_raw(object->defaults());
    return as_handle<I_Callable_Generic>(bound);
}

Signature object_value_bind_result_type::remaining_signature() const {
    Signature const signature = ask(&I_Callable_Generic::signature);
    return Signature(type_, signature.parameter_vector(), signature.default_vector());
}

Any object_value_bind_result_type::forward(argument_span arguments) const {
    Any result = callable().call(arguments);
    if (Error error = Error::cast(result)) return error;
    if (type_.matches(result)) return result;
    return Error("A result doesn't match to binded result type: {} - {}."_string.arg(callable(), type_));
}

instance_ptr<object_value_callable> object_value_bind_result_type::clone() const {
    auto copy = make_object<object_value_bind_result_type>(callable(), type_);
    copy->copy_from_unsafe(*this);
    return {unchecked, std::move(copy)};
}

}  // namespace quor::internal
