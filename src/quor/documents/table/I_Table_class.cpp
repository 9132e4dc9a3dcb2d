#include "quor/builtins/collections/List.h"
#include "quor/builtins/iteration/Generator.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/kinds/Untyped.h"
#include "quor/documents/table/I_Table.h"

namespace quor {
namespace {

using namespace internal;

/// A column's index or name.
using column_reference = Union<Integer, String>;

/// Throws for a name that no column has.
int64_t index_of(I_Table const& table, column_reference const& column) {
    if (Integer const index = Integer::cast(column)) return index.value();
    int64_t const index = table.columnIndex(String::cast(column)).unwrapOr(-1).value();
    if (index < 0) throw Error("Column not found: '{}'."_string.arg(quoted(column)));
    return index;
}

/// An `Item` made of each column's name.
template <class Item>
I_Sequence<Item> from_column_names(I_Table const& table) {
    List<Item> items;
    int64_t const count = table.columnCount();
    items.reserve(count);
    for (int64_t index = 0; index < count; ++index) items.appendUnsafe(Item(table.columnName(index).unwrap()));
    return items;
}

Generator<Untyped> column_iterator(I_Table const& table, int64_t index) {
    auto const rows = table.iter().as<I_Iterator<I_Sequence_Generic>>().unwrap();
    return Generator<Untyped>(closure([rows, index]() -> Any {
        Result<I_Sequence_Generic> const row = rows.next().evaluate();
        return row.isError() ? Any(row) : row.unwrap().at(index);
    }));
}

/// The one instance of a new class, an iterable of `element`.
Result<Any> column_view(I_Table const& table, int64_t index, Type const& element) {
    class_builder c("Column"_string);
    c.extends(I_Iterable_Generic::genericInstance(element));
    c.method(I_Iterable_Generic::$iter,
             closure([table, index](Any const& /*view*/) { return column_iterator(table, index); }))
        .overrides<I_Iterable_Generic>();
    return c.unwrap()();
}

struct I_Table_Impl {
    static Option<Integer> columnIndex(I_Table const& self, String const& name) {
        return self.columnNames().indexOf(name).unwrap();
    }

    /// The default `columnNames` calls `columnName`, so a class that supplies neither comes back here.
    static Result<String> columnName(I_Table const& self, int64_t index) {
        recursion_guard const guard(recursive_operation::reflection, self.get(), &I_Table::$columnName);
        if (guard.refused()) return error_recursion();
        Result<I_Sequence<String>> const names = I_Table::$$columnNames(self).evaluate();
        if (names.isError()) return names.error();
        return names.unwrap().at(index);
    }

    static Type columnType(I_Table const& self, column_reference const& column) {
        int64_t const index = index_of(self, column);
        return self.columns().at(index).unwrap().type();
    }

    static Result<I_Iterable_Generic> columnValues(I_Table const& self, column_reference const& column) {
        int64_t const index = index_of(self, column);
        Result<Type> const type = self.columnType(index).evaluate();
        if (type.isError()) return type.error();
        return Result<I_Iterable_Generic>::from(column_view(self, index, type.unwrap()));
    }

    static Result<I_Table> filtered(I_Table const&, I_Callable<Boolean> const&) { return Error::notImplemented(); }

    static Result<I_Table> selectColumns(I_Table const&, I_Iterable<column_reference> const&) {
        return Error::notImplemented();
    }
};

void define_table_interface(class_builder& c) {
    c.abstract().parent_module("quor").extends<I_Iterable<I_Sequence_Generic>>();
    c.doc("Base class for table-structered data.");

    c.property<&from_column_names<Column>>(I_Table::$$columns).doc("Columns in the table.");
    c.property<&from_column_names<String>>(I_Table::$$columnNames).doc("Names of columns.");
    c.abstract_property<Integer>(I_Table::$$columnCount).doc("Returns a number of columns in the table.");

    c.method<&I_Table_Impl::columnIndex>(I_Table::$columnIndex, "( self: @Self, name: String ) -> Integer?")
        .doc("Returns a column index by its name.");
    c.method<&I_Table_Impl::columnName>(I_Table::$columnName, "( self: @Self, column: Integer ) -> String")
        .doc("Returns a column name by its index.");
    c.method<&I_Table_Impl::columnType>(I_Table::$columnType, "self, column").doc("Returns a column type.");
    c.method<&I_Table_Impl::columnValues>(I_Table::$columnValues, "self, column")
        .doc("Returns values from the column.");
    c.method<&I_Table_Impl::filtered>(I_Table::$filtered, "self, filter")
        .doc("Returns a new table with filtered records.");
    c.method<&I_Table_Impl::selectColumns>(I_Table::$selectColumns, "self, columns")
        .doc("Returns a new table with selected columns.");
}

class_registration const registration(I_Table::definition);

}  // namespace

constinit native_class I_Table::definition{kCast, {.name = "I_Table", .define = define_table_interface}};

}  // namespace quor
