#include "QMX/publ/Sql/Schema/FieldCreation.h"

#include <initializer_list>

#include "QMX/publ/Properties/PropertyContainer.h"
#include "QMX/publ/Properties/SchemaProperties.h"
#include "QMX/publ/Values/Enums/EnumNames.h"
#include "QMX/publ/Values/ValueTypes.h"
#include "qmx_engine_interfaces/I_Database.h"
#include "qmx_engine_interfaces/I_Field.h"
#include "qmx_engine_interfaces/I_Table.h"
#include "qmx_engine_interfaces/I_Type.h"
#include "qmx_engine_interfaces/I_Type_Enumerated.h"

namespace qmx {
namespace {

/// Null properties are left out.
smart_ptr<I_Field> CreateWith(I_Table& table, String const& name, unsigned type, unsigned short flags,
                              std::initializer_list<smart_ptr<I_Property>> properties) {
    return table.CreateField(name, type, flags, MakeProperties(properties));
}

template <class Property>
smart_ptr<I_Property> IfGiven(String const& text) {
    return text.isEmpty() ? nullptr : make_smart<Property>(text);
}

template <class Property>
smart_ptr<I_Property> IfGiven(unsigned short number) {
    return number == 0 ? nullptr : make_smart<Property>(number);
}

smart_ptr<I_Field> CreateReal(I_Table& table, String const& name, unsigned type, unsigned short flags,
                              String const& method, unsigned short precision, unsigned short scale) {
    return CreateWith(
        table, name, type, flags,
        {IfGiven<Prop_Precision>(precision), IfGiven<Prop_Scale>(scale), IfGiven<Prop_MethodSql>(method)});
}

template <class SizeProperty>
smart_ptr<I_Field> CreateSized(I_Table& table, String const& name, unsigned type, unsigned size, unsigned short flags,
                               String const& method = String::sEmpty()) {
    return CreateWith(table, name, type, flags, {make_smart<SizeProperty>(size), IfGiven<Prop_MethodSql>(method)});
}

}  // namespace

smart_ptr<I_Field> CreateNumericField(smart_ptr<I_Table> table, String const& name, unsigned type, unsigned short flags,
                                      String const& method) {
    if (method.isEmpty()) return table->CreateField(name, type, flags, nullptr);
    return CreateWith(*table, name, type, flags, {make_smart<Prop_MethodSql>(method)});
}

smart_ptr<I_Field> CreateMoneyField(smart_ptr<I_Table> table, String const& name, unsigned short flags,
                                    String const& method) {
    return CreateWith(*table, name, kTypeMoney, flags, {IfGiven<Prop_MethodSql>(method)});
}

smart_ptr<I_Field> CreateFloatField(smart_ptr<I_Table> table, String const& name, unsigned short flags,
                                    String const& method, unsigned short precision, unsigned short scale) {
    return CreateReal(*table, name, kTypeFloat, flags, method, precision, scale);
}

smart_ptr<I_Field> CreateDoubleField(smart_ptr<I_Table> table, String const& name, unsigned short flags,
                                     String const& method, unsigned short precision, unsigned short scale) {
    return CreateReal(*table, name, kTypeDouble, flags, method, precision, scale);
}

smart_ptr<I_Field> CreateStringField(smart_ptr<I_Table> table, String const& name, unsigned maxLength,
                                     unsigned short flags, String const& method) {
    return CreateSized<Prop_MaxLen>(*table, name, kTypeString, maxLength, flags, method);
}

smart_ptr<I_Field> CreateVarCharField(smart_ptr<I_Table> table, String const& name, unsigned maxLength,
                                      unsigned short flags, String const& method) {
    return CreateSized<Prop_MaxLen>(*table, name, kTypeVarChar, maxLength, flags, method);
}

smart_ptr<I_Field> CreateVarBinaryField(smart_ptr<I_Table> table, String const& name, unsigned maxLength,
                                        unsigned short flags, String const& method) {
    return CreateSized<Prop_MaxLen>(*table, name, kTypeVarBinary, maxLength, flags, method);
}

smart_ptr<I_Field> CreateTextField(smart_ptr<I_Table> table, String const& name, unsigned segmentSize,
                                   unsigned short flags, String const& method) {
    return CreateSized<Prop_SegmentSize>(*table, name, kTypeText, segmentSize, flags, method);
}

smart_ptr<I_Field> CreateBLOBField(smart_ptr<I_Table> table, String const& name, unsigned segmentSize,
                                   unsigned short flags) {
    return CreateSized<Prop_SegmentSize>(*table, name, kTypeBLOB, segmentSize, flags);
}

smart_ptr<I_Field> CreatePictureField(smart_ptr<I_Table> table, String const& name, unsigned segmentSize,
                                      unsigned short flags) {
    return CreateSized<Prop_SegmentSize>(*table, name, kTypePicture, segmentSize, flags);
}

smart_ptr<I_Field> CreateObjectPtr(smart_ptr<I_Table> table, String const& name, smart_ptr<I_Table> target,
                                   EOnDeletion onDeletion, unsigned short flags, String const& linkName) {
    return CreateWith(
        *table, name, kTypeObjectPtr, flags,
        {make_smart<Prop_Target>(target), make_smart<Prop_OnDeletion>(onDeletion), IfGiven<Prop_LinkName>(linkName)});
}

smart_ptr<I_Field> CreateEnumField(smart_ptr<I_Table> table, String const& name, smart_ptr<I_Type_Enumerated> type,
                                   unsigned short flags) {
    return CreateWith(*table, name, GetEnumValueType(type.get()), flags, {make_smart<Prop_EnumType>(type)});
}

smart_ptr<I_Field> CreateVariantField(smart_ptr<I_Table> table, String const& name, unsigned short flags) {
    return table->CreateField(name, kTypeVariant, flags, nullptr);
}

smart_ptr<I_Field> CreateArrayField(smart_ptr<I_Table> table, String const& name, unsigned itemType, unsigned itemCount,
                                    unsigned short flags) {
    return CreateWith(*table, name, kTypeArray, flags,
                      {make_smart<Prop_ArrayItemType>(itemType), make_smart<Prop_ArrayItemCount>(itemCount)});
}

smart_ptr<I_Type_Enumerated> CreateEnumType(smart_ptr<I_Database> database, String const& name,
                                            smart_ptr<ArrayOfStrings> valueNames, unsigned short maxValue) {
    smart_ptr<I_Type> const type = database->createType(name, vcEnumeratedType);
    smart_ptr<I_Type_Enumerated> enumerated = query<I_Type_Enumerated>(type);
    if (!enumerated) return nullptr;

    try {
        enumerated->put_MaxValue(maxValue);
        if (valueNames) {
            for (String const& valueName : *valueNames) enumerated->AddValue(valueName);
        }
    } catch (...) {
        database->dropType(type);
        throw;
    }
    return enumerated;
}

}  // namespace qmx
