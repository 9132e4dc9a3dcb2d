/*
 * Describes to scripts the classes of the closed and the open string enumeration interfaces. Text
 * comes in through `tryFrom`, which passes it to the class's own `tryFromString`, and goes out
 * through `toString`, which reads the `_value` field. Comparison works on that text, and the hash
 * is the one strings use. The default lookups find nothing or give an Error until a class
 * overrides them.
 */
#include "quor/builtins/enums/I_OpenStringEnum.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/enums/class_services.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/text/script/String_Impl.h"

namespace quor {
namespace {

using namespace internal;

struct I_StringEnum_Impl {
    // A value of another string enumeration also casts to a String, so its text is looked up here.
    // A value that is no text is a miss, not an Error.
    static Option<I_StringEnum> tryFrom(Any const& value, Class<I_StringEnum> const& enumeration) {
        String const text = String::cast(value);
        return text ? I_StringEnum::tryFromString(text, enumeration) : Option<I_StringEnum>();
    }

    static Option<I_StringEnum> tryFromString(String const&) { return {}; }
    // An Error where `tryFromString` reports a miss, because an open enumeration is expected to
    // have a value for every text.
    static Result<I_OpenStringEnum> fromString(String const&) { return Error::notImplemented(); }

    // Both sides are reduced to plain strings before they are compared, so a value with the text
    // "a" equals the string "a" and a value of another enumeration with that text. Anything that
    // is no text is compared by identity.
    static Ordering compare(I_StringEnum const& self, Any const& other) {
        String const text = String::cast(other);
        return Ordering(text ? compare_objects_value(self.toString(), text.toString())
                             : compare_identities(self, unwrap(other)));
    }
};

void define_string_enum(class_builder& c) {
    c.abstract().extends<String>().doc("Interface for string enum values.");
    c.abstract_method<I_StringEnum>(Any::$__init__, "( value: String )").independent();
    c.method<&I_StringEnum_Impl::tryFrom>(Any::$__tryFrom__).independent();
    c.method<&I_StringEnum_Impl::tryFromString>(I_StringEnum::$tryFromString, "value")
        .independent()
        .doc("Try to find an enum constant by its value.");
    c.method<&I_StringEnum_Impl::compare>(Any::$__compare__).overrides<String>();
    declare_cloning<I_StringEnum, String>(c);
    c.method(String::$toString).get(I_StringEnum::$_value).overrides<String>();

    declare_constant_lists<I_StringEnum>(c);
    // Declared in the order of the numbers that the header fixes: `_value` is 0 and `_label` is 1.
    c.field(I_StringEnum::$_value).persistent();
    c.field(I_StringEnum::$_label).persistent();
}

void define_open_string_enum(class_builder& c) {
    c.abstract().extends<I_StringEnum>().doc("Interface for open string enum values.");
    c.abstract_method<I_OpenStringEnum>(Any::$__init__, "( value: String )").independent();
    c.method<&I_StringEnum_Impl::fromString>(I_OpenStringEnum::$fromString, "value")
        .independent()
        .doc("Try to find an enum constant by its value.");
    declare_cloning<I_OpenStringEnum, I_StringEnum>(c);
}

}  // namespace

// Values that compare equal must hash alike. As a value equals the plain string of its text, it
// needs the hash function of strings, or a lookup by one could miss an entry stored under the
// other.
constinit native_class I_StringEnum::definition{
    kCast, {.name = "I_StringEnum", .define = define_string_enum, .table_hash = &String_Impl::hash}};
constinit native_class I_OpenStringEnum::definition{kCast,
                                                    {.name = "I_OpenStringEnum", .define = define_open_string_enum}};

}  // namespace quor
