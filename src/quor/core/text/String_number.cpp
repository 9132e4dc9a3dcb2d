/*
 * Converts numbers to text and text to numbers. `read_number` runs a reader over the
 * zero-terminated UTF-8 form and gives a successful reading to `alone`, which keeps the number, or
 * to `with_tail`, which pairs it with the text that follows; a failed reading becomes an Error.
 * Tails are slices that share ownership of the bytes they point into, so they can outlive the
 * source. In the other direction, small decimal integers come from a cache that is filled on
 * demand.
 */
#include <algorithm>
#include <array>

#include "quor/builtins/collections/Tuple.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/error/Error.h"
#include "quor/core/support/immortal.h"
#include "quor/core/text/String.h"
#include "quor/core/text/algorithm/number_text.h"
#include "quor/core/text/plain_string.h"
#include "quor/core/text/text_makers.h"

namespace quor {

using namespace internal;

namespace {

constexpr int64_t kCachedIntegers = 128;

// Each byte becomes one UTF-16 unit, which is right for ASCII and for nothing else.
string_ptr widened(std::string_view ascii) {
    return make_utf16_string(ascii.size(), [&](char16_t* out) { std::ranges::copy(ascii, out); });
}

// `value` indexes the array unchecked, so it must lie in 0 to 127; `fromInteger` tests this, and
// that the base is 10.
String cached_integer_text(int64_t value) {
    static constinit spin_lock lock;
    // Constant initialisation means the array needs no start-up code or guard. One lock serves all
    // entries.
    static constinit immortal<std::array<cached_form<object_value_string>, kCachedIntegers>> texts;
    auto const make = [&] {
        string_ptr text = widened(integer_text(value, 10));
        text->make_static();
        return text;
    };
    return as_string(Any::share(&(*texts)[value].get(lock, make)));
}

Integer number_in(integer_reading const& reading) {
    // The cast brings back the sign: with all 64 bits set, a signed reading gives -1 and an
    // unsigned one the largest 64-bit value.
    return reading.is_signed ? Integer(static_cast<int64_t>(reading.bits)) : Integer(reading.bits);
}

Float number_in(float_reading const& reading) { return reading.value; }

/// What follows a number, up to the first zero: a slice of the text's UTF-8 form. As it holds no zero, a series can be
/// read piece by piece without looking for one each time.
class object_value_string_u8_rest final : public object_value_string_u8 {
public:
    // `owner` must be the object that keeps `bytes` alive, as the slice refers to them and shares
    // it for its whole life.
    object_value_string_u8_rest(std::string_view bytes, object_value const& owner) noexcept
        : object_value_string_u8(bytes), owner_(Any::share(&owner)) {}

    // Reports the holder of the bytes, not this slice. A tail taken from a tail thus shares that
    // holder directly instead of building a chain of slices.
    object_value const& owner() const noexcept override { return *owner_.get(); }

private:
    Any const owner_;
};

/// `start` points into the text's `u8_data_null_terminated`.
String rest_of(object_value_string const& text, char const* start) {
    auto const* known = dynamic_cast<object_value_string_u8_rest const*>(&text);
    // A slice already knows its end. For other text the view runs to the first zero, so whatever
    // follows an embedded zero is left out.
    std::string_view const rest = known ? std::string_view(start, known->bytes().end()) : start;
    if (rest.empty()) return {};
    // `start` points into the text's own bytes only if they are UTF-8 and already terminated.
    // Otherwise the terminated form belongs to a separate byte array, and that one's owner has to
    // be kept, or the tail would dangle.
    bool const is_own_form = text.is_stored_as_u8() && text.has_u8_implicit_null_terminator();
    object_value const& owner =
        is_own_form ? static_cast<object_value_string_u8 const&>(text).owner() : text.u8_as_bytearray()->owner();
    return as_string(make_object<object_value_string_u8_rest>(rest, owner));
}

constexpr auto alone = [](auto const& reading, object_value_string const&) { return number_in(reading); };

constexpr auto with_tail = [](auto const& reading, object_value_string const& text) {
    auto number = number_in(reading);
    return as_handle<Tuple<decltype(number), String>>(
        object_value_tuple::create({number, rest_of(text, reading.tail)}));
};

/// What `present` makes of the reading, or the Error for a text that does not start with a number.
template <class T, class Read, class Present>
Result<T> read_number(String const& source, Read read, Present present) {
    plain_string const text(source);
    // `present` must run while `text` is in scope, since the tail of the reading points into its
    // bytes.
    if (auto const reading = read(text->u8_data_null_terminated())) return present(*reading, *text);
    return Error("Unable to convert: '{}'."_string.arg(quoted(text.handle())));
}

}  // namespace

Result<Integer> String::toInteger() const { return read_number<Integer>(*this, read_integer_strictly, alone); }
Result<Float> String::toFloat() const { return read_number<Float>(*this, read_float, alone); }

Result<Tuple<Integer, String>> String::toIntegerAndTail() const {
    return read_number<Tuple<Integer, String>>(*this, read_integer, with_tail);
}

Result<Tuple<Float, String>> String::toFloatAndTail() const {
    return read_number<Tuple<Float, String>>(*this, read_float, with_tail);
}

String String::fromInteger(int64_t value, int base) {
    // A base that is not supported throws, whereas the readers above return their failures.
    if (!is_integer_base(base)) throw Error::invalidArgument(base);
    // In base 10, 0 and 127 come from the cache; -1, 128 and any number in another base are built
    // anew.
    if (base == 10 && value >= 0 && value < kCachedIntegers) return cached_integer_text(value);
    return as_string(widened(integer_text(value, base)));
}

String String::fromFloat(double value) { return float_text(value); }

}  // namespace quor
