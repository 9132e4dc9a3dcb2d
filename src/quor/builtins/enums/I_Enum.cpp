/*
 * Finds, makes and casts the values of integer enumerations. The static lookups of `I_Enum` ask
 * the class's own methods and properties, while the casts read its table of constants directly.
 * Both casts run through `cast_by_number` and differ only in the converter they pass:
 * `find_constant` gives up on an unknown number, `make_enum_instance` makes an unnamed value for
 * it.
 */
#include "quor/builtins/enums/I_Enum.h"

#include "quor/builtins/enums/I_Flags.h"
#include "quor/builtins/enums/I_OpenEnum.h"
#include "quor/builtins/enums/class_services.h"
#include "quor/builtins/enums/enum_table.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/object/object_value_enum_value.h"
#include "quor/core/type/type_makers.h"

namespace quor {

Option<I_Enum> I_Enum::tryFromValue(int64_t number, Class_Generic const& enumeration) {
    return internal::try_lookup(enumeration, $tryFromValue, number);
}

Option<I_Enum> I_Enum::tryFromName(String const& name, Class_Generic const& enumeration) {
    return internal::try_lookup(enumeration, $tryFromName, name);
}

I_Sequence<String> I_Enum::labels(Class_Generic const& enumeration) {
    return internal::class_list_of(enumeration, $$labels);
}
I_Sequence<String> I_Enum::names(Class_Generic const& enumeration) {
    return internal::class_list_of(enumeration, $$names);
}
I_Sequence<I_Enum> I_Enum::values(Class_Generic const& enumeration) {
    return internal::class_list_of(enumeration, $$values);
}

bool I_Enum::is_enum_value(Any const& value) noexcept {
    return internal::object_value_enum_value::of(value) != nullptr;
}

namespace internal {
namespace {

// Compares classes by identity, so a value whose class derives from `enumeration` does not count.
bool is_value_of(Any const& value, Class_Generic const& enumeration) noexcept {
    auto const* candidate = object_value_enum_value::of(value);
    return candidate && &candidate->class_value() == enumeration.get();
}

// A class without a table answers as it does for an unknown number, with an empty handle.
Any find_constant(Class_Generic const& enumeration, int64_t number) noexcept {
    enum_table const* table = class_object(enumeration).enum_values();
    return table ? table->find(number) : Any();
}

/// The first of the value and its prototypes that belongs to the class, or whose number `convert` takes.
Any cast_by_number(Any const& value, Class_Generic const& enumeration, Any (*convert)(Class_Generic const&, int64_t)) {
    // Membership is tested before the number, so an unnamed value of the class comes back as the
    // same object. By number alone, `find_constant` would miss it and `make_enum_instance` would
    // make a second one. With the constants 1 and 2, a plain 2 gives the constant; a plain 3 gives
    // an unnamed value in the open cast, but in the closed one the walk goes on to the next
    // prototype.
    for (prototype_walk walk(value); walk; walk.next()) {
        if (is_value_of(*walk, enumeration)) return *walk;
        if (auto const* integer = walk->object_if<object_value_integer_base>())
            if (Any converted = convert(enumeration, integer->to_int64())) return converted;
    }
    return {};
}

}  // namespace

// Constants are reused, but each call with a number that has none makes another object. Two
// unnamed values with the same number are therefore not identical.
Any make_enum_instance(Class_Generic const& enumeration, int64_t number) {
    if (Any constant = find_constant(enumeration, number)) return constant;

    // The value counts no reference to its class, which need not be a generated one.
    object_value_class& cls = class_object(enumeration);
    // Otherwise the class could go away while the value still points to it. The price is that such
    // a class is never released once it has made an unnamed value.
    if (!cls.is_static()) cls.keep_for_ever();
    return make_object<object_value_enum_value>(&cls, number, String(), String());
}

Any enum_cast(Any const& value, Class_Generic const& enumeration) {
    return cast_by_number(value, enumeration, find_constant);
}

Any open_enum_cast(Any const& value, Class_Generic const& enumeration) {
    return cast_by_number(value, enumeration, make_enum_instance);
}

Type enum_type(Class_Generic const& enumeration) {
    // The closure copies the handle, so the test does not depend on the caller's reference. A
    // plain integer fails it, even one that a constant has.
    return make_class_type(
        enumeration, closure([enumeration](Any const& value) { return is_value_of(unwrap(value), enumeration); }));
}

template <class Self, builtin_class Bit>
Option<Self> unbounded_enum<Self, Bit>::tryFromValue(int64_t number, Class_Generic const& enumeration) {
    return I_Enum::tryFromValue(number, enumeration).template as<Self>();
}

template <class Self, builtin_class Bit>
Option<Self> unbounded_enum<Self, Bit>::tryFromName(String const& name, Class_Generic const& enumeration) {
    return I_Enum::tryFromName(name, enumeration).template as<Self>();
}

template <class Self, builtin_class Bit>
Self unbounded_enum<Self, Bit>::fromValue(int64_t number, Class_Generic const& enumeration) {
    return find_or_create(enumeration, $fromValue, number);
}

template <class Self, builtin_class Bit>
Self unbounded_enum<Self, Bit>::cast(Any const& value) {
    // This rule leaves out the `bit` that `kCast` has, so the mark on the class is not enough here
    // and `is_own_value` decides.
    return as_handle<Self>(cast_by_rule(value, {.test = is_own_value}));
}

template <class Self, builtin_class Bit>
bool unbounded_enum<Self, Bit>::is_own_value(Any const& value) noexcept {
    auto const* candidate = object_value_enum_value::of(value);
    return candidate && candidate->class_value().has(Bit);
}

// The member templates are defined in this file alone, so these lines make them available to the
// linker. Another interface built on `unbounded_enum` needs a line here too.
template class unbounded_enum<I_Flags, builtin_class::I_Flags>;
template class unbounded_enum<I_OpenEnum, builtin_class::I_OpenEnum>;

}  // namespace internal
}  // namespace quor
