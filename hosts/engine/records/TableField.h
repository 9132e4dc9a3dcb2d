#pragma once

#include "hosts/engine/records/Field.h"

namespace kestrimor::engine {

class Table;

/// A stored column. Only indexes over this one column count as the field's.
class TableField final : public Field {
public:
    TableField(Database& database, Table& table, unsigned short id, Column column);

    void put_Name(String const& name) override;
    unsigned long long get_Size() const override;
    unsigned short get_OriginalFieldID() const override { return get_Id(); }
    int get_OriginalTableID() const override { return get_Table()->get_Id(); }

    bool get_IsIndexed() const override;
    /// An index that comes with a constraint of the table cannot be dropped.
    void put_IsIndexed(bool indexed) override;
    bool get_IsUnique() const override;
    /// A field that stops being unique stays indexed.
    void put_IsUnique(bool unique) override;

    /// Drops the field's indexes, or only the unique ones.
    void DropIndexes(bool onlyUnique);

private:
    struct Index {
        std::string name;
        bool isUnique;
    };

    Lock Locked() const override { return mDatabase.Locked(); }
    void CheckWritable() const override;
    Access Use() const;
    void Modify(std::function<void(Connection&)> const& work) const;
    std::vector<Index> Indexes() const;
    void CreateIndex(bool unique);

    Table& mStoredTable;
};

}  // namespace kestrimor::engine
