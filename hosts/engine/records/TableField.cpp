#include "hosts/engine/records/TableField.h"

#include <algorithm>

#include "hosts/engine/database/AlterTable.h"
#include "hosts/engine/database/Catalog.h"
#include "hosts/engine/records/Table.h"

namespace kestrimor::engine {

TableField::TableField(Database& database, Table& table, unsigned short id, Column column)
    : Field(database, table, id, std::make_shared<Lent<FieldDefinition>>(FieldDefinition(std::move(column)))),
      mStoredTable(table) {}

Access TableField::Use() const {
    Access access = mStoredTable.Use();
    if (!IsListed()) Fail("no such column: " + Name());
    return access;
}

void TableField::Modify(std::function<void(Connection&)> const& work) const {
    mStoredTable.Modify([&](Connection& connection) {
        Use();
        work(connection);
    });
}

void TableField::CheckWritable() const {
    Use();
    if (get_IsMethod()) Fail("cannot change the calculated field " + Name());
}

void TableField::put_Name(String const& name) {
    std::string const newName = Table::CheckedName(Utf8(name));
    Modify([&](Connection& connection) {
        TableShape const& table = mStoredTable.Shape();
        AlterTable(connection, {table.schema, table.name},
                   "ALTER TABLE " + table.Sql() + " RENAME COLUMN " + Quoted(Name()) + " TO " + Quoted(newName));
        SetName(newName);
        mDatabase.Schema();
    });
}

unsigned long long TableField::get_Size() const {
    Access const connection = Use();
    std::string const column = "t." + Quoted(Name());
    return connection->Integer("SELECT sum(iif(typeof(" + column + ") IN ('integer', 'real'), 8, length(CAST(" +
                               column + " AS BLOB)))) FROM " + mStoredTable.Shape().Sql() + " AS t");
}

std::vector<TableField::Index> TableField::Indexes() const {
    Access const connection = Use();
    TableShape const& table = mStoredTable.Shape();
    std::vector<Index> indexes;
    for (Row const& row : connection->Rows(R"(
            SELECT list.name, list."unique" FROM pragma_index_list(?1, ?2) AS list, pragma_index_info(list.name, ?2) AS part
            WHERE NOT list.partial GROUP BY list.name HAVING count(*) = 1 AND max(part.name) = ?3)",
                                           {table.name, table.schema, Name()}))
        indexes.push_back({TextOf(row[0]), IntegerOf(row[1]) != 0});
    return indexes;
}

bool TableField::get_IsIndexed() const { return !Indexes().empty() || get_Identity(); }

bool TableField::get_IsUnique() const { return std::ranges::any_of(Indexes(), &Index::isUnique) || get_Identity(); }

void TableField::put_IsIndexed(bool indexed) {
    Modify([&](Connection&) {
        if (indexed != get_IsIndexed()) indexed ? CreateIndex(false) : DropIndexes(false);
    });
}

void TableField::put_IsUnique(bool unique) {
    Modify([&](Connection&) {
        if (unique == get_IsUnique()) return;
        if (!unique) DropIndexes(true);
        if (unique || !get_IsIndexed()) CreateIndex(unique);
    });
}

void TableField::CreateIndex(bool unique) {
    Access const connection = Use();
    TableShape const& table = mStoredTable.Shape();
    std::string name = table.name + '_' + Name() + (unique ? "_unique" : "_index");
    while (
        connection->Integer("SELECT 1 FROM " + table.schema + ".sqlite_schema WHERE name = ? COLLATE NOCASE", {name}))
        name += '_';
    connection->Execute((unique ? "CREATE UNIQUE INDEX " : "CREATE INDEX ") + table.schema + '.' + Quoted(name) +
                        " ON " + Quoted(table.name) + " (" + Quoted(Name()) + ")");
}

void TableField::DropIndexes(bool onlyUnique) {
    Access const connection = Use();
    if (get_Identity()) Refuse("dropping a primary key");
    for (Index const& index : Indexes()) {
        if (index.isUnique || !onlyUnique)
            connection->Execute("DROP INDEX " + mStoredTable.Shape().schema + '.' + Quoted(index.name));
    }
}

}  // namespace kestrimor::engine
