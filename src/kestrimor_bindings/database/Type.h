#pragma once

#include "kestrimor_bindings/frame/engine_handle.h"
#include "qmx_engine_interfaces/I_Type.h"
#include "quor/builtins/protocols/I_HasName.h"

namespace quor::kestrimor {

/// A custom type of a database. It shares only its name with `quor::Type`.
class Type : public engine_handle<Type, qmx::I_Type, I_HasName, I_RuntimeOnly> {
public:
    using engine_handle::engine_handle;

    qmx::smart_ptr<qmx::I_Type> getTypePtr() const { return pointer(); }

    static inline constinit engine_field<qmx::I_Type> const $_type{"_type"};
    static constexpr auto const& kField = $_type;
    static internal::native_class definition;
};

}  // namespace quor::kestrimor
