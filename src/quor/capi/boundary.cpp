/*
 * Turns arguments from C into typed values and exceptions into Errors. An argument keeps both the
 * object given and what it unwraps to: conversions read the latter, while may_drop_value and
 * refusals need the former.
 */
#include "quor/capi/boundary.h"

#include <utility>

#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/scalars/Boolean.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/class/Class.h"
#include "quor/core/object/object_value_weak_ref.h"

namespace quor::capi {
namespace {

template <class Number>
auto coerced(argument const& source, char const* refusal) {
    Number number = Number::cast(source.value());
    // Coercion is tried only when the value is not a Number already; if that fails too, required
    // throws the refusal.
    if (!number) number = Number::cast(Number::coercion_class().coerce(source.value()));
    return source.required(number, refusal).value();
}

}  // namespace

int report_length(int64_t length, int* out) {
    if (!std::in_range<int>(length)) throw Error("The length does not fit an 'int': {}."_string.arg(length));
    if (out) *out = static_cast<int>(length);
    return static_cast<int>(length);
}

Error current_failure() noexcept {
    try {
        // Rethrows the exception being handled to learn its type, so this must run inside a catch
        // block; elsewhere `throw;` ends the program.
        throw;
    } catch (Error const& error) {
        return error;
    } catch (...) {
        return Error::fromCurrentException();
    }
}

bool argument::report_error() const {
    Error const error = Error::cast(value_);
    // Without an Error the slot keeps what it had.
    if (error) exchange_last_error(error);
    return static_cast<bool>(error);
}

void argument::throw_error() const {
    if (Error error = Error::cast(value_)) throw error;
}

bool argument::may_drop_value() const {
    // Follows weak references and lazy results link by link until a CACHED one turns up or the
    // chain ends in a plain object.
    for (Any link = given_;;) {
        if (auto const* reference = link.object_if<internal::object_value_weak_ref>()) {
            link = reference->resolve();
            continue;
        }
        if (!link.is(internal::object_kind::computed)) return false;
        if (Computed_Generic::cast(link).policy() == Computed_Generic::Policy::CACHED) return true;
        link = internal::result_unwrap_lazy(link);
    }
}

void argument::refuse(char const* refusal) const { throw Error(String(refusal).arg(internal::quoted(given_))); }

template <>
bool argument::to<bool>() const {
    Boolean const boolean = Boolean::cast(value());
    // value() has thrown by now if there was an Error, so value_ can be converted directly.
    return (boolean.get() ? boolean : Boolean::from(value_)).value();
}

template <>
int64_t argument::to<int64_t>() const {
    return coerced<Integer>(*this, "[Quor_ToInt64] Not an integer: {}.");
}

template <>
double argument::to<double>() const {
    return coerced<Float>(*this, "Not a 'Float': {}.");
}

}  // namespace quor::capi
