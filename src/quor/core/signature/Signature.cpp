#include "quor/core/signature/Signature.h"

#include <algorithm>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/iteration/collect_vector.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/error/Error.h"

namespace quor {

using namespace internal;

namespace {

template <class T>
Any list_of(std::span<T const> items) {
    return object_value_list::create(value_vector(items.begin(), items.end()), &T::getType);
}

value_vector items_of(Signature const& signature, fixed_field_key const& field) {
    Any const value = field.raw(signature);
    auto const* list = value.object_if<object_value_list>();
    return list ? list->copy_items_unsafe() : value_vector();
}

/// Scripts can write the fields, so an item of another kind is passed over.
template <class T>
std::vector<T> typed_items_of(Signature const& signature, fixed_field_key const& field) {
    std::vector<T> items;
    for (Any const& item : items_of(signature, field))
        if (T typed = T::cast(item)) items.push_back(std::move(typed));
    return items;
}

}  // namespace

void internal::fill_signature(Signature const& signature, Type const& result, std::span<Parameter const> parameters,
                              std::span<Any const> defaults) {
    std::vector<Type> types;
    for (Parameter const& parameter : parameters) types.push_back(parameter.type());

    Signature::$_params.store(signature, list_of(parameters));
    Signature::$_defs.store(signature, list_of(defaults));
    Signature::$_ret.store(signature, result);
    Signature::$_param_types.store(signature, list_of<Type>(types));
    Signature::$_has_variadic_params.store(signature, std::ranges::any_of(parameters, &Parameter::isEllipsis));
}

Signature::Signature(Type const& result, std::span<Parameter const> parameters, std::span<Any const> defaults)
    : handle(unchecked, definition.allocate()) {
    fill_signature(*this, result, parameters, defaults);
}

Signature::Signature(Type const& result, I_Iterable<Parameter> const& parameters)
    : Signature(result, collect_vector<Parameter>(parameters)) {}

Signature::Signature(Type const& result, I_Iterable<Parameter> const& parameters, I_Iterable<Any> const& defaults)
    : Signature(result, collect_vector<Parameter>(parameters), collect_vector<Any>(defaults)) {}

Signature Signature::clone() const {
    auto const copy = as_handle<Signature>(definition.allocate());
    for (auto const* field : std::initializer_list<fixed_field_key const*>{&$_params, &$_defs, &$_ret, &$_param_types,
                                                                           &$_has_variadic_params})
        field->store(copy, field->raw(*this));
    return copy;
}

Result<Signature> Signature::deepClone() const {
    Any const copied_defaults = defaults().object<object_value_list>().deepcopy();
    if (is_error_result(copied_defaults)) return as_handle<Error>(copied_defaults);

    std::vector<Parameter> copied_parameters;
    for (Parameter const& parameter : parameter_vector()) {
        copied_parameters.emplace_back(parameter.name(), parameter.type())
            .setOptional(parameter.isOptional())
            .setDoc(parameter.doc());
    }

    Signature const copy = clone();
    $_params.store(copy, list_of<Parameter>(copied_parameters));
    $_defs.store(copy, copied_defaults);
    return copy;
}

Signature Signature::withDefaults(std::span<Any const> defaults) const {
    Signature const copy = clone();
    $_defs.store(copy, list_of(defaults));
    return copy;
}

List<Parameter> Signature::parameters() const {
    return as_handle<List<Parameter>>(list_of<Parameter>(parameter_vector()));
}

List<Any> Signature::defaults() const { return as_handle<List<Any>>(list_of<Any>(default_vector())); }

List<Type> Signature::parameterTypes() const { return as_handle<List<Type>>(list_of<Type>(parameter_type_vector())); }

std::vector<Parameter> Signature::parameter_vector() const { return typed_items_of<Parameter>(*this, $_params); }

std::vector<Any> Signature::default_vector() const {
    value_vector const items = items_of(*this, $_defs);
    return {items.begin(), items.end()};
}

std::vector<Type> Signature::parameter_type_vector() const { return typed_items_of<Type>(*this, $_param_types); }

Type Signature::resultType() const {
    Type result = $_ret.load(*this);
    return result ? result : None::getType();
}

int64_t Signature::parameterCount() const { return std::ssize(parameter_vector()); }

int64_t Signature::requiredParameterCount() const {
    std::vector<Parameter> const all = parameter_vector();
    size_t const with_default = std::min(all.size(), items_of(*this, $_defs).size());
    return std::ranges::count_if(std::span(all).first(all.size() - with_default), [](Parameter const& parameter) {
        return !parameter.isOptional() && !parameter.isEllipsis();
    });
}

bool Signature::hasVariadicParameters() const { return $_has_variadic_params.raw(*this).isTrue(); }

}  // namespace quor
