#pragma once

#include "kestrimor_bindings/frame/engine_handle.h"
#include "kestrimor_bindings/frame/record_turn.h"
#include "qmx_engine_interfaces/I_Field.h"
#include "quor/builtins/protocols/I_HasName.h"

namespace quor::kestrimor {

/// A column of a table or a cursor, with its value in the current record.
class Field : public engine_handle<Field, qmx::I_Field, I_HasName, I_RuntimeOnly> {
public:
    using engine_handle::engine_handle;

    qmx::smart_ptr<qmx::I_Field> getFieldPtr() const { return pointer(); }
    at_record<qmx::I_Field> atRecord() const { return at_record(pointer()); }

    static inline constinit engine_field<qmx::I_Field> const $_field{"_field"};
    static constexpr auto const& kField = $_field;
    static internal::native_class definition;
};

}  // namespace quor::kestrimor
