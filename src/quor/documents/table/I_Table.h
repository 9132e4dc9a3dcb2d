#pragma once

#include <cstdint>

#include "quor/core/callable/I_Callable.h"
#include "quor/documents/table/Column.h"

namespace quor {

/// Table-structured data: an iterable of rows, each a sequence with the value of column i at position i.
///
/// A class supplies `columnCount`, `iter`, and `columnName` or `columnNames`; the rest have defaults. Every operation
/// calls the object's member of the same name.
class I_Table : public internal::handle<I_Table, I_Iterable<I_Sequence_Generic>> {
public:
    using handle::handle;

    // When the member fails, these answer with an empty list, 0 or None.
    I_Sequence<Column> columns() const;
    I_Sequence<String> columnNames() const;
    int64_t columnCount() const;
    /// None or a negative number when no column has the name.
    Option<Integer> columnIndex(String const& name) const;

    Result<String> columnName(int64_t index) const;
    Result<Type> columnType(int64_t index) const;
    Result<Type> columnType(String const& name) const;

    /// A live view: each pass over it reads the rows that the table has then.
    Result<I_Iterable_Generic> columnValues(int64_t index) const;
    Result<I_Iterable_Generic> columnValues(String const& name) const;

    // Unless the class supplies them, these two give "Not implemented.".
    Result<I_Table> filtered(I_Callable<Boolean> const& filter) const;
    Result<I_Table> selectColumns(I_Iterable<Union<Integer, String>> const& columns) const;

    static inline constinit meta_method<Any> const $columnIndex{"columnIndex"};
    static inline constinit meta_method<String> const $columnName{"columnName"};
    static inline constinit meta_method<Type> const $columnType{"columnType"};
    static inline constinit meta_method<I_Iterable_Generic> const $columnValues{"columnValues"};
    static inline constinit meta_method<I_Table> const $filtered{"filtered"};
    static inline constinit meta_method<I_Table> const $selectColumns{"selectColumns"};
    static inline constinit meta_property<Integer> const $$columnCount{"columnCount"};
    static inline constinit meta_property<I_Sequence<String>> const $$columnNames{"columnNames"};
    static inline constinit meta_property<I_Sequence<Column>> const $$columns{"columns"};

    static internal::native_class definition;
};

template <class Base>
class internal::protocol_operations<I_Table, Base> : public Base {
public:
    protocol_operations(unchecked_t, Any value) noexcept : Base(unchecked, std::move(value)) {}

    I_Sequence<Column> columns() const { return table()->columns(); }
    I_Sequence<String> columnNames() const { return table()->columnNames(); }
    int64_t columnCount() const { return table()->columnCount(); }
    Option<Integer> columnIndex(String const& name) const { return table()->columnIndex(name); }
    Result<String> columnName(int64_t index) const { return table()->columnName(index); }
    Result<Type> columnType(auto const& column) const { return table()->columnType(column); }
    Result<I_Iterable_Generic> columnValues(auto const& column) const { return table()->columnValues(column); }
    Result<I_Table> filtered(I_Callable<Boolean> const& filter) const { return table()->filtered(filter); }
    Result<I_Table> selectColumns(I_Iterable<Union<Integer, String>> const& columns) const {
        return table()->selectColumns(columns);
    }

private:
    borrowed<I_Table> table() const noexcept { return borrowed<I_Table>(this->get()); }
};

}  // namespace quor
