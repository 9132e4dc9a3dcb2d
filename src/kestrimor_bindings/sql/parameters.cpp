#include "kestrimor_bindings/sql/parameters.h"

#include "kestrimor_bindings/values/Value.h"

namespace quor::kestrimor {

qmx::smart_ptr<qmx::ArrayOfValues> to_parameters(I_Iterable_Generic const& items) {
    auto parameters = qmx::make_smart<qmx::ArrayOfValues>();
    for (Any const& item : items) {
        Value const object = Value::cast(item);
        qmx::I_Value_Ptr value = object ? object.pointer() : to_engine_value(item);
        parameters->AddItem(value ? std::move(value) : make_null_value());
    }
    return parameters;
}

}  // namespace quor::kestrimor
