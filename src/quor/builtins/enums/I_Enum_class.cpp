/*
 * Describes to scripts the classes of the three integer enumeration interfaces. The definitions at
 * the end tie each cast rule to a function that fills a `class_builder`. Flags and open
 * enumerations share `define_unbounded`, which extends `I_Enum` and so builds on what
 * `define_enum` declares. The lookups registered here are defaults that find nothing or give an
 * Error; real answers come from a class that overrides them.
 */
#include "quor/builtins/enums/I_Flags.h"
#include "quor/builtins/enums/I_OpenEnum.h"
#include "quor/builtins/enums/class_services.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/object/object_value_enum_value.h"

namespace quor {
namespace {

using namespace internal;

struct I_Enum_Impl {
    template <class Key>
    static Option<I_Enum> find_nothing(Key const&) {
        return {};
    }

    // The number is tried first, so a value that casts to both types is looked up by number. Both
    // lookups go through `enumeration`, so an override in that class answers and not the default
    // above. If a class has Read = 1, both 1 and "Read" can lead to the same constant.
    static Option<I_Enum> tryFrom(Any const& value, Class<I_Enum> const& enumeration) {
        if (Integer const number = Integer::cast(value)) return I_Enum::tryFromValue(number.value(), enumeration);
        if (String const name = String::cast(value)) return I_Enum::tryFromName(name, enumeration);
        return {};
    }

    static String name(I_Enum const& self) {
        auto const* value = object_value_enum_value::of(self);
        return value ? value->name() : String();
    }

    // An Error and not an empty answer: the caller expects a value for every number, so there is
    // no miss to report.
    template <class Interface>
    static Result<Interface> fromValue(Integer const&) {
        return Error::notImplemented();
    }
};

void define_enum(class_builder& c) {
    c.abstract().extends<Integer, I_HasName>().doc("Interface for enum values.");
    c.abstract_method<I_Enum>(Any::$__init__, "( value: Integer | String ) -> I_Enum").independent();

    c.method<&I_Enum_Impl::find_nothing<Integer>>(I_Enum::$tryFromValue, "value")
        .independent()
        .doc("Try to find an enum constant by its name.");
    c.method<&I_Enum_Impl::find_nothing<String>>(I_Enum::$tryFromName, "name")
        .independent()
        .doc("Try to find an enum constant by its value.");
    declare_cloning<I_Enum, Integer>(c);
    c.method<&I_Enum_Impl::tryFrom>(Any::$__tryFrom__).independent().overrides<Integer>();

    c.property<&I_Enum_Impl::name>(I_HasName::$$name).overrides<I_HasName>();
    declare_constant_lists<I_Enum>(c);
    // Kept out of `declare_constant_lists`, which string enumerations use as well: those have
    // labels and values but no names.
    c.property<&list_nothing<String>>(I_Enum::$$names).doc("Names of the enum values.");
}

template <class Interface>
void define_unbounded(class_builder& c, char const* doc) {
    c.abstract().extends<I_Enum>().doc(doc);
    c.abstract_method<Interface>(Any::$__init__, "( value: Integer )").independent();
    c.method<&I_Enum_Impl::fromValue<Interface>>(Interface::$fromValue, "value")
        .independent()
        .importance(kImportanceSecondary)
        .doc("Tries to find a constant by its value or creates new.");
    declare_cloning<Interface, I_Enum>(c);
}

void define_flags(class_builder& c) {
    define_unbounded<I_Flags>(c, "Interface for working with bit flags, extending I_Enum.");
}

void define_open_enum(class_builder& c) { define_unbounded<I_OpenEnum>(c, "Interface for open enum values."); }

}  // namespace

// `constinit` has these built at compile time, so code that runs during static initialisation of
// another file finds them ready.
constinit native_class I_Enum::definition{kCast, {.name = "I_Enum", .define = define_enum}};
constinit native_class I_Flags::definition{kCast, {.name = "I_Flags", .define = define_flags}};
constinit native_class I_OpenEnum::definition{kCast, {.name = "I_OpenEnum", .define = define_open_enum}};

}  // namespace quor
