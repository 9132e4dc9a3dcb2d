#pragma once

#include <optional>

#include "hosts/engine/records/Field.h"

namespace kestrimor::engine {

class Table;

/// A stored column. Only indexes over this one column count as the field's.
class TableField final : public Field {
public:
    TableField(Database& database, Table& table, unsigned short id);

    void Load(CellView const& cell) override;

    void put_Name(String const& name) override;
    unsigned long long get_Size() const override;

    bool get_IsIndexed() const override;
    /// An index that comes with a constraint of the table cannot be dropped.
    void put_IsIndexed(bool indexed) override;
    bool get_IsUnique() const override;
    /// A field that stops being unique stays indexed.
    void put_IsUnique(bool unique) override;

    /// A value object that was changed makes the field dirty, whenever that happened.
    bool get_IsDirty() const override;
    void put_IsDirty(bool dirty) override;

    /// Drops the field's indexes, or only the unique ones.
    void DropIndexes(bool onlyUnique);

private:
    struct Index {
        std::string name;
        bool isUnique;
    };

    void CheckWritable() const override;
    Access Use() const;
    std::vector<Index> Indexes() const;
    void CreateIndex(bool unique);

    Table& mStoredTable;
    /// The datum as it was read; nothing once the field is to be stored whatever it shows.
    std::optional<Cell> mRead = Null();
};

}  // namespace kestrimor::engine
