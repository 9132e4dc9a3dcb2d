/*
 * Looks up and makes the values of string enumerations. The lookups ask the class, while
 * `make_string_enum_instance` creates an object and fills its two fields directly.
 */
#include "quor/builtins/enums/I_StringEnum.h"

#include "quor/builtins/enums/I_OpenStringEnum.h"
#include "quor/builtins/enums/class_services.h"
#include "quor/core/object/object_value_instance.h"

namespace quor {

Option<I_StringEnum> I_StringEnum::tryFromString(String const& text, Class_Generic const& enumeration) {
    return internal::try_lookup(enumeration, $tryFromString, text);
}

I_Sequence<String> I_StringEnum::labels(Class_Generic const& enumeration) {
    return internal::class_list_of(enumeration, $$labels);
}

I_Sequence<I_StringEnum> I_StringEnum::values(Class_Generic const& enumeration) {
    return internal::class_list_of(enumeration, $$values);
}

String I_StringEnum::label() const { return $_label.raw(*this).asOr<String>(); }

I_OpenStringEnum I_OpenStringEnum::fromString(String const& text, Class_Generic const& enumeration) {
    return internal::find_or_create(enumeration, $fromString, text);
}

Any internal::make_string_enum_instance(Class_Generic const& enumeration, String const& text) {
    // The text may itself be a value of a string enumeration, since one is accepted as a String.
    // Reducing it first keeps such a value out of the fields.
    String const plain = text.toString();
    Any value = object_value_instance::create(enumeration);
    I_StringEnum::$_value.store(value, plain);
    I_StringEnum::$_label.store(value, plain);
    return value;
}

// A lookup that fails looks like a miss, so it also ends in a new value. Repeated misses for one
// text give separate objects, which are equal by text but not identical.
Any internal::make_string_enum_item(Class_Generic const& enumeration, String const& text) {
    Any constant = I_StringEnum::tryFromString(text, enumeration);
    return constant ? constant : make_string_enum_instance(enumeration, text);
}

}  // namespace quor
