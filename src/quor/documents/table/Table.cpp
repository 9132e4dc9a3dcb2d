#include "quor/documents/table/Table.h"

#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor {

using namespace internal;

namespace {

/// Throws when the field holds no T.
template <class T>
T field_of(Table const& table, meta_field<T> const& field) {
    return Result<T>::from(table.fieldValue(field)).unwrap();
}

template <class T>
I_Sequence<T> copy_of(List<T> const& list) {
    return as_handle<I_Sequence<T>>(list.clone().unwrap());
}

/// Takes added columns out again unless their addition succeeds, so that the three lists stay equally long.
struct columns_addition {
    explicit columns_addition(Table const& changed) : table(changed) {}
    columns_addition(columns_addition const&) = delete;
    ~columns_addition() {
        if (!has_succeeded) (void)catching([&] { return take_back(); });
    }

    Result<None> take_back() const {
        for (Any const& list : std::initializer_list<Any>{names, columns, types}) {
            auto const raw = raw_list_value(list);
            // One by one, as that needs no memory.
            for (int64_t added = raw ? raw->length() - old_count.value() : 0; added > 0; --added) raw->pop(-1);
        }
        return Result<None>::from(table.setFieldValue(Table::$_column_count, old_count));
    }

    /// The columns stay unless the outcome is an Error.
    Result<None> end(Result<None> outcome) {
        has_succeeded = !outcome.isError();
        return outcome;
    }

    Table const& table;
    Integer const old_count = field_of(table, Table::$_column_count);
    List<String> const names = field_of(table, Table::$_column_names);
    List<Column> const columns = field_of(table, Table::$_columns);
    List<Type> const types = field_of(table, Table::$_column_types);
    bool has_succeeded = false;
};

struct Table_Impl {
    static Result<None> addColumn(Table const& self, Column const& column) {
        columns_addition addition(self);
        addition.names.append(column.name()).unwrap();
        addition.columns.append(column).unwrap();
        addition.types.append(column.type()).unwrap();
        return addition.end(Result<None>::from(self.setFieldValue(Table::$_column_count, addition.names.length())));
    }

    static Option<Integer> columnIndex(Table const& self, String const& name) {
        int64_t const index = field_of(self, Table::$_column_names).indexOf(name);
        return index < 0 ? Option<Integer>() : Option<Integer>(index);
    }

    static Result<String> columnName(Table const& self, int64_t index) {
        return field_of(self, Table::$_column_names).at(index);
    }

    static Result<Type> columnType(Table const& self, int64_t index) {
        return field_of(self, Table::$_column_types).at(index);
    }

    static I_Sequence<Column> columns(Table const& self) { return copy_of(field_of(self, Table::$_columns)); }
    static I_Sequence<String> columnNames(Table const& self) { return copy_of(field_of(self, Table::$_column_names)); }
};

void define_table(class_builder& c) {
    c.doc("Default implementation of table.").parent_module("quor").extends<I_Table, List<I_Sequence_Generic>>();
    c.methods_delete<List_Generic>({I_Cloneable::$clone, I_Cloneable::$deepClone, List_Generic::$swap});
    c.fields(Table::$_columns, Table::$_column_count, Table::$_column_names, Table::$_column_types);

    c.method<&Table_Impl::addColumn>(Table::$addColumn, "self, column").defaults(Any::getType());
    c.method<&Table::addRow>(Table::$addRow, "self, row");
    c.method<&Table_Impl::columnIndex>(I_Table::$columnIndex).overrides<I_Table>();
    c.method<&Table_Impl::columnName>(I_Table::$columnName).overrides<I_Table>();
    c.method<&Table_Impl::columnType>(I_Table::$columnType).overrides<I_Table>();

    c.property<&Table_Impl::columns>(I_Table::$$columns).overrides<I_Table>();
    c.property(I_Table::$$columnCount).overrides<I_Table>().get(Table::$_column_count);
    c.property<&Table_Impl::columnNames>(I_Table::$$columnNames).overrides<I_Table>();
}

class_registration const registration(Table::definition);

}  // namespace

constinit native_class Table::definition{kCast, {.name = "Table", .define = define_table}};

Table::Table() : handle(unchecked, getClass()().unwrap()) {}

Result<None> Table::addColumn(Column const& column) const { return dispatch_change($addColumn, *this, column); }

Result<None> Table::addRow(I_Map<String, Any> const& row) const {
    Table const table = *this;  // A watcher may let go of it between two changes.
    columns_addition addition(table);
    List_Generic const values;
    int64_t const count = table.columnCount();
    values.reserve(count);
    for (int64_t index = 0; index < count; ++index) values.appendUnsafe(None());

    Result<None> const filled = for_each_item(row.cursor(), [&](Any const& entry) -> Result<None> {
        auto const [key, value] = split_pair(entry);
        String const name = convert_to<String>(key).unwrap();
        if (int64_t const index = table.columnIndex(name).unwrapOr(-1).value(); index >= 0)
            return values.set(index, value);
        if (Error refusal = failure_of(table.addColumn(Column(name)))) return refusal;
        return values.append(value);
    });
    return addition.end(filled.isError() ? filled : table.append(values));
}

}  // namespace quor
