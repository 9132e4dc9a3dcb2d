#pragma once

// What SQLite knows about a table.

#include <compare>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "hosts/engine/sqlite/Connection.h"

namespace kestrimor::engine {

struct Column {
    std::string name{};
    std::string declaredType{};
    bool isNullable = true;
    /// An INTEGER PRIMARY KEY: the column is the rowid.
    bool isIdentity = false;
    bool isGenerated = false;
    /// What a generated column is calculated from.
    std::string expression{};
    std::string defaultExpression{};

    auto operator<=>(Column const&) const = default;
};

struct ForeignKey {
    /// Empty where the definition gives none.
    std::string name;
    /// The key's place among those of the table's definition, from 0.
    std::size_t place = 0;
    std::vector<std::string> columns;
    std::string parent;
    /// Empty for the parent's primary key.
    std::vector<std::string> parentColumns;
    /// In SQL's words: "CASCADE", "NO ACTION".
    std::string onDelete;
    std::string onUpdate;
};

struct TableShape {
    /// The tables of "main" or "temp" in the order of their creation, without SQLite's own.
    static std::vector<TableShape> ReadAll(Connection& connection, std::string const& schema);
    /// Calls `visit` with the name and the definition of each of them. All else depends on the definition.
    static void List(Connection& connection, std::string const& schema,
                     std::function<void(std::string_view, std::string_view)> const& visit);
    /// Reads what follows from the definition.
    void Read(Connection& connection);

    /// The table's name as SQL text, with its schema.
    std::string Sql() const { return schema + '.' + Quoted(name); }
    /// SQL text that names the rowid. Fails where `FindRowid` finds none.
    std::string Rowid() const;
    /// Nothing for a table without rowids, or with columns that hide them.
    std::optional<std::string> FindRowid() const;
    bool HasIdentity() const;
    Column const* FindColumn(std::string_view columnName) const;
    bool MayHaveForeignKeys() const;
    bool IsVirtual() const { return definition.starts_with("CREATE VIRTUAL"); }

    std::string schema;
    std::string name;
    std::string definition;
    /// Whether the rest has been read too.
    bool isRead = false;
    bool hasRowids = true;
    /// Empty for a virtual table that SQLite cannot open, as its module is missing or its data are damaged.
    std::vector<Column> columns{};
    std::vector<std::string> primaryKey{};
    std::vector<ForeignKey> foreignKeys{};
};

bool HasTable(Connection& connection, std::string const& schema, std::string_view name);

/// The bytes of the pages that a table and its indexes take.
std::int64_t SizeOfTable(Connection& connection, std::string const& schema, std::string const& name);

}  // namespace kestrimor::engine
