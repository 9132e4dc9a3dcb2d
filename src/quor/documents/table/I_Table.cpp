#include "quor/documents/table/I_Table.h"

#include "quor/builtins/collections/List.h"
#include "quor/core/error/out_of_memory.h"

namespace quor {

I_Sequence<Column> I_Table::columns() const { return $$columns(*this).unwrapOr(List<Column>()); }

I_Sequence<String> I_Table::columnNames() const { return $$columnNames(*this).unwrapOr(List<String>()); }

int64_t I_Table::columnCount() const { return $$columnCount(*this).unwrapOr(0).value(); }

Option<Integer> I_Table::columnIndex(String const& name) const {
    return internal::unless_out_of_memory($columnIndex(*this, name)).as<Integer>();
}

Result<String> I_Table::columnName(int64_t index) const { return $columnName(*this, index); }

Result<Type> I_Table::columnType(int64_t index) const { return $columnType(*this, index); }

Result<Type> I_Table::columnType(String const& name) const { return $columnType(*this, name); }

Result<I_Iterable_Generic> I_Table::columnValues(int64_t index) const { return $columnValues(*this, index); }

Result<I_Iterable_Generic> I_Table::columnValues(String const& name) const { return $columnValues(*this, name); }

Result<I_Table> I_Table::filtered(I_Callable<Boolean> const& filter) const { return $filtered(*this, filter); }

Result<I_Table> I_Table::selectColumns(I_Iterable<Union<Integer, String>> const& columns) const {
    return $selectColumns(*this, columns);
}

}  // namespace quor
