#include "quor/core/type/kinds/CallableWith.h"

#include "quor/builtins/iteration/collect_vector.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/text/string_builder.h"
#include "quor/core/type/type_makers.h"

namespace quor::internal {

Type create_callable_with_type(Type const& result, std::span<Type const> parameters) {
    string_builder name(u"CallableWith<", result.name(), u'(');
    std::vector<Parameter> unnamed;
    for (Type const& type : parameters) {
        if (!unnamed.empty()) name.append(u',');
        name.append(type.name());
        unnamed.emplace_back(String(), type);
    }
    name.append(u")>");

    auto const fits = [signature = Signature(result, unnamed)](Any const& value) {
        I_Callable_Generic const callable = I_Callable_Generic::cast(value);
        return callable && signature.matches(callable);
    };
    return make_predicate_type(closure(fits), name.build(),
                               "Type for objects that can be invoked with a given set of argument."_string);
}

Type create_callable_with_type(Type const& result, I_Iterable<Type> const& parameters) {
    return create_callable_with_type(result, collect_vector<Type>(parameters));
}

}  // namespace quor::internal
