/*
 * Decides the truth value of any value and defines the Boolean class around that decision.
 * `Boolean::from` unwraps its source and hands it to `is_true`, which chooses by kind and leaves
 * boxes and instances to helpers of their own. Constructors and `tryFrom` lead to the same
 * function, so they agree on every value. The class also supplies the logical operators and the
 * conversions to Integer, String and Float.
 */
#include "quor/builtins/members/properties.h"
#include "quor/builtins/scalars/Boolean.h"
#include "quor/builtins/scalars/value_class.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/class/conversion.h"
#include "quor/core/container/object_value_sequence.h"
#include "quor/core/container/object_value_table.h"
#include "quor/core/support/immortal.h"
#include "quor/core/text/object_value_string.h"

namespace quor {
namespace {

using namespace internal;

// Untyped, because None is an answer too.
constinit property_key const $$__isEmpty__{"__isEmpty__"};

immortal<String> true_text("TRUE"_string);
immortal<String> false_text("FALSE"_string);

// The box's own truth value comes first. Otherwise a size of 0 gives false and a size of 3 true.
// An unknown size differs from 0 as well, so a box that tells neither is true.
bool is_true_box(object_value_boxed_base const& box) {
    if (std::optional<bool> const truth = box.to_bool()) return *truth;
    return box.size() != uint64_t{0};
}

// The order matters: an error is false before any of its members is asked, and a conversion to
// Boolean outranks `__isEmpty__`.
bool is_true_instance(Any const& instance) {
    if (is_error_result(instance)) return false;
    if (auto const converted = try_convert_to(instance, Boolean::getClass())) return unwrap(*converted).isTrue();
    Any const is_empty = unwrap(try_property_value_of(instance, $$__isEmpty__));
    // None and FALSE both mean not empty and give true. TRUE gives false, and so does an answer of
    // any other type.
    return is_empty.is(object_kind::none) || (is_empty.is(object_kind::boolean) && !is_empty.isTrue());
}

// Expects an unwrapped value, since a computed one falls through to false without being evaluated.
// The switch has no default, so a new kind needs a case here or it is false.
bool is_true(Any const& value) {
    switch (value.kind()) {
        case object_kind::boolean: return value.isTrue();
        case object_kind::callable:
        case object_kind::class_: return true;
        // Both zeros are false, while NaN differs from 0 and is therefore true.
        case object_kind::float_: return value.object<object_value_float>().value() != 0;
        case object_kind::integer: return value.object<object_value_integer_base>().to_int64() != 0;
        case object_kind::byte_array: return value.object<object_value_byte_array>().length() > 0;
        case object_kind::string: return !value.object<object_value_string>().is_empty();
        case object_kind::hash_map:
        case object_kind::hash_set: return !value.object<object_value_table>().is_empty();
        case object_kind::list:
        case object_kind::tuple: return !value.object<object_value_sequence>().is_empty();
        case object_kind::boxed: return is_true_box(value.object<object_value_boxed_base>());
        case object_kind::instance: return is_true_instance(value);
        case object_kind::computed:
        case object_kind::external:
        case object_kind::weak_ref:
        case object_kind::none:
        case object_kind::undefined: break;
    }
    return false;
}

struct Boolean_Impl {
    static bool init() { return false; }
    static bool both(bool a, bool b) { return a && b; }
    static bool either(bool a, bool b) { return a || b; }
    static bool differ(bool a, bool b) { return a != b; }
    static bool negate(bool a) { return !a; }
    // The class is ignored and there is always an answer, because every value has a truth value.
    static Boolean tryFrom(Any const& source, Option<Class_Generic> const&) { return Boolean::from(source); }
    static void validator(Class_Generic const& cls) { install_constructors(cls, false, closure<&Boolean::from>()); }

    // The target is compared for identity, so a class that is none of these three, even a derived
    // one, is reported as unsupported.
    static Any tryConvertTo(bool self, Class_Generic const& cls) {
        if (cls == Integer::getClass()) return self ? 1 : 0;
        if (cls == String::getClass()) return self ? g_str_true : g_str_false;
        if (cls == Float::getClass()) return self ? 1.0 : 0.0;
        return UnsupportedConversion();
    }
};

void define_boolean(class_builder& c) {
    c.extends<I_Immutable>()
        .finalized()
        .validator<&Boolean_Impl::validator>()
        .doc("Boolean type with two values: TRUE or FALSE.")
        .annotation("@cppNativeName", "bool");

    c.method<&Boolean_Impl::init>(Any::$__init__).independent().doc("Returns 'FALSE'.");
    // The second constructor differs from the first by its one argument: without a source the
    // result is FALSE, with one it is the source's truth value.
    c.method<&Boolean::from>(Any::$__init__, "source")
        .independent()
        .doc(
            "Converts the source to a boolean value.\n\n"
            "* If the source is 'None', 'Error' or 'Undefined' returns FALSE.\n"
            "* If the source is convertible to 'Boolean' returns conversion result.\n"
            "* If the source is an empty sequence, set or map, returns FALSE.\n"
            "* Returns TRUE otherwise.");
    c.method<&Boolean_Impl::both>(Any::$__and__);
    c.method<&Boolean_Impl::negate>(Any::$__not__);
    c.method<&Boolean_Impl::either>(Any::$__or__);
    c.method<&Boolean_Impl::differ>(Any::$__xor__);
    c.method<&Boolean_Impl::tryConvertTo>(Any::$__tryConvertTo__);
    c.method<&Boolean_Impl::tryFrom>(Any::$__tryFrom__).independent().defaults(None());
}

}  // namespace

// These references must stay below the two texts, because dynamic initialisation within a file
// follows the order of definition.
String const& g_str_true = *true_text;
String const& g_str_false = *false_text;

constinit native_class Boolean::definition{kCast, {.name = "Boolean", .define = define_boolean}};

// The handler covers the whole body, so a source that throws while being unwrapped, converted or
// asked for `__isEmpty__` is FALSE, and nothing escapes the `noexcept`.
Boolean Boolean::from(Any const& source) noexcept try { return is_true(unwrap(source)); } catch (...) {
    return false;
}

}  // namespace quor
