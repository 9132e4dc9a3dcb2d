#include "QMX/publ/Sql/Schema/RecordValues.h"

#include "QMX/publ/Values/I_Value.h"
#include "qmx_engine_interfaces/I_Field.h"
#include "qmx_engine_interfaces/I_Table.h"

namespace qmx {

smart_ptr<ArrayOfValues> GetNotBLOBValues(smart_ptr<I_Table> table) {
    unsigned const count = table ? table->get_FieldCount() : 0;
    if (count == 0) return nullptr;

    auto values = make_smart<ArrayOfValues>(count);
    for (unsigned position = 1; position <= count; ++position) {
        smart_ptr<I_Field> const field = table->Field(static_cast<unsigned short>(position));
        unsigned const type = field->get_Type();
        values->AddItem(type == kTypeBLOB || type == kTypePicture ? nullptr : field->get_Value());
    }
    return values;
}

smart_ptr<ArrayOfSmartPtrs<smart_ptr<I_Serializable>>> GetSerializables(smart_ptr<ArrayOfValues> values) {
    if (!values || values->IsEmpty()) return nullptr;

    auto serializables = make_smart<ArrayOfSmartPtrs<smart_ptr<I_Serializable>>>(values->get_Count());
    for (auto const& value : *values) serializables->AddItem(query<I_Serializable>(value));
    return serializables;
}

}  // namespace qmx
