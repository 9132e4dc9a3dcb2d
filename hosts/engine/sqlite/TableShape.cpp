#include "hosts/engine/sqlite/TableShape.h"

#include <sqlite3.h>

#include <algorithm>
#include <map>

#include "QMX/publ/Base/xException.h"
#include "hosts/engine/sqlite/Command.h"
#include "hosts/engine/sqlite/Failures.h"
#include "hosts/engine/sqlite/TableText.h"

namespace kestrimor::engine {
namespace {

void ReadColumns(Connection& connection, TableText const& text, TableShape& table) {
    Row const key{table.name, table.schema};
    std::map<std::int64_t, std::string> primaryKey;
    // Hidden columns of kind 1 belong to virtual tables; kinds 2 and 3 are generated.
    for (Row const& row : connection.Rows(
             R"(SELECT name, type, "notnull", pk, hidden, dflt_value FROM pragma_table_xinfo(?, ?) WHERE hidden <> 1)",
             key)) {
        if (std::int64_t const place = IntegerOf(row[3])) primaryKey.emplace(place, TextOf(row[0]));
        table.columns.push_back({.name = TextOf(row[0]),
                                 .declaredType = TextOf(row[1]),
                                 .isNullable = !IntegerOf(row[2]),
                                 .isGenerated = IntegerOf(row[4]) != 0,
                                 .expression = text.ExpressionOf(table.columns.size()),
                                 .defaultExpression = TextOf(row[5])});
    }
    if (primaryKey.empty()) return;
    for (auto& [place, name] : primaryKey) table.primaryKey.push_back(std::move(name));

    // A primary key needs an index unless it is the rowid. A table without rowids is that index itself, by its own
    // name.
    Row const index = connection.FirstRow(
        "SELECT EXISTS (SELECT 1 FROM pragma_index_info(?1, ?2)) FROM pragma_index_list(?1, ?2) WHERE origin = 'pk'",
        key);
    table.hasRowids = index.empty() || !IntegerOf(index.front());
    if (!index.empty() || table.primaryKey.size() > 1) return;
    Column& identity = *std::ranges::find(table.columns, table.primaryKey.front(), &Column::name);
    identity.isIdentity = true;
    identity.isNullable = false;
}

void ReadForeignKeys(Connection& connection, TableText const& text, TableShape& table) {
    // SQLite numbers the keys from the last one of the definition.
    for (Row const& row : connection.Rows(R"(SELECT seq, "table", on_delete, on_update, "from", "to")"
                                          " FROM pragma_foreign_key_list(?, ?) ORDER BY id DESC, seq",
                                          {table.name, table.schema})) {
        if (IntegerOf(row[0]) == 0) {
            std::size_t const place = table.foreignKeys.size();
            table.foreignKeys.push_back(
                {text.ForeignKeyName(place), place, {}, TextOf(row[1]), {}, TextOf(row[2]), TextOf(row[3])});
        }
        ForeignKey& key = table.foreignKeys.back();
        key.columns.push_back(TextOf(row[4]));
        if (!HoldsNull(row[5])) key.parentColumns.push_back(TextOf(row[5]));
    }
}

}  // namespace

std::vector<TableShape> TableShape::ReadAll(Connection& connection, std::string const& schema) {
    std::vector<TableShape> tables;
    List(connection, schema, [&](std::string_view name, std::string_view definition) {
        tables.push_back({.schema = schema, .name = std::string(name), .definition = std::string(definition)});
        tables.back().Read(connection);
    });
    return tables;
}

void TableShape::List(Connection& connection, std::string const& schema,
                      std::function<void(std::string_view, std::string_view)> const& visit) {
    std::string const query =
        "SELECT name, sql FROM " + schema + ".sqlite_schema WHERE type = 'table' AND substr(name, 1, 7) <> 'sqlite_'";
    auto const textOf = [](CellView const& cell) {
        auto const* text = std::get_if<std::string_view>(&cell);
        return text ? *text : std::string_view();
    };
    for (Command list(connection, query); list.Step();) visit(textOf(list.ViewAt(0)), textOf(list.ViewAt(1)));
}

void TableShape::Read(Connection& connection) {
    TableText const text(definition);
    try {
        // Fails while it is compiled. Failing later, SQLite may refuse to commit the transaction.
        if (IsVirtual()) Command(connection, "SELECT 1 FROM " + Sql());
        ReadColumns(connection, text, *this);
        if (MayHaveForeignKeys()) ReadForeignKeys(connection, text, *this);
    } catch (qmx::ksql::xKSQLException const& failure) {
        // A lock tells nothing about the table.
        if (!IsVirtual() || failure.get_ErrorCode() == qmx::kErrSql + SQLITE_BUSY) throw;
        columns.clear();
    }
    isRead = true;
}

bool TableShape::MayHaveForeignKeys() const {
    auto const lowerCase = [](char letter) { return letter | 0x20; };
    return !std::ranges::search(definition, std::string_view("references"), {}, lowerCase).empty();
}

std::string TableShape::Rowid() const {
    if (std::optional<std::string> name = FindRowid()) return std::move(*name);
    Refuse(hasRowids ? "record identifiers in a table whose columns hide them"
                     : "record identifiers in a table without rowids");
}

std::optional<std::string> TableShape::FindRowid() const {
    if (!hasRowids) return std::nullopt;
    for (char const* spelling : {"rowid", "_rowid_", "oid"}) {
        if (!FindColumn(spelling)) return spelling;
    }
    auto const identity = std::ranges::find_if(columns, &Column::isIdentity);
    return identity == columns.end() ? std::nullopt : std::optional(Quoted(identity->name));
}

bool TableShape::HasIdentity() const { return std::ranges::any_of(columns, &Column::isIdentity); }

Column const* TableShape::FindColumn(std::string_view columnName) const {
    auto const found =
        std::ranges::find_if(columns, [&](Column const& column) { return SameName(column.name, columnName); });
    return found == columns.end() ? nullptr : &*found;
}

bool HasTable(Connection& connection, std::string const& schema, std::string_view name) {
    return connection.Integer("SELECT 1 FROM " + schema + ".sqlite_schema WHERE type = 'table' AND name = ?",
                              {std::string(name)});
}

std::int64_t SizeOfTable(Connection& connection, std::string const& schema, std::string const& name) {
    // SQLite itself would sum them in 32 bits.
    return connection.Integer("SELECT sum(pgsize) FROM dbstat(?) WHERE name IN (SELECT name FROM " + schema +
                                  ".sqlite_schema WHERE tbl_name = ?)",
                              {schema, name});
}

}  // namespace kestrimor::engine
