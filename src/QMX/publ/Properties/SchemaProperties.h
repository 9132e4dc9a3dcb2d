#pragma once

#include <concepts>

#include "QMX/publ/Properties/Properties.h"
#include "qmx_engine_interfaces/I_Field.h"
#include "qmx_engine_interfaces/I_Table.h"
#include "qmx_engine_interfaces/I_Type_Enumerated.h"
#include "qmx_engine_interfaces/engine_enumerations.h"
#include "qmx_engine_interfaces/forward.h"

// The options of the engine's schema operations: properties whose class fixes their name. The engine
// finds them by that name.

namespace qmx {

/// An option that is a number or an enumerator, kept in 32 bits.
template <details::UCharLiteral kName, class Number>
class NumberOption : public PropertyLong {
public:
    explicit NumberOption(Number value) : PropertyLong(kName.units, static_cast<int>(value)) {}
};

template <details::UCharLiteral kName>
class TextOption : public PropertyString {
public:
    explicit TextOption(String value) : PropertyString(kName.units, std::move(value)) {}
};

/// An option that refers to an object of one of the `Kinds`, given by pointer or holder.
template <details::UCharLiteral kName, class... Kinds>
class ObjectOption : public PropertyIUnknown {
public:
    template <class Pointer>
        requires(std::convertible_to<Pointer, smart_ptr<Kinds>> || ...)
    explicit ObjectOption(Pointer const& object) : PropertyIUnknown(kName.units, object) {}
};

// Fields.
using Prop_MaxLen = NumberOption<"maxlen", unsigned>;
using Prop_SegmentSize = NumberOption<"segmentSize", unsigned>;
using Prop_ArrayItemCount = NumberOption<"arrayitemcount", unsigned>;
using Prop_ArrayItemType = NumberOption<"arrayitemtype", unsigned>;
using Prop_Precision = NumberOption<"Precision", unsigned short>;
using Prop_Scale = NumberOption<"Scale", unsigned short>;
using Prop_Encoding = TextOption<"Encoding">;
using Prop_LocaleName = TextOption<"LocaleName">;
using Prop_EnumType = ObjectOption<"EnumType", I_Type_Enumerated>;

/// The SQL expression of a computed field.
class Prop_MethodSql : public Prop_Method {
public:
    explicit Prop_MethodSql(String text) : Prop_Method(std::move(text), kSqlExpression) {}
};

// Keys and indexes.
using Prop_IndexType = NumberOption<"IndexType", EIndexType>;
using Prop_PrimaryKey = ObjectOption<"PrimaryKey", I_Field, ArrayOfFields>;
using Prop_Unique = ObjectOption<"Unique", I_Field, ArrayOfFields>;
using Prop_Indexed = ObjectOption<"Index", I_Field, ArrayOfFields>;

// Links.
using Prop_LinkName = TextOption<"LINK_NAME">;
using Prop_OnDeletion = NumberOption<"OnDeletion", EOnDeletion>;
using Prop_OnUpdate = NumberOption<"OnUpdate", EOnUpdate>;
using Prop_Target = ObjectOption<"Target", I_Table>;
using Prop_Key = ObjectOption<"Key", I_Field>;
using Prop_Ptr = ObjectOption<"Ptr", I_Field>;
using Prop_RDB_Keys = ObjectOption<"Keys", ArrayOfFields>;
using Prop_RDB_Ptrs = ObjectOption<"Ptrs", ArrayOfFields>;
using Prop_LeftTable = ObjectOption<"LeftTable", I_Table>;
using Prop_RightTable = ObjectOption<"RightTable", I_Table>;

/// The options of a link between a key field and a field that points to it.
smart_ptr<I_PropertyContainer> Create_Link_On_Value_Properties(smart_ptr<I_Field> key, smart_ptr<I_Field> pointer,
                                                               EOnDeletion onDeletion, EOnUpdate onUpdate);

/// The options of a link between several key fields and as many fields that point to them.
smart_ptr<I_PropertyContainer> Create_Link_On_Values_N_Properties(smart_ptr<ArrayOfFields> keys,
                                                                  smart_ptr<ArrayOfFields> pointers,
                                                                  EOnDeletion onDeletion, EOnUpdate onUpdate);

/// A foreign key is a link on one value or on several.
smart_ptr<I_PropertyContainer> Create_ForeignKey_Properties(smart_ptr<I_Field> key, smart_ptr<I_Field> pointer,
                                                            EOnDeletion onDeletion, EOnUpdate onUpdate);
smart_ptr<I_PropertyContainer> Create_ForeignKey_Properties(smart_ptr<ArrayOfFields> keys,
                                                            smart_ptr<ArrayOfFields> pointers, EOnDeletion onDeletion,
                                                            EOnUpdate onUpdate);

/// The options of a link that keeps pairs of records of two tables.
smart_ptr<I_PropertyContainer> Create_Binary_Link_Properties(smart_ptr<I_Table> left, smart_ptr<I_Table> right,
                                                             unsigned short leftType, unsigned short rightType,
                                                             EOnDeletion onDeletion, EStorageType storageType,
                                                             ELinkStorageKind storageKind);

}  // namespace qmx
