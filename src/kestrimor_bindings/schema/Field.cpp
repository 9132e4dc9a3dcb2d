#include "kestrimor_bindings/schema/Field.h"

#include <algorithm>
#include <functional>
#include <limits>

#include "kestrimor_bindings/frame/engine_member.h"
#include "kestrimor_bindings/schema/Table.h"
#include "kestrimor_bindings/sql/parameters.h"
#include "kestrimor_bindings/values/to_script.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor::kestrimor {
namespace {

using qmx::I_Field;

template <auto Member>
constexpr auto engine = engine_member<&Field::getFieldPtr, Member>;
template <auto Member>
constexpr auto record = engine_member<&Field::atRecord, Member>;

struct Field_Impl {
    static void assign(Field const& self, Field const& other) {
        qmx::smart_ptr<I_Field> const target = self.pointer(), source = other.pointer();
        // All threads take the turns at two tables in the same order.
        bool const is_target_first = std::less{}(table_of(*target), table_of(*source));
        at_record const first(is_target_first ? target : source), second(is_target_first ? source : target);
        target->Assign(source.get());
    }

    static void setValue(Field const& self, SqlValue const& value) {
        auto datum = value.pointer();
        self.atRecord()->SetValue(std::move(datum));
    }

    static String truncatedValue(Field const& self, Integer const& maxLength) {
        auto const limit = std::clamp<int64_t>(maxLength.value(), 0, std::numeric_limits<int>::max());
        at_record const field = self.atRecord();
        qmx::I_Value_Ptr const value = field->get_Value();
        return value ? value->get_String(static_cast<int>(limit)) : qmx::String();
    }

    static Any value(Field const& self) {
        auto field = self.atRecord();
        qmx::I_Value_Ptr value = field->get_Value();
        if (value && value->get_Type() == qmx::kTypeJSON) {
            value = value->Clone(true);
            field.end();  // A text that is no JSON gives an Error.
        }
        return to_script_value(value.get());
    }

    static Value bufferValue(Field const& self, qmx::EValueAccess access) {
        return Value(self.pointer()->get_Value(access));
    }

    /// The engine's own object, not a copy: the script's setters act on it.
    static Value defaultValue(Field const& self) {
        return Value(qmx::I_Value_Ptr(const_cast<qmx::I_Value*>(self.pointer()->get_DefaultValue().get())));
    }
};

void define_methods(internal::class_builder& c) {
    using Impl = Field_Impl;
    VALUE_ACCESS const for_update(qmx::kAccess_ForUpdate);

    c.method<&Impl::assign>("assign", "self, field").doc("Assign value of a field to this field.");
    c.method<record<&I_Field::AssignDefault>>("assignDefault")
        .doc("Set Value of Field to be equal to default value of Field.");
    c.method<record<&I_Field::IsNull>>("isNull").doc("Returns TRUE if the field value is null.");
    c.method<record<&I_Field::SetBlank>>("setBlank", "self, access_mode")
        .defaults(for_update)
        .doc("Makes nullable field to be null, if a field have default value set field to default.");
    c.method<record<&I_Field::SetIsNull>>("setIsNull", "self, value, access_mode")
        .defaults(for_update)
        .doc("Clears the value of field.");
    c.method<&Impl::setValue>("setValue", "self, value").doc("Assigns a new value to a field.");
    c.method<engine<&I_Field::TypeString>>("typeString", "self, locale")
        .defaults("en_US")
        .doc("The type string of a field.");
    c.method<&Impl::truncatedValue>("truncatedValue", "self, max_length")
        .defaults(128)
        .doc("Returns a string preview of the field value, limited to max_length characters.");
    c.method<&Impl::value>("value").doc("Value of field.");
    c.method<&Impl::bufferValue>("value", "self, access")
        .doc("This method MUST be used when you want to assign a new value before Add/Update record.");
}

void define_properties(internal::class_builder& c) {
    c.property<engine<&I_Field::get_Name>, engine<&I_Field::put_Name>>("name").overrides<I_HasName>();
    c.property<engine<&I_Field::get_DefaultExpression>, engine<&I_Field::put_DefaultExpression>>("defaultExpression")
        .doc("Default expression of the field.");
    c.property<&Field_Impl::defaultValue, engine<&I_Field::put_DefaultValue>>("defaultValue")
        .doc("Default value of the field.");
    c.property<engine<&I_Field::get_Id>>("id").doc("Unique ID of this field.");
    c.property<engine<&I_Field::get_Identity>>("identity").doc("TRUE if the field is auto-incremental");
    c.property<engine<&I_Field::get_IndexHashed>, engine<&I_Field::put_IndexHashed>>("indexHashed")
        .doc("TRUE if index must be hashed.");
    c.property<engine<&I_Field::get_IsDefaultExpressionCorrect>>("isDefaultExpressionCorrect")
        .doc("TRUE if default expression is correct.");
    c.property<record<&I_Field::get_IsDirty>, record<&I_Field::put_IsDirty>>("isDirty").doc("TRUE if value is dirty");
    c.property<engine<&I_Field::get_IsIndexed>, engine<&I_Field::put_IsIndexed>>("isIndexed")
        .doc("TRUE if the field have index.");
    c.property<engine<&I_Field::get_IsMethod>>("isMethod").doc("TRUE if this field is method (calculation field).");
    c.property<engine<&I_Field::get_IsNullable>, engine<&I_Field::put_IsNullable>>("isNullable")
        .doc("TRUE if the field can contain a null value.");
    c.property<engine<&I_Field::get_IsTemporary>>("isTemporary").doc("TRUE if this field has flag temporary.");
    c.property<engine<&I_Field::get_IsUnique>, engine<&I_Field::put_IsUnique>>("isUnique")
        .protects()
        .doc("TRUE if the field must have unique values.");
    c.property<engine<&I_Field::get_MaxLength>, engine<&I_Field::put_MaxLength>>("maxLength")
        .doc("Number of bytes that this field takes in the table.");
    c.property<engine<&I_Field::get_MethodText>, engine<&I_Field::put_MethodText>>("methodText")
        .doc("Expression that calculates the field if isMethod is TRUE.");
    c.property<engine<&I_Field::get_OriginalFieldID>>("originalFieldID")
        .doc("Returns original table's field ID for cursor's field.");
    c.property<engine<&I_Field::get_OriginalTableID>>("originalTableID")
        .doc("Returns original table's ID for cursor's field.");
    c.property<engine<&I_Field::get_RecID>>("recID").doc("RecID of the current record in table.");
    c.property<engine<&I_Field::get_Size>>("size").doc("Size of field in bytes.");
    c.property<engine<&I_Field::get_Table>>("table").doc("Table to which belong this field.");
    c.property<engine<&I_Field::get_Type>>("type").doc("The type of a field.");
}

void define_class(internal::class_builder& c) {
    c.abstract().parent_module(kModule).extends<I_HasName, I_RuntimeOnly>().fields(Field::$_field);
    c.doc("Interface that defines specific API to work with a field in a table.");
    c.abstract_method(Any::$__init__).doc("A table gives its fields, as in table.field(\"title\").");
    define_methods(c);
    define_properties(c);
}

internal::class_registration const registrations[] = {internal::class_registration(FIELD_TYPE::definition),
                                                      internal::class_registration(VALUE_ACCESS::definition),
                                                      internal::class_registration(Field::definition)};

}  // namespace

constinit internal::native_class Field::definition{kCast, {.name = "Field", .define = define_class}};

}  // namespace quor::kestrimor
