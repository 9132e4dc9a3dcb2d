#include "hosts/engine/records/Field.h"

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Properties/I_Property.h"
#include "QMX/publ/Values/TypeNames.h"
#include "hosts/engine/records/Cursor.h"
#include "hosts/engine/sqlite/Failures.h"
#include "hosts/engine/sqlite/TableText.h"

namespace kestrimor::engine {

using namespace qmx;

FieldDefinition::FieldDefinition(Column given)
    : column(std::move(given)),
      declaredType(TypeOfColumn(column.declaredType)),
      name(FromUtf8(column.name)),
      methodText(FromUtf8(column.expression)),
      defaultExpression(FromUtf8(column.defaultExpression)) {}

Field::Field(Database& database, I_Table& table, unsigned short id, std::shared_ptr<Lent<FieldDefinition>> definition)
    : Member(table), mDatabase(database), mTable(table), mId(id), mDefinition(std::move(definition)) {
    mValue->SetTypeOfColumn(Latest().declaredType);
}

void Field::Redefine(Column column) {
    if (column == Definition()) return;
    unsigned const typeBefore = get_Type();
    // All that needs memory comes first, so that a field is never half another.
    mDefinition->Replace(FieldDefinition(std::move(column)));
    // Another thread may be reading the value.
    if (get_Type() != typeBefore) mValue->SetTypeOfColumn(get_Type());
}

void Field::SetName(std::string name) {
    if (IsListed()) LoseName(Name(), mDatabase.Moment());
    Column renamed = Definition();
    renamed.name = std::move(name);
    Redefine(std::move(renamed));
}

Field::Origin Field::FindOrigin() const {
    Lock const lock = mDatabase.Locked();
    // Reading the schema tells the cursors where their fields come from.
    mDatabase.Schema();
    return mOrigin;
}

Lock Field::Locked() const { return static_cast<Cursor const&>(mTable).Locked(); }

void Field::CheckWritable() const { Refuse("writing through a cursor"); }

void Field::Change(Cell const& cell) {
    Lock const lock = Locked();
    CheckWritable();
    mValue->Store(ViewOf(cell));
}

void Field::Assign(I_Field* other) {
    // A table gives null for the name of a field that it lacks. NULL would then take the place of the datum.
    if (!other) Fail("no field was given whose value " + Name() + " could take");
    SetValue(other->get_Value());
}

String Field::TypeString(char const* locale) const { return TypeCode2String(get_Type(), locale); }

smart_ptr<I_PropertyContainer> Field::get_Properties() const { return nullptr; }

unsigned Field::get_MaxLength() const {
    unsigned const type = Latest().declaredType;
    return type == kTypeLLong || type == kTypeDouble ? sizeof(std::int64_t) : 0;
}

bool Field::put_MaxLength(unsigned) { Refuse("changing a field's length"); }
void Field::put_IsNullable(bool) { Refuse("changing whether a field is nullable"); }
void Field::put_MethodText(String const&) { Refuse("changing a field's method"); }
void Field::put_DefaultValue(smart_ptr<I_Value const>) { Refuse("changing a field's default"); }
void Field::put_DefaultExpression(String const&) { Refuse("changing a field's default"); }

Cell Field::Default() const {
    Lock const lock = Locked();
    std::string const& expression = Definition().defaultExpression;
    if (expression.empty() || Definition().isIdentity) return Null();
    if (std::optional<std::string> word = TextOfBareWord(expression)) return std::move(*word);
    return mDatabase.Use()->FirstRow("SELECT " + expression).at(0);
}

smart_ptr<I_Value const> Field::get_DefaultValue() const {
    auto value = make_smart<AnyValue>();
    value->SetTypeOfColumn(Latest().declaredType);
    value->Store(ViewOf(Default()));
    return value;
}

bool Field::get_IsDefaultExpressionCorrect() const {
    try {
        Default();
        return true;
    } catch (ksql::xKSQLException const&) {
        return false;
    }
}

smart_ptr<I_Value> Field::get_Value(EValueAccess) {
    Lock const lock = Locked();
    CheckWritable();
    return mValue;
}

void Field::SetIsNull(bool isNull, EValueAccess access) {
    Lock const lock = Locked();
    get_Value(access)->put_IsNull(isNull);
}

void Field::put_IsDirty(bool dirty) {
    Lock const lock = Locked();
    if (dirty) CheckWritable();
    mValue->SetChanged(dirty);
}

unsigned Field::get_DataLength() const {
    Lock const lock = Locked();
    return static_cast<unsigned>(BytesOf(CellOf(mValue.get())).size());
}

unsigned Field::ReadData(char* buffer, unsigned length) const {
    Lock const lock = Locked();
    return static_cast<unsigned>(BytesOf(CellOf(mValue.get())).copy(buffer, length));
}

void Field::WriteData(char const* data, unsigned length) {
    Change(Blob{data ? std::string(data, length) : std::string()});
}

}  // namespace kestrimor::engine
