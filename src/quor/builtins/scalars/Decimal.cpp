/*
 * Keeps a number as decimal text and lets the runtime build, compare, hash and convert it.
 * fromString reduces its input to a normal form: an optional minus, a whole part without needless
 * leading zeros, and a point only before a fraction that ends in a nonzero digit, with zero
 * spelled "0". Sameness, ordering, hashing and conversion work on the stored text and count on
 * that form. A Float passes through decimal_text first, so it brings at most six decimals.
 */
#include "quor/builtins/scalars/Decimal.h"

#include <cmath>
#include <string>
#include <utility>

#include "quor/builtins/scalars/value_class.h"
#include "quor/core/container/key_hash.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/text/algorithm/number_text.h"
#include "quor/core/text/plain_string.h"

namespace quor {
namespace {

using namespace internal;

// Only builds the Error: decimal_text throws it, while init and fromString return it.
Error not_a_number(Any const& text) { return Error("Not a number: {}."_string.arg(quoted(text))); }

// An empty text passes, which fromString needs because either side of the point may be empty by
// then.
bool is_digits(std::u16string_view text) { return text.find_first_not_of(u"0123456789") == text.npos; }

String decimal_text(double value) {
    if (!std::isfinite(value)) throw not_a_number(value);
    String const text = String::fromFloat(value);
    if (text == "-0") return "0";
    return text.startsWith(u'.') ? "0{}"_string.arg(text) : text;
}

/// Two texts in normal form, by their signed values. A fraction has no trailing zeros, so it orders as a text.
std::strong_ordering compare_numerals(std::u16string_view a, std::u16string_view b) {
    // With equal signs, a longer whole part means a larger magnitude, so the position of the point
    // is compared before the text. "12.5" gives 2 and "9.75" gives 1, so 12.5 is greater although
    // "1" sorts before "9". Without a point, find gives npos and min turns it into the length.
    bool const negative = a.starts_with(u'-');
    if (negative != b.starts_with(u'-')) return negative ? std::strong_ordering::less : std::strong_ordering::greater;
    auto const magnitude = [](std::u16string_view text) {
        return std::pair(std::min(text.find(u'.'), text.size()), text);
    };
    // Both texts still carry the minus here, which shifts both positions alike. Swapping the sides
    // reverses the order: "-10" has the larger magnitude than "-2" and so is less.
    return negative ? magnitude(b) <=> magnitude(a) : magnitude(a) <=> magnitude(b);
}

struct Decimal_Impl {
    static Any zero() { return Decimal(0); }

    static Any init(Any const& argument) {
        // Before the conversion, which would round it to a Float.
        if (Decimal decimal = Decimal::cast(argument)) return decimal;

        using number = Union<Integer, Float, String>;
        if (is_none(argument)) return BadArgument(number::getType(), argument);  // It would convert to 0.
        auto const source = convert_to<number>(argument).evaluate();
        if (source.isError()) return source;
        // An Integer goes in by its own text, so it never takes the six-decimal path of a Float.
        if (Integer const integer = Integer::cast(source)) return Decimal(integer);
        if (Float const real = Float::cast(source))
            return std::isfinite(real.value()) ? Any(Decimal(real.value())) : not_a_number(real);
        return Decimal::fromString(as_handle<String>(source));
    }

    static bool isSame(Decimal const& self, Any const& other) {
        // Comparing texts is enough because equal numbers in normal form are spelled alike. A
        // value that does not cast to Decimal is not the same, even where compare finds it equal.
        Decimal const decimal = Decimal::cast(other);
        return decimal && decimal.toString() == self.toString();
    }

    static Ordering compare(Decimal const& self, Any const& other) {
        auto const against = [&](Decimal const& decimal) {
            return to_ordering(compare_numerals(self.toString().view(), decimal.toString().view()));
        };
        if (Decimal const decimal = Decimal::cast(other)) return against(decimal);
        if (Integer const integer = Integer::cast(other)) return against(Decimal(integer));
        // A finite Float is cut to six decimals before the comparison, so a Decimal with more
        // digits can differ from the Float nearest to it. An infinity has no Decimal, so 0 takes
        // the place of self: each finite number lies on the same side of it.
        if (Float const real = Float::cast(other))
            return std::isfinite(real.value()) ? against(Decimal(real.value())) : compare_objects(0, real);
        // The String is not parsed; it is compared with the text of self.
        if (String const text = String::cast(other)) return compare_objects(self.toString(), text);
        return identity_order(self, other);
    }

    /// The hash of the Integer or the Float that prints alike, which it equals.
    static uint64_t hash(Any const& self) {
        std::string const text = as_handle<Decimal>(self).toString().toStdString();
        // The whole text must be consumed, or "1.5" would hash as the Integer 1.
        if (auto const whole = read_integer(text.c_str()); whole && *whole->tail == '\0')
            return key_hash(whole->is_signed ? Any(static_cast<int64_t>(whole->bits)) : Any(whole->bits));
        auto const real = read_float(text.c_str());
        // The Float hash applies only if that Float prints back to the same text. "0.5" does;
        // "0.1234567" does not, since a Float prints at most six decimals, and it is hashed as
        // text. Keep this in step with compare, or equal keys could hash apart.
        bool const is_float = real && std::isfinite(real->value) && decimal_text(real->value) == text;
        return key_hash(is_float ? Any(real->value) : Any(text));
    }

