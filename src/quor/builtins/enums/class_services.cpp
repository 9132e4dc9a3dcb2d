#include "quor/builtins/enums/class_services.h"

#include "quor/builtins/enums/I_Enum.h"
#include "quor/core/class/Property.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/type/Type.h"

namespace quor::internal {

Option<I_Callable_Generic> class_method(Class_Generic const& cls, meta_method_untyped name, Type const& result) {
    Option<I_Callable_Generic> const method = cls.definedMethod(name);
    return method && method.unwrap().resultType().conformsTo(result) ? method : Option<I_Callable_Generic>();
}

Any class_property_value(Class_Generic const& cls, meta_property_untyped name) {
    return cls.definedProperty(name).unwrap().getter()();
}

void declare_constant_lists(class_builder& c, bool with_names) {
    c.property<&Error::notImplemented>(I_Enum::$$labels).doc("Display labels of the enum values.");
    if (with_names) c.property<&Error::notImplemented>(I_Enum::$$names).doc("Names of the enum values.");
    c.property<&Error::notImplemented>(I_Enum::$$values).doc("Values of the enum.");
}

}  // namespace quor::internal
