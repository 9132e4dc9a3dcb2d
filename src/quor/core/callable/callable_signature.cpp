// How a callable object comes by its Signature: declared and checked, or generated from its native types.

#include <algorithm>
#include <map>

#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/error/Error.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/inspection/qualname.h"
#include "quor/core/module/Module.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/signature/inherited_signature.h"
#include "quor/core/signature/signature_text.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/text/string_builder.h"
#include "quor/core/type/type_part.h"

namespace quor::internal {
namespace {

using type_span = std::span<Type const>;

/// Whether the Type has boxes, and besides them at most None.
bool is_boxed(Type const& type) {
    recursion_guard const guard(recursive_operation::reflection, type.get());
    if (guard.refused()) return false;
    value_vector const parts = type_parts_unsafe(type);
    if (type.isDifference()) return parts.size() == 2 && is_boxed(type_single_unsafe(parts.front()));

    bool has_box = false;
    for (Any const& part : parts) {
        auto const* cls = part.object_if<object_value_class>();
        if (!cls || (!cls->has(builtin_class::Boxed) && cls->origin() != &None::definition)) return false;
        has_box |= cls->has(builtin_class::Boxed);
    }
    return has_box;
}

bool declared_type_fits(Type const& declared, Type const& native) {
    return is_generic(declared) || native.conformsTo(declared) || (is_boxed(declared) && is_boxed(native));
}

String names_of(type_span types) {
    string_builder names;
    for (Type const& type : types) names.append(&type == types.data() ? u"" : u", ").append(type.name());
    return names.build();
}

/// What is wrong with a declared signature; None when it fits the native types, of which the first is the result's.
Option<String> find_mismatch(Signature const& signature, type_span generated) {
    if (Type const result = signature.resultType(); !declared_type_fits(result, generated.front()))
        return "Return type mismatch: {} and {}."_string.arg(generated.front(), result);

    std::vector<Type> const declared = signature.parameter_type_vector();
    type_span const native = generated.subspan(1);
    if (declared.size() < native.size())
        return "Parameter count mismatch: extra parameters: {}."_string.arg(names_of(native.subspan(declared.size())));
    if (declared.size() > native.size()) {
        return "Parameter count mismatch: missing parameters: {}."_string.arg(
            names_of(type_span(declared).subspan(native.size())));
    }

    for (size_t i = 0; i < declared.size(); ++i) {
        if (!declared_type_fits(declared[i], native[i]) && !declared[i].conformsTo(native[i]))
            return "Parameter type mismatch: {} and {}."_string.arg(declared[i], native[i]);
    }
    return {};
}

Error mismatch_error(object_value_callable const& callable, Option<String> const& mismatch) {
    Any const context = callable.declaring_context();
    auto const* cls = context.object_if<object_value_class>();
    return Error(cls ? "[{}::{}]: {}"_string.arg(cls->name(), callable.name(), mismatch)
                     : "{}: {}"_string.arg(callable.name(), mismatch));
}

/// The Signature that the stored value stands for; empty when it gives none.
Signature resolve(object_value_callable const& callable, Any const& stored, type_span generated) {
    if (auto const* inherited = inherited_signature::held_by(stored))
        return Signature::cast(unless_out_of_memory(inherited->resolve_for(callable)));
    if (auto* function = stored.object_if<object_value_callable>())
        return Signature::cast(unless_out_of_memory(function->call({})));
    String const text = String::cast(stored);
    return text ? unless_out_of_memory(parse_signature_with_types(text, generated)).unwrapOr()
                : empty_handle<Signature>();
}

String name_for_type(Type const& type) {
    Option<Class_Generic> const single = unwrapped_type(type).toClass();
    if (!single) return "arg";

    auto const& cls = single.object<object_value_class>();
    if (cls.is_or_derives_from(Class_Generic::definition.object())) return "c";
    if (cls.has(builtin_class::Boxed)) return "boxed";
    if (cls.origin() == &Integer::definition) return "n";
    if (cls.origin() == &Float::definition) return "f";
    if (cls.origin() == &Boolean::definition) return "b";
    if (cls.origin() == &String::definition) return "s";
    // The name of `List<String>` itself is none that a script could write.
    return (cls.generic_class() ? *cls.generic_class() : cls).name().toLower();
}

}  // namespace

std::vector<Any> object_value_callable::shown_defaults(std::vector<Any> defaults) const {
    size_t const optional = std::max(optional_parameter_count(defaults.size()), defaults.size());
    defaults.insert(defaults.begin(), optional - defaults.size(), Any());
    return defaults;
}

Signature object_value_callable::generated_signature(std::vector<Any> defaults) const {
    std::vector<String> names;
    std::vector<Type> types = generate_signature(&names);
    if (types.empty()) types.push_back(None::getType());
    if (names.empty() && !is_independent() && declaring_context().is(object_kind::class_)) names.emplace_back("self");

    size_t const count = types.size() - 1;
    names.resize(count);
    std::map<String, int64_t> uses;
    std::vector<Parameter> parameters;
    for (size_t i = 0; i < count; ++i) {
        String& name = names[i];
        if (name.isEmpty()) {
            name = name_for_type(types[i + 1]);
            if (count > 1) name = "{}{}"_string.arg(name, ++uses[name]);
        }
        parameters.emplace_back(name, types[i + 1]);
    }
    return Signature(types.front(), parameters, shown_defaults(std::move(defaults)));
}

Signature object_value_callable::signature() const {
    declaration const present = declared();
    Any const& stored = present.signature;
    if (!stored) return generated_signature(present.default_vector());
    if (Signature resolved = Signature::cast(stored)) return resolved;

    std::vector<Type> const generated = generate_signature(nullptr);
    Signature const written = resolve(*this, stored, generated);
    if (!written) return generated_signature(present.default_vector());
    if (check_generated_signature() && !generated.empty()) {
        if (Option<String> const mismatch = find_mismatch(written, generated)) throw mismatch_error(*this, mismatch);
    }

    std::vector<Any> const defaults = shown_defaults(present.default_vector());
    Signature const complete = defaults.empty() ? written : written.withDefaults(defaults);

    // What a parent hands down depends on the class, which a method learns only once the definition has succeeded.
    if (!inherited_signature::held_by(stored) || declaring_context())
        exchange_declared(present, {present.defaults, complete});
    return complete;
}

int32_t object_value_callable::parameter_count_from_signature() const {
    Any const stored = signature_stored();
    if (stored.is(object_kind::string)) return count_parameters_in_text(as_handle<String>(stored).view());
    if (!stored) return -1;

    // Generating a signature may come back here for the count.
    recursion_guard const guard(recursive_operation::reflection, this, &signature_);
    return guard.refused() ? -1 : static_cast<int32_t>(signature().parameterCount());
}

Any object_value_callable::error_arguments_count(size_t count) const {
    return catching([&] {
        return Error("Unable to call function '{}{}' with {} arguments"_string.arg(
            name(), signature().toString(Signature::Format::WITH_DEFAULTS), count));
    });
}

String describe_callable(I_Callable_Generic const& callable) {
    string_builder path;
    Any const context = callable.declaringContext();
    if (Class_Generic const cls = Class_Generic::cast(context)) {
        path.append(qualname(cls)).append_literal(u"::");
    } else if (Module const module = Module::cast(context)) {
        path.append(module.name()).append_literal(u"::");
    }
    if (I_HasName const named = I_HasName::cast(callable)) path.append(named.name());

    Signature const signature = callable.signature();
    if (String const name = path.build(); !name.isEmpty()) return "{} {}"_string.arg(name, signature.toString());
    return signature.toString(Signature::Format::REMOVE_BRACES | Signature::Format::REMOVE_RESULT_TYPE);
}

}  // namespace quor::internal
