/*
 * Defines how the runtime constructs, calculates with, compares and converts double-precision
 * numbers. The four operators share one template that passes the operator on to the common
 * calculate, and construction goes through construct_number, with 0.0 as the default value.
 * Conversions that may not fit, in either direction between Float and Integer, give an Error
 * rather than a wrong number.
 */
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/arithmetic.h"
#include "quor/builtins/scalars/value_class.h"

namespace quor {
namespace {

using namespace internal;

struct Float_Impl {
    template <arithmetic_operator kOperation>
    static Any calculate(Float const& self, Any const& other) {
        return internal::calculate(kOperation, self, other);
    }

    static Any construct(Any const& source) { return construct_number(source, Float::definition); }
    static void validator(Class_Generic const& cls) { install_constructors(cls, 0.0, closure<&construct>()); }

    // Only another Float can be the same, so an Integer 1 is not the same as 1.0. The values are
    // compared with ==, so NaN is not the same as itself, while 0.0 and -0.0 are.
    static bool isSame(Float const& self, Any const& other) {
        Any const value = unwrap(other);
        return value.is(object_kind::float_) && as_handle<Float>(value).value() == self.value();
    }

    static Any tryConvertTo(Float const& self, Class_Generic const& cls) {
        // NaN differs from 0 and so converts to true.
        if (cls == Boolean::getClass()) return self.value() != 0;
        if (cls == String::getClass()) return self.toString();
        if (cls != Integer::getClass()) return UnsupportedConversion();
        std::optional<int64_t> const whole = truncated(self.value());
        return whole ? Any(*whole) : Error("Float value is out of range for Integer conversion.");
    }
};

void define_float(class_builder& c) {
    using enum arithmetic_operator;
    define_immutable_value<Float>(c)
        .validator<&Float_Impl::validator>()
        .finalized()
        .doc("Primitive type to manage floating point numbers.")
        .example_cpp("const Float value1( 1.5 );\nconst Any value2( 2.25 );")
        .annotation("@cppNativeName", "double");

    c.method<&Float_Impl::calculate<add>>(Any::$__add__);
    c.method<&Float_Impl::calculate<divide>>(Any::$__div__);
    c.method<&init_signature<Float, Any const&>>(Any::$__init__, "source ").independent().defaults(None());
    c.method<&Float_Impl::isSame>(Any::$__isSame__);
    c.method<&Float_Impl::calculate<multiply>>(Any::$__mul__);
    c.method<&Float_Impl::calculate<subtract>>(Any::$__sub__);
    c.method<&Float_Impl::tryConvertTo>(Any::$__tryConvertTo__).doc("Converts to Boolean, Integer, or String.");
}

}  // namespace

constinit native_class Float::definition{kCast, {.name = "Float", .define = define_float}};

String Float::toString() const { return String::fromFloat(value()); }

Union<Float, Error> Float::tryFromInteger(int64_t value) {
    // 2^53 is 9007199254740992. Beyond it a double cannot hold each integer: 2^53 + 1 would round
    // to 2^53. The range includes -2^53 but not 2^53 itself.
    constexpr int64_t kLimit = int64_t{1} << 53;
    if (value < -kLimit || value >= kLimit) return Error("Integer value is out of range for Float conversion.");
    return static_cast<double>(value);
}

}  // namespace quor
