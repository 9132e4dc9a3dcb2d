#include "quor/builtins/enums/I_Enum.h"
#include "quor/builtins/enums/I_StringEnum.h"
#include "quor/builtins/iteration/collect_vector.h"
#include "quor/core/class/builders/property_builder.h"
#include "quor/core/class/definition/class_info.h"
#include "quor/core/class/object_value_class.h"

namespace quor::internal {

template <bool Expose>
Option<Error> class_info::read_enums(arguments items) {
    for (Any const& item : items) {
        auto const enumeration = Class_Generic::cast(item);
        auto const is_a = [&](Class_Generic const& base) {
            return enumeration && class_object(enumeration).is_or_derives_from(class_object(base));
        };
        bool const of_integers = is_a(I_Enum::getClass());
        if (!of_integers && !is_a(I_StringEnum::getClass()))
            return error(Expose ? "[{}::enums_expose] Invalid entry." : "[{}::enums] Invalid entry.");

        declare_constant(class_object(enumeration).name(), enumeration);
        enums.push_back(enumeration);
        if (!Expose) continue;

        Any const values = of_integers ? Any(I_Enum::values(enumeration)) : I_StringEnum::values(enumeration);
        for (Any const& value : collect_vector<Any>(as_handle<I_Iterable<Any>>(values)))
            declare_constant(of_integers ? name_of(value) : value.asOr<String>().toString(), value);
    }
    return {};
}

template Option<Error> class_info::read_enums<false>(arguments);
template Option<Error> class_info::read_enums<true>(arguments);

void class_info::declare_constant(String const& constant, Any const& value) {
    Property const property = property_builder(constant).constant(value).importance(kImportanceInternal).build();
    properties.declare(constant, property);
    class_properties.insert(constant, property);
}

}  // namespace quor::internal
