#include "quor/core/class/Field.h"

#include <algorithm>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/objects/notification.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/class/object_value_class.h"

namespace quor {
namespace {

using namespace internal;

void assign(Field const& field, fixed_field_key const& slot, meta_property_untyped property, Any const& value) {
    slot.store(field, value);
    property_changed(field, property);
}

void assign_type(Field const& field, Any const& type) { assign(field, Field::$_type, "type", type); }

void assign_initializer(Field const& field, Any const& function) {
    assign(field, Field::$_initializer, "initializer", function);
}

void assign_initial_value(Field const& field, Any const& value) {
    assign(field, Field::$_initial_value, "initialValue", value);
}

void assign_fixed_index(Field const& field, Any const& index) {
    assign(field, Field::$_fixed_index, "fixedIndex", index);
}

}  // namespace

Field::Field() : annotated_handle(unchecked, definition.allocate()) {}

String Field::doc() const { return $_doc.raw(*this).asOr<String>(); }
void Field::setDoc(String const& doc) const { assign(*this, $_doc, "doc", doc); }

Option<Type> Field::type() const {
    Any const declared = $_type.raw(*this);
    Option<Type> resolved = resolve_declared_type(declared);
    if (declared.is(object_kind::string) || I_Callable<Type>::cast(declared)) setFieldValue($_type, resolved);
    return resolved;
}

void Field::setType(Type const& type) const { assign_type(*this, type); }
void Field::setType(String const& text) const { assign_type(*this, text); }
void Field::setType(I_Callable<Type> const& function) const { assign_type(*this, function); }
void Field::resetType() const { assign_type(*this, {}); }

Option<Union<I_Cloneable, I_Immutable>> Field::initialValue() const {
    Any value = $_initial_value.raw(*this);
    return {unchecked, value.is(object_kind::none) ? Any() : std::move(value)};
}

void Field::setInitialValue(Union<I_Cloneable, I_Immutable> const& value) const { assign_initial_value(*this, value); }
void Field::resetInitialValue() const { assign_initial_value(*this, {}); }

Option<I_Callable_Generic> Field::initializer() const { return $_initializer.raw(*this).as<I_Callable_Generic>(); }
void Field::setInitializer(I_Callable_Generic const& initializer) const { assign_initializer(*this, initializer); }
void Field::resetInitializer() const { assign_initializer(*this, {}); }

Option<Integer> Field::fixedIndex() const { return $_fixed_index.raw(*this).as<Integer>(); }
void Field::setFixedIndex(Integer const& index) const { assign_fixed_index(*this, index); }
void Field::resetFixedIndex() const { assign_fixed_index(*this, {}); }

bool Field::isIndexed() const { return $_indexed.raw(*this).isTrue(); }
bool Field::isLocal() const { return $_local.raw(*this).isTrue(); }
bool Field::isPersistent() const { return $_persistent.raw(*this).isTrue(); }
bool Field::isVersioned() const { return $_versioned.raw(*this).isTrue(); }
void Field::setIndexed(bool value) const { assign(*this, $_indexed, "indexed", value); }
void Field::setLocal(bool value) const { assign(*this, $_local, "local", value); }
void Field::setPersistent(bool value) const { assign(*this, $_persistent, "persistent", value); }
void Field::setVersioned(bool value) const { assign(*this, $_versioned, "versioned", value); }

Field internal::describe_field(object_value_class const& cls, uint32_t slot) {
    fields_initialization const& start = cls.fields_initialization_info();
    field_info const& record = cls.members().fields.at(slot);

    Field const field;
    Field::$_type.store(field, cls.field_type(slot));
    Field::$_doc.store(field, record.doc);
    Field::$_persistent.store(field, record.is_persistent);
    Field::$_local.store(field, record.is_local);
    Field::$_versioned.store(field, record.is_versioned);
    Field::$_indexed.store(field, record.is_indexed);
    Field::$_initial_value.store(field, start.initial_values.at(slot));
    if (auto const entry = std::ranges::find(start.initializers, slot, &field_initializer::index);
        entry != start.initializers.end())
        Field::$_initializer.store(field, entry->initializer);
    for (auto const& [name, value] : record.annotations) field.setAnnotation(name, value);
    return field;
}

}  // namespace quor
