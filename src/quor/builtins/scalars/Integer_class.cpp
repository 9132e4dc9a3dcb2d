/*
 * Defines how the runtime constructs, calculates with, compares, converts and prints integers. The
 * operators share one template that passes the operator on to the common calculate, and
 * construction goes through construct_number, with 0 as the default value. An Integer made from a
 * large unsigned number may not fit int64_t, so sameness, the Float conversion and printing do not
 * rely on value() alone.
 */
#include "quor/builtins/scalars/Integer.h"
#include "quor/builtins/scalars/arithmetic.h"
#include "quor/builtins/scalars/value_class.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/text/algorithm/number_text.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using namespace internal;

struct Integer_Impl {
    template <arithmetic_operator kOperation>
    static Any calculate(Integer const& self, Any const& other) {
        return internal::calculate(kOperation, self, other);
    }

    static Any construct(Any const& source) { return construct_number(source, Integer::definition); }
    /// A derived class's own validator has run already, and its constructors stay.
    static void validator(Class_Generic const& cls) {
        if (!class_object(cls).factory()) install_constructors(cls, 0, closure<&construct>());
    }

    // Only an integer kind can be the same, so a Float 1.0 is not. The comparison takes the
    // objects rather than value(), which cannot give an unsigned number above the int64_t range.
    static bool isSame(Integer const& self, Any const& other) {
        Any const value = unwrap(other);
        return value.is(object_kind::integer) && compare_objects_value(self, value) == 0;
    }

    static Any tryConvertTo(Integer const& self, Class_Generic const& cls) {
        if (cls == Boolean::getClass()) return self.value() != 0;
        // No range check here, unlike Float::tryFromInteger: an integer beyond 53 bits may be
        // rounded.
        if (cls == Float::getClass()) return self.toDouble();
        if (cls == String::getClass()) return self.toString();
        return UnsupportedConversion();
    }

    // Reads an Integer from text. A source that gives no String, an empty text and a failed parse
    // all end in None. The number must also match the Type of cls: for a class bounded like Int8,
    // "300" parses but does not match, so the result is None.
    static Option<Integer> tryFrom(Any const& source, Class_Generic const& cls) {
        String const text = source.asOr<String>();
        Option<Integer> const number = text.isEmpty() ? None() : text.toInteger().toOption();
        return number && Type(cls).matches(number) ? number : None();
    }
};

void define_integer(class_builder& c) {
    using enum arithmetic_operator;
    // Not finalized, unlike Float, because RawPointer extends this class.
    define_immutable_value<Integer>(c)
        .validator<&Integer_Impl::validator>()
        .doc(
            "\n"
            "            64-bit signed integer.\n"
            "            \n"
            "            Use constrained types (Int8, Int16, Int32) for range validation without storage overhead.\n"
            "            Types check bounds, instances store full int64.\n"
            "        ")
        .example_cpp("const Integer n( 123 );\nconst auto s = n.toString();")
        .annotation("@cppNativeName", "int64_t");

    c.method<&Integer_Impl::calculate<add>>(Any::$__add__);
    c.method<&Integer_Impl::calculate<divide>>(Any::$__div__);
    c.method<&init_signature<Integer, Any const&>>(Any::$__init__, "source").independent().defaults(None());
    c.method<&Integer_Impl::isSame>(Any::$__isSame__);
    c.method<&Integer_Impl::calculate<multiply>>(Any::$__mul__);
    c.method<&Integer_Impl::calculate<subtract>>(Any::$__sub__);
    c.method<&Integer_Impl::tryConvertTo>(Any::$__tryConvertTo__).doc("Converts to Boolean, Float, or String.");
    c.method<&Integer_Impl::tryFrom>(Any::$__tryFrom__).independent();
}

}  // namespace

constinit native_class Integer::definition{kCast, {.name = "Integer", .define = define_integer}};

String Integer::toString(int base) const {
    auto const* integer = object_if<object_value_integer_base>();
    // An unsigned number above the int64_t range is printed from its unsigned value: 2^64 - 1 in
    // base 16 gives sixteen "f" digits. A bad base is kept out of this branch, so that
    // String::fromInteger deals with it. An empty handle has value 0 and prints as that.
    bool const exceeds = integer && integer->exceeds_int64() && is_integer_base(base);
    return exceeds ? String(integer_text(integer->to_uint64(), base)) : String::fromInteger(value(), base);
}

}  // namespace quor
