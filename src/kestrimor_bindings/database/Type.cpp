#include "kestrimor_bindings/database/Type.h"

#include "kestrimor_bindings/database/Database.h"
#include "kestrimor_bindings/frame/engine_member.h"
#include "quor/builtins/collections/List.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor::kestrimor {
namespace {

using qmx::I_Type;

template <auto Member>
constexpr auto engine = engine_member<&Type::getTypePtr, Member>;

List<Type> derived_types(Type const& self) {
    List<Type> list;
    auto const type = self.pointer();
    for (unsigned short index = 0, count = type->get_DerivedTypeCount(); index < count; ++index) {
        if (auto derived = type->get_DerivedType(index)) list.appendUnsafe(Type(std::move(derived)));
    }
    return list;
}

void define_class(internal::class_builder& c) {
    c.parent_module(kModule).abstract().extends<I_HasName, I_RuntimeOnly>().fields(Type::$_type);
    c.abstract_method(Any::$__init__).doc("A database gives its types, as in db.createType(\"money\", category).");

    c.method<engine<&I_Type::registerBaseType>>("registerBaseType").doc("Derives this type from the given one.");
    c.method<engine<&I_Type::registerDerivedType>>("registerDerivedType").doc("Derives the given type from this one.");
    c.method<engine<&I_Type::unregisterDerivedType>>("unregisterDerivedType")
        .doc("Ends the derivation of the given type from this one.");

    c.property<engine<&I_Type::get_Name>, engine<&I_Type::put_Name>>("name").overrides<I_HasName>();
    c.property<engine<&I_Type::get_BaseType>>("baseType")
        .doc("Type from which this one derives: never None, but a missing one fails when it is used.");
    c.property<engine<&I_Type::get_Category>>("category").doc("Kind of the type's values.");
    c.property<engine<&I_Type::get_Database>>("database").doc("The type is registered to particular db.");
    c.property<engine<&I_Type::get_DefaultValue>, engine<&I_Type::put_DefaultValue>>("defaultValue")
        .doc("Default value.");
    c.property<&derived_types>("derivedTypes").doc("Types that derive from this one.");
    c.property<engine<&I_Type::get_Id>>("id").doc("ID of this type.");
    c.property<engine<&I_Type::get_IsFinal>, engine<&I_Type::put_IsFinal>>("isFinal").doc(
        "TRUE if no more types can derive from this one.");
    c.property<engine<&I_Type::get_IsInstantiable>, engine<&I_Type::put_IsInstantiable>>("isInstantiable")
        .doc("FALSE marks a type that only serves as a base for others.");
    c.property<engine<&I_Type::get_IsRemote>>("isRemote")
        .doc("TRUE if this custom type object belongs to the remote Database.");
    c.property<engine<&I_Type::get_MaxChars>>("maxChars").doc("Defined length.");
    c.property<engine<&I_Type::get_Timestamp>>("timestamp").doc("Any changes to the type increase its timestamp.");
}

internal::class_registration const registrations[] = {internal::class_registration(TYPE_CATEGORY::definition),
                                                      internal::class_registration(Type::definition)};

}  // namespace

constinit internal::native_class Type::definition{kCast, {.name = "Type", .define = define_class}};

}  // namespace quor::kestrimor