    static Any tryConvertTo(Decimal const& self, Class_Generic const& cls) {
        // One comparison suffices because fromString stores "-0" and "0.00" as "0" too.
        if (cls == Boolean::getClass()) return self.toString() != "0";
        if (cls == Float::getClass()) return self.toFloat();
        if (cls == Integer::getClass()) return self.toInteger();
        if (cls == String::getClass()) return self.toString();
        return UnsupportedConversion();
    }
};

void define_decimal(class_builder& c) {
    define_immutable_value<Decimal>(c)
        .finalized()
        .validator<&start_fields_with_default<Decimal>>()
        .parent_module("quor")
        .doc("Numeric value of any length.")
        .example_cpp("const Decimal d( 123 );\nconst auto s = d.toString();");
    c.field(Decimal::$_str).persistent();

    c.method<&Decimal_Impl::compare>(Any::$__compare__);
    // Not a default, which JavaScript would also take for an undefined argument.
    c.method<&Decimal_Impl::zero>(Any::$__init__).independent();
    c.method<&Decimal_Impl::init>(Any::$__init__, "source: Integer | Float | String").independent();
    c.method<&Decimal_Impl::isSame>(Any::$__isSame__);
    c.method<&Decimal_Impl::tryConvertTo>(Any::$__tryConvertTo__)
        .doc("Converts to String, Boolean, Integer, or Float.");
}

// Shared by the decimals that Decimal() makes, which is possible because the value is immutable.
constinit once<Any> g_zero;

}  // namespace

constinit native_class Decimal::definition{
    kCast, {.name = "Decimal", .define = define_decimal, .table_hash = &Decimal_Impl::hash}};

Decimal::Decimal() : handle(unchecked, shared_value(g_zero, definition, {"0"})) {}

Decimal::Decimal(double value) : Decimal(fromText(decimal_text(value))) {}

// Stores the text unchecked, so the caller must supply the normal form.
Decimal Decimal::fromText(String const& normal_form) {
    return as_handle<Decimal>(make_value(definition, {normal_form}));
}

// Splits at the point, strips the sign and the idle zeros, checks the digits and joins the parts
// again. "-007,50" splits into "-007" and "50", which become "7" and "5", and the result is
// "-7.5".
Result<Decimal> Decimal::fromString(String const& text) {
    plain_string const plain(text);
    if (plain->is_empty()) return Decimal();
    std::u16string_view const all = plain->u16();
    // A comma counts as the point only when there is no "."; it never groups digits. "1,234.5"
    // therefore leaves "1,234" as the whole part, which fails the digit check.
    size_t const point = all.find(u'.') != all.npos ? all.find(u'.') : all.find(u',');
    // These Strings must outlive the views taken from them below.
    String const before = String(all.substr(0, point)).trimmed();
    String const after = point == all.npos ? String() : String(all.substr(point + 1)).trimmed();

    std::u16string_view whole = before.view(), fraction = after.view();
    bool const is_negative = whole.starts_with(u'-');
    whole.remove_prefix(is_negative);
    // A minus with no digits is refused here, before the zeros are stripped; afterwards "-0" would
    // look the same.
    if (is_negative && whole.empty() && fraction.empty()) return not_a_number(text);
    // For "000" the search gives npos, and min then removes the whole length.
    whole.remove_prefix(std::min(whole.find_first_not_of(u'0'), whole.size()));
    // When the fraction is empty or all zeros, npos + 1 wraps to 0 and leaves an empty view.
    fraction = fraction.substr(0, fraction.find_last_not_of(u'0') + 1);
    for (std::u16string_view const part : {whole, fraction})
        if (!is_digits(part)) return not_a_number(part);

    // Must come before the sign is written, so that "-0.0" becomes "0".
    if (whole.empty() && fraction.empty()) return fromText("0");
    std::u16string normal_form(is_negative ? u"-" : u"");
    normal_form.append(whole.empty() ? u"0" : whole);
    if (!fraction.empty()) normal_form.append(u".").append(fraction);
    return fromText(normal_form);
}

// Falls back to "0" when the field holds no String.
String Decimal::toString() const { return plain_string($_str.raw(*this).asOr<String>("0")).handle(); }

Result<Integer> Decimal::toInteger() const {
    String const text = toString();
    // In normal form a point implies a nonzero fraction, so "5.0", kept as "5", still converts.
    // The range is left to the String conversion.
    if (text.contains(u'.')) return Error("The decimal has fractional part.");
    return text.toInteger();
}

}  // namespace quor
