#include "kestrimor_bindings/schema/KeyValue.h"

#include "kestrimor_bindings/database/Database.h"
#include "kestrimor_bindings/frame/diagnose.h"
#include "kestrimor_bindings/frame/engine_member.h"
#include "kestrimor_bindings/sql/parameters.h"
#include "quor/builtins/collections/List.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor::kestrimor {
namespace {

using qmx::I_KeyValue;
using qmx::I_Value_Ptr;

template <auto Member>
constexpr auto engine = engine_member<&KeyValue::getKeyValuePtr, Member>;

/// A Value as the key of a pair that is stored.
class NewKey : public Value {
public:
    using Value::Value;
    static bool accept(Any const& value, Any& out) {
        check_moment(value);
        return internal::try_cast<Value>(value, out);
    }
};

template <auto Member>
void store_by_value(KeyValue const& self, NewKey const& key, SqlValue const& value) {
    (self.pointer().get()->*Member)(key.pointer(), value.pointer());
}

template <auto Member>
void store_by_text(KeyValue const& self, qmx::String const& key, SqlValue const& value) {
    (self.pointer().get()->*Member)(key, value.pointer());
}

// The engine has each operation twice: with a value for its key, and with a text. The value form comes first, so a key
// that is neither a Value nor a String is made into a value.

template <class R, R (I_KeyValue::*ByValue)(I_Value_Ptr), R (I_KeyValue::*ByText)(qmx::String const&)>
void declare_reading(internal::class_builder& c, char const* name, internal::description::text doc) {
    c.method<engine<ByValue>>(name, "self, key").doc(doc);
    c.method<engine<ByText>>(name, "self, key").doc(doc);
}

template <void (I_KeyValue::*ByValue)(I_Value_Ptr, I_Value_Ptr),
          void (I_KeyValue::*ByText)(qmx::String const&, I_Value_Ptr)>
void declare_storing(internal::class_builder& c, char const* name, internal::description::text doc) {
    c.method<&store_by_value<ByValue>>(name, "self, key, value").doc(doc);
    c.method<&store_by_text<ByText>>(name, "self, key, value").doc(doc);
}

List<FIELD_TYPE> key_structure(KeyValue const& self) {
    List<FIELD_TYPE> types;
    if (auto const codes = self.pointer()->get_KeyStructure()) {
        for (unsigned int const code : *codes) types.appendUnsafe(FIELD_TYPE(field_type{code}));
    }
    return types;
}

void define_methods(internal::class_builder& c) {
    declare_reading<bool, &I_KeyValue::Delete, &I_KeyValue::Delete>(
        c, "delete", "DELETE the KEY-VALUE pair specified by the inKey.");
    declare_diagnose<KeyValue, &I_KeyValue::Diagnose>(c).doc("Performs diagnose of the KeyValue.");
    declare_reading<I_Value_Ptr, &I_KeyValue::Get, &I_KeyValue::Get>(c, "get",
                                                                     "Returns VALUE associated with the given inKey.");
    declare_storing<&I_KeyValue::Insert, &I_KeyValue::Insert>(c, "insert",
                                                              "INSERT KEY-VALUE pair into KeyValue store.");
    c.method<engine<&I_KeyValue::MakeNewKeyByStructure>>("makeNewKeyByStructure")
        .doc("Creates a new I_Value following KeyStructure rules.");
    declare_storing<&I_KeyValue::Update, &I_KeyValue::Update>(c, "update", "UPDATE VALUE for KEY in KeyValue store.");
    declare_storing<&I_KeyValue::Upsert, &I_KeyValue::Upsert>(
        c, "upsert", "INSERT KEY-VALUE pair or UPDATE VALUE for KEY in KeyValue store if KEY exist.");
}

void define_properties(internal::class_builder& c) {
    c.property<engine<&I_KeyValue::get_Name>>("name").overrides<I_HasName>();
    c.property<engine<&I_KeyValue::get_Compressed>, engine<&I_KeyValue::put_Compressed>>("compressed")
        .doc("TRUE if the KeyValue must use compression for its data.");
    c.property<engine<&I_KeyValue::get_Database>>("database").doc("Database to which belongs this KeyValue object.");
    c.property<engine<&I_KeyValue::get_Id>>("id").doc("Unique ID of this KeyValue object.");
    c.property<engine<&I_KeyValue::get_IsTemporary>>("isTemporary").doc("TRUE if the KeyValue is temporary.");
    c.property<&key_structure>("keyStructure").doc("Array of allowed Field Types.");
    c.property<engine<&I_KeyValue::get_Kind>>("kind").doc("Kind of a KeyValue object.");
    c.property<engine<&I_KeyValue::get_PairCount>>("pairCount").doc("Count of KEY-VALUE pairs in this store.");
}

void define_class(internal::class_builder& c) {
    c.abstract().parent_module(kModule).extends<I_HasName, I_RuntimeOnly>().fields(KeyValue::$_keyvalue);
    c.abstract_method(Any::$__init__).doc("A database gives its key-value stores, as in db.keyValue(\"settings\").");
    define_methods(c);
    define_properties(c);
}

internal::class_registration const registrations[] = {internal::class_registration(KEYVALUE_ATTRIBUTES::definition),
                                                      internal::class_registration(KEYVALUE_KIND::definition),
                                                      internal::class_registration(KeyValue::definition)};

}  // namespace

constinit internal::native_class KeyValue::definition{kCast, {.name = "KeyValue", .define = define_class}};

}  // namespace quor::kestrimor
