/*
 * Packs the arguments of link and foreign key operations into property containers, one property
 * for each argument, by way of `MakeProperties`. The option classes supply the names, except for
 * the four plain numbers of a binary link, which are named here. The foreign key functions only
 * forward to the link functions.
 */
#include "QMX/publ/Properties/SchemaProperties.h"

#include "QMX/publ/Properties/PropertyContainer.h"

namespace qmx {

smart_ptr<I_PropertyContainer> Create_Link_On_Value_Properties(smart_ptr<I_Field> key, smart_ptr<I_Field> pointer,
                                                               EOnDeletion onDeletion, EOnUpdate onUpdate) {
    // A null `key` or `pointer` still yields its property, holding a null object: `MakeProperties`
    // leaves out empty holders, not properties with an empty value.
    return MakeProperties({make_smart<Prop_Key>(key), make_smart<Prop_Ptr>(pointer),
                           make_smart<Prop_OnDeletion>(onDeletion), make_smart<Prop_OnUpdate>(onUpdate)});
}

smart_ptr<I_PropertyContainer> Create_Link_On_Values_N_Properties(smart_ptr<ArrayOfFields> keys,
                                                                  smart_ptr<ArrayOfFields> pointers,
                                                                  EOnDeletion onDeletion, EOnUpdate onUpdate) {
    return MakeProperties({make_smart<Prop_RDB_Keys>(keys), make_smart<Prop_RDB_Ptrs>(pointers),
                           make_smart<Prop_OnDeletion>(onDeletion), make_smart<Prop_OnUpdate>(onUpdate)});
}

smart_ptr<I_PropertyContainer> Create_ForeignKey_Properties(smart_ptr<I_Field> key, smart_ptr<I_Field> pointer,
                                                            EOnDeletion onDeletion, EOnUpdate onUpdate) {
    // The overload decides the names in the container: single fields give "Key" and "Ptr", arrays
    // give "Keys" and "Ptrs".
    return Create_Link_On_Value_Properties(std::move(key), std::move(pointer), onDeletion, onUpdate);
}

smart_ptr<I_PropertyContainer> Create_ForeignKey_Properties(smart_ptr<ArrayOfFields> keys,
                                                            smart_ptr<ArrayOfFields> pointers, EOnDeletion onDeletion,
                                                            EOnUpdate onUpdate) {
    return Create_Link_On_Values_N_Properties(std::move(keys), std::move(pointers), onDeletion, onUpdate);
}

smart_ptr<I_PropertyContainer> Create_Binary_Link_Properties(smart_ptr<I_Table> left, smart_ptr<I_Table> right,
                                                             unsigned short leftType, unsigned short rightType,
                                                             EOnDeletion onDeletion, EStorageType storageType,
                                                             ELinkStorageKind storageKind) {
    // These names must differ by more than case, since a property added under a name already held
    // replaces the earlier one. The `unsigned short` types widen to `int` unchanged: 65535 does
    // not turn negative.
    return MakeProperties({
        make_smart<Prop_LeftTable>(left),
        make_smart<Prop_RightTable>(right),
        make_smart<PropertyLong>("LeftType", leftType),
        make_smart<PropertyLong>("RightType", rightType),
        make_smart<Prop_OnDeletion>(onDeletion),
        make_smart<PropertyLong>("StorageType", storageType),
        make_smart<PropertyLong>("StorageKind", storageKind),
    });
}

}  // namespace qmx
