#pragma once

#include <atomic>
#include <memory>

#include "hosts/engine/database/Database.h"
#include "hosts/engine/database/Lent.h"
#include "hosts/engine/database/Member.h"
#include "hosts/engine/sqlite/TableShape.h"
#include "hosts/engine/values/AnyValue.h"
#include "qmx_engine_interfaces/I_Field.h"
#include "qmx_engine_interfaces/I_Table.h"

namespace kestrimor::engine {

/// What a column tells of itself.
struct FieldDefinition {
    FieldDefinition() = default;
    explicit FieldDefinition(Column given);
    /// All else follows from the column.
    bool operator==(FieldDefinition const& other) const { return column == other.column; }
    auto operator<=>(FieldDefinition const& other) const { return column <=> other.column; }

    Column column;
    unsigned declaredType = qmx::kTypeVariant;
    String name;
    String methodText;
    String defaultExpression;
};

/// A column with its place in the record buffer. As it is, it serves cursors: it has no index and no
/// default, and refuses every change. `TableField` adds what a stored column can do.
///
/// SQLite lets any column hold any datum, so one value object that takes any serves the field for all records.
class Field : public Member<qmx::I_Field, qmx::I_FldBlob> {
public:
    /// The stored column that a field shows; zeros for an expression.
    struct Origin {
        int tableId = 0;
        unsigned short fieldId = 0;
    };

    /// Other fields may share the definition, as those of one query's cursors do. Then none of them is redefined.
    Field(Database& database, qmx::I_Table& table, unsigned short id,
          std::shared_ptr<Lent<FieldDefinition>> definition = std::make_shared<Lent<FieldDefinition>>());

    // For the field's table, which holds the lock

    std::string const& Name() const { return Definition().name; }
    Column const& Definition() const { return Latest().column; }
    void Redefine(Column column);
    void SetName(std::string name);
    void SetOrigin(Origin origin) { mOrigin = origin; }
    /// The datum that the field shows. `Records` loads it.
    AnyValue& Datum() const { return *mValue; }

    // I_Field: definition

    unsigned short get_Id() const override { return mId; }
    String const& get_Name() const override { return Latest().name; }
    void put_Name(String const&) override { CheckWritable(); }
    smart_ptr<qmx::I_Table> get_Table() const override { return &mTable; }
    /// Variant where the column fixes none.
    unsigned get_Type() const override { return Latest().declaredType; }
    String TypeString(char const* locale) const override;
    smart_ptr<qmx::I_PropertyContainer> get_Properties() const override;
    /// 8 for numbers; 0 where there is no limit.
    unsigned get_MaxLength() const override;
    bool put_MaxLength(unsigned) override;
    unsigned long long get_Size() const override { return 0; }
    bool get_IsNullable() const override { return Definition().isNullable; }
    void put_IsNullable(bool nullable) override;
    bool get_IsTemporary() const override { return mTable.get_IsTemporary(); }
    bool get_Identity() const override { return Definition().isIdentity; }
    bool get_IsMethod() const override { return Definition().isGenerated; }
    String const& get_MethodText() const override { return Latest().methodText; }
    void put_MethodText(String const&) override;
    unsigned short get_OriginalFieldID() const override { return FindOrigin().fieldId; }
    int get_OriginalTableID() const override { return FindOrigin().tableId; }

    bool get_IsIndexed() const override { return false; }
    void put_IsIndexed(bool) override { CheckWritable(); }
    bool get_IsUnique() const override { return false; }
    void put_IsUnique(bool) override { CheckWritable(); }
    bool get_IndexHashed() const override { return mIndexHashed; }
    void put_IndexHashed(bool hashed) override { mIndexHashed = hashed; }

    smart_ptr<I_Value const> get_DefaultValue() const override;
    void put_DefaultValue(smart_ptr<I_Value const>) override;
    String const& get_DefaultExpression() const override { return Latest().defaultExpression; }
    void put_DefaultExpression(String const&) override;
    bool get_IsDefaultExpressionCorrect() const override;

    // I_Field: the buffered value

    unsigned get_RecID() const override { return mTable.get_RecID(); }
    bool IsNull() const override { return mValue->get_IsNull(); }
    void SetIsNull(bool isNull, qmx::EValueAccess access) override;
    smart_ptr<I_Value> get_Value() override { return mValue; }
    smart_ptr<I_Value> get_Value(qmx::EValueAccess) override;
    void SetValue(smart_ptr<I_Value const> value) override { Change(CellOf(value.get())); }
    void Assign(qmx::I_Field* other) override;
    void AssignDefault() override { Change(Default()); }
    void SetBlank(qmx::EValueAccess) override { AssignDefault(); }
    bool get_IsDirty() const override { return mValue->IsChanged(); }
    void put_IsDirty(bool dirty) override;

    // I_FldBlob

    unsigned get_DataLength() const override;
    unsigned ReadData(char* buffer, unsigned length) const override;
    void WriteData(char const* data, unsigned length) override;

    /// What a new record gets; NULL without a default.
    Cell Default() const;

protected:
    /// Keeps other threads from the datum.
    virtual Lock Locked() const;
    /// Throws unless the field can be changed.
    virtual void CheckWritable() const;

    Database& mDatabase;

private:
    FieldDefinition const& Latest() const { return **mDefinition; }
    void Change(Cell const& cell);
    Origin FindOrigin() const;

    qmx::I_Table& mTable;
    unsigned short const mId;
    Origin mOrigin;
    std::shared_ptr<Lent<FieldDefinition>> const mDefinition;
    std::atomic<bool> mIndexHashed = false;

    /// Whoever holds it sees each record that comes, and edits it.
    smart_ptr<AnyValue> const mValue = qmx::make_smart<AnyValue>();
};

}  // namespace kestrimor::engine
