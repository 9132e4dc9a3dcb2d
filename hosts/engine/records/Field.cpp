#include "hosts/engine/records/Field.h"

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Properties/I_Property.h"
#include "QMX/publ/Values/TypeNames.h"
#include "hosts/engine/sqlite/Failures.h"
#include "hosts/engine/sqlite/TableText.h"

namespace kestrimor::engine {

using namespace qmx;

Field::Field(Database& database, I_Table& table, unsigned short id, Origin origin)
    : Member(table), mDatabase(database), mTable(table), mId(id), mOrigin(origin) {}

void Field::Redefine(Column column) {
    if (column == mColumn) return;
    mDeclaredType = TypeOfColumn(column.declaredType);
    mName = FromUtf8(column.name);
    mMethodText = FromUtf8(column.expression);
    mDefaultExpression = FromUtf8(column.defaultExpression);
    mColumn = std::move(column);
}

unsigned Field::ValueTypeFor(CellView const& cell) const {
    if (!HoldsNull(cell)) return TypeOf(cell);
    // Text takes what any setter gives it.
    return mDeclaredType != kTypeVariant ? mDeclaredType : kTypeText;
}

smart_ptr<I_Value> Field::NewValueOf(CellView const& cell) const {
    smart_ptr<I_Value> value = NewValue(ValueTypeFor(cell));
    Store(cell, *value);
    return value;
}

void Field::Load(CellView const& cell) {
    if (mValue && mValue->get_Type() == ValueTypeFor(cell)) return Store(cell, *mValue);
    mCell = CopyOf(cell);
    mValue.reset();
}

Cell Field::Buffered() const { return mValue ? CellOf(mValue.get()) : mCell; }

void Field::CheckWritable() const { Refuse("writing through a cursor"); }

void Field::Change(Cell const& cell) {
    Lock const lock = mDatabase.Locked();
    CheckWritable();
    Load(ViewOf(cell));
    put_IsDirty(true);
}

unsigned Field::get_Type() const {
    Lock const lock = mDatabase.Locked();
    if (mDeclaredType != kTypeVariant || IsNull()) return mDeclaredType;
    return mValue ? mValue->get_Type() : TypeOf(ViewOf(mCell));
}

String Field::TypeString(char const* locale) const { return TypeCode2String(get_Type(), locale); }

smart_ptr<I_PropertyContainer> Field::get_Properties() const { return nullptr; }

unsigned Field::get_MaxLength() const {
    return mDeclaredType == kTypeLLong || mDeclaredType == kTypeDouble ? sizeof(std::int64_t) : 0;
}

bool Field::put_MaxLength(unsigned) { Refuse("changing a field's length"); }
void Field::put_IsNullable(bool) { Refuse("changing whether a field is nullable"); }
void Field::put_MethodText(String const&) { Refuse("changing a field's method"); }
void Field::put_DefaultValue(smart_ptr<I_Value const>) { Refuse("changing a field's default"); }
void Field::put_DefaultExpression(String const&) { Refuse("changing a field's default"); }

Cell Field::Default() const {
    Lock const lock = mDatabase.Locked();
    std::string const& expression = mColumn.defaultExpression;
    if (expression.empty() || mColumn.isIdentity) return Null();
    if (std::optional<std::string> word = TextOfBareWord(expression)) return std::move(*word);
    return mDatabase.Use()->FirstRow("SELECT " + expression).at(0);
}

smart_ptr<I_Value const> Field::get_DefaultValue() const {
    Lock const lock = mDatabase.Locked();
    return NewValueOf(ViewOf(Default()));
}

bool Field::get_IsDefaultExpressionCorrect() const {
    try {
        Default();
        return true;
    } catch (ksql::xKSQLException const&) {
        return false;
    }
}

bool Field::IsNull() const {
    Lock const lock = mDatabase.Locked();
    return mValue ? mValue->get_IsNull() : HoldsNull(mCell);
}

smart_ptr<I_Value> Field::get_Value() {
    Lock const lock = mDatabase.Locked();
    if (!mValue) {
        mValue = NewValueOf(ViewOf(mCell));
        mCell = Null();
    }
    return mValue;
}

smart_ptr<I_Value> Field::get_Value(EValueAccess) {
    Lock const lock = mDatabase.Locked();
    put_IsDirty(true);
    return get_Value();
}

void Field::put_IsDirty(bool dirty) {
    if (dirty) CheckWritable();
}

unsigned Field::get_DataLength() const {
    Lock const lock = mDatabase.Locked();
    return static_cast<unsigned>(BytesOf(Buffered()).size());
}

unsigned Field::ReadData(char* buffer, unsigned length) const {
    Lock const lock = mDatabase.Locked();
    return static_cast<unsigned>(BytesOf(Buffered()).copy(buffer, length));
}

void Field::WriteData(char const* data, unsigned length) {
    Change(Blob{data ? std::string(data, length) : std::string()});
}

}  // namespace kestrimor::engine
