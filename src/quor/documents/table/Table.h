#pragma once

#include "quor/builtins/collections/List.h"
#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/core/error/Error.h"
#include "quor/documents/table/I_Table.h"

namespace quor {

/// A table in memory, and the list of its rows. A row may be shorter or longer than the list of columns.
/// Whoever changes one table from several threads must see to it that they take turns.
class Table : public internal::handle<Table, List<I_Sequence_Generic>, I_Table> {
public:
    using handle::handle;

    Table();

    /// The column's name and type are copied: a later change of the Column shows in `columns` alone.
    Result<None> addColumn(Column const& column) const;

    /// Appends a row of the values by their column names, None for the rest. Each new name adds a column.
    Result<None> addRow(I_Map<String, Any> const& row) const;

    static inline constinit meta_method<None> const $addColumn{"addColumn"};
    static inline constinit meta_method<None> const $addRow{"addRow"};
    static inline constinit meta_field<List<Column>> const $_columns{"_columns"};
    static inline constinit meta_field<Integer> const $_column_count{"_column_count"};
    static inline constinit meta_field<List<String>> const $_column_names{"_column_names"};
    static inline constinit meta_field<List<Type>> const $_column_types{"_column_types"};

    static internal::native_class definition;
};

}  // namespace quor
