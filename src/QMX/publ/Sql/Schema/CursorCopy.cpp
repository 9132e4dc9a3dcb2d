#include "QMX/publ/Sql/Schema/CursorCopy.h"

#include "QMX/publ/Properties/PropertyContainer.h"
#include "QMX/publ/Properties/SchemaProperties.h"
#include "QMX/publ/Values/Conversion/FieldCloning.h"
#include "qmx_engine_interfaces/I_Database.h"
#include "qmx_engine_interfaces/I_Field.h"
#include "qmx_engine_interfaces/ksql/I_Cursor.h"
#include "qmx_engine_interfaces/ksql/I_SqlDatabase.h"

namespace qmx::ksql {
namespace {

smart_ptr<I_PropertyContainer> LightProperties(I_Field const& field) {
    auto light = make_smart<PropertyContainer>();
    smart_ptr<I_PropertyContainer> const own = field.get_Properties();
    if (!own) {
        light->Add(make_smart<Prop_MaxLen>(field.get_MaxLength()));
        return light;
    }

    for (unsigned position = 1; position <= own->get_Count(); ++position) light->Add(own->get_Property(position));
    if (field.get_IsMethod()) {
        light->Remove("METHOD_TEXT"_u);
        light->Remove("METHOD_TREE"_u);
    }
    return light;
}

void CopyRecords(smart_ptr<I_Table> const& source, smart_ptr<I_Table> const& target) {
    unsigned short const fieldCount = target->get_FieldCount();
    source->put_ForceRead(true);
    try {
        for (bool more = source->FirstRecord(); more; more = source->NextRecord()) {
            target->SetBlank(kAccess_ForUpdate);
            Clone_Current_Record_Light(fieldCount, source, target);
            target->AddRecord();
        }
    } catch (...) {
        source->put_ForceRead(false);
        throw;
    }
    source->put_ForceRead(false);
}

}  // namespace

smart_ptr<I_Table> CopyCursorToNewTable(smart_ptr<I_Cursor> cursor, smart_ptr<I_SqlDatabase> database,
                                        String const& name, EStorageType storage, bool copyRecords) {
    if (!cursor || !database) return nullptr;

    smart_ptr<I_Database> const base = database->get_BaseDatabase();
    smart_ptr<I_Table> const source = cursor->get_Table();
    smart_ptr<I_Table> target = base->createTable(name, kTblPermanent, storage, kTable_Separate);
    CloneFieldsLight(source, target);
    if (copyRecords) CopyRecords(source, target);
    return target;
}

void CloneFieldsLight(smart_ptr<I_Table> source, smart_ptr<I_Table> target) {
    for (unsigned position = 1, count = source->get_FieldCount(); position <= count; ++position) {
        smart_ptr<I_Field> const field = source->Field(static_cast<unsigned short>(position));
        unsigned short const flags = field->get_IsNullable() ? kField_Nullable : 0;
        target->CreateField(field->get_Name(), field->get_Type(), flags, LightProperties(*field));
    }
}

void Clone_Current_Record_Light(unsigned short fieldCount, smart_ptr<I_Table> source, smart_ptr<I_Table> target) {
    for (unsigned position = 1; position <= fieldCount; ++position) {
        auto const index = static_cast<unsigned short>(position);
        smart_ptr<I_Field> const field = target->Field(index);
        if (!field->get_Identity()) Clone_Current_Value(field->get_Type(), source->Field(index), field);
    }
}

}  // namespace qmx::ksql
