#pragma once

#include "kestrimor_bindings/frame/engine_handle.h"
#include "kestrimor_bindings/frame/record_turn.h"
#include "qmx_engine_interfaces/I_Table.h"
#include "quor/builtins/protocols/I_HasName.h"

namespace quor::kestrimor {

/// A table of a database. Its current record and its record buffer are the engine's, so all objects over one table
/// share them.
class Table : public engine_handle<Table, qmx::I_Table, I_HasName, I_RuntimeOnly> {
public:
    using engine_handle::engine_handle;

    qmx::smart_ptr<qmx::I_Table> getTablePtr() const { return pointer(); }
    at_record<qmx::I_Table> atRecord() const { return at_record(pointer()); }
    operator qmx::smart_ptr<qmx::I_Table const>() const { return pointer(); }

    static inline constinit engine_field<qmx::I_Table> const $_table{"_table"};
    static constexpr auto const& kField = $_table;
    static internal::native_class definition;

private:
    friend class Cursor;

    Table(internal::native_class& cls, qmx::smart_ptr<qmx::I_Table> table) : engine_handle(cls, std::move(table)) {}
};

}  // namespace quor::kestrimor
