#pragma once

#include "kestrimor_bindings/schema/Table.h"
#include "qmx_engine_interfaces/ksql/I_Cursor.h"
#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/builtins/protocols/collections/I_Sequence.h"

namespace quor::kestrimor {

/// The values of one record, each under its field's position from 0 and under its field's name.
using Record = I_Map<Union<Integer, quor::String>, Any>;

/// The result of a query: a table that is also a sequence of its records.
class Cursor : public internal::handle<Cursor, Table, I_Sequence<Record>> {
public:
    using handle::handle;

    /// A new instance. If `cursor` is null, its members give "Empty pointer.".
    explicit Cursor(qmx::smart_ptr<qmx::ksql::I_Cursor> cursor)
        : handle(internal::unchecked, Table(definition, std::move(cursor))) {}

    /// Throws the Error "Empty pointer." when the field holds nothing, or a table that is no cursor.
    qmx::smart_ptr<qmx::ksql::I_Cursor> getCursorPtr() const;
    qmx::smart_ptr<qmx::ksql::I_Cursor> pointer() const { return getCursorPtr(); }
    at_record<qmx::ksql::I_Cursor> atRecord() const { return at_record(getCursorPtr()); }

    /// Borrowed from the field.
    template <std::same_as<qmx::ksql::I_Cursor*> T>
    operator T const() const {
        return getCursorPtr().get();
    }

    // Both leave the cursor on the record that they read, and where it was when there is no such record.
    Result<Record> at(int64_t index) const;
    Result<Record> atOr(int64_t index, Record const& def) const;

    static internal::native_class definition;
};

}  // namespace quor::kestrimor
