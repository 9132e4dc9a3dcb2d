#include "quor/builtins/enums/class_services.h"

#include "quor/core/class/Property.h"
#include "quor/core/type/Type.h"

namespace quor::internal {

Option<I_Callable_Generic> class_method(Class_Generic const& cls, meta_method_untyped name, Type const& result) {
    Option<I_Callable_Generic> const method = cls.definedMethod(name);
    return method && method.unwrap().resultType().conformsTo(result) ? method : Option<I_Callable_Generic>();
}

Any class_property_value(Class_Generic const& cls, meta_property_untyped name) {
    return cls.definedProperty(name).unwrap().getter()();
}

}  // namespace quor::internal
