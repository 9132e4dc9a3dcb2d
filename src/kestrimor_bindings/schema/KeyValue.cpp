#include "kestrimor_bindings/schema/KeyValue.h"

#include "kestrimor_bindings/database/Database.h"
#include "kestrimor_bindings/frame/diagnose.h"
#include "kestrimor_bindings/frame/engine_member.h"
#include "kestrimor_bindings/values/Value.h"
#include "quor/builtins/collections/List.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor::kestrimor {
namespace {

using qmx::I_KeyValue;
using qmx::I_Value_Ptr;

template <auto Member>
constexpr auto engine = engine_member<&KeyValue::getKeyValuePtr, Member>;

/// The shape of an operation that the engine has twice: with a value for its key, and with a text.
template <class R, class... Rest>
struct keyed_operation {
    /// The value form comes first, so a key that is neither a Value nor a String is made into a value.
    template <R (I_KeyValue::*ByValue)(I_Value_Ptr, Rest...), R (I_KeyValue::*ByText)(qmx::String const&, Rest...)>
    static void declare(internal::class_builder& c, char const* name, internal::description::text doc) {
        char const* const signature = sizeof...(Rest) == 0 ? "self, key" : "self, key, value";
        c.method<engine<ByValue>>(name, signature).doc(doc);
        c.method<engine<ByText>>(name, signature).doc(doc);
    }
};

List<FIELD_TYPE> key_structure(KeyValue const& self) {
    List<FIELD_TYPE> types;
    if (auto const codes = self.pointer()->get_KeyStructure()) {
        for (unsigned int const code : *codes) types.appendUnsafe(FIELD_TYPE(field_type{code}));
    }
    return types;
}

void define_methods(internal::class_builder& c) {
    using Erase = keyed_operation<bool>;
    using Read = keyed_operation<I_Value_Ptr>;
    using Write = keyed_operation<void, I_Value_Ptr>;

    Erase::declare<&I_KeyValue::Delete, &I_KeyValue::Delete>(c, "delete",
                                                             "DELETE the KEY-VALUE pair specified by the inKey.");
    declare_diagnose<KeyValue, &I_KeyValue::Diagnose>(c).doc("Performs diagnose of the KeyValue.");
    Read::declare<&I_KeyValue::Get, &I_KeyValue::Get>(c, "get", "Returns VALUE associated with the given inKey.");
    Write::declare<&I_KeyValue::Insert, &I_KeyValue::Insert>(c, "insert", "INSERT KEY-VALUE pair into KeyValue store.");
    c.method<engine<&I_KeyValue::MakeNewKeyByStructure>>("makeNewKeyByStructure")
        .doc("Creates a new I_Value following KeyStructure rules.");
    Write::declare<&I_KeyValue::Update, &I_KeyValue::Update>(c, "update", "UPDATE VALUE for KEY in KeyValue store.");
    Write::declare<&I_KeyValue::Upsert, &I_KeyValue::Upsert>(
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
