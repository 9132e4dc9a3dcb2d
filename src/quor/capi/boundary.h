#pragma once

#include <cstddef>
#include <cstdint>

#include "quor/capi/quor.h"
#include "quor/capi/thread_state.h"
#include "quor/core/error/Error.h"

// How values and failures cross between C and the runtime. Inside, a failure is a thrown Error.

namespace quor::capi {

inline internal::object_value* object_of(Quor_Object* handle) noexcept {
    return reinterpret_cast<internal::object_value*>(handle);
}
inline Quor_Object* handle_of(internal::object_value* object) noexcept {
    return reinterpret_cast<Quor_Object*>(object);
}

/// A reference of our own to what the caller lends.
inline Any shared(Quor_Object* handle) noexcept { return Any::share(object_of(handle)); }
inline Quor_Object* new_reference(Any value) noexcept { return handle_of(value.detach()); }

/// A length given by the caller.
inline size_t size_from(int length) noexcept { return length > 0 ? static_cast<size_t>(length) : 0; }

/// A length for the caller, also written to `out` if there is one. Throws when it does not fit.
int report_length(int64_t length, int* out = nullptr);

/// The Error being handled, unchanged, or the Error for any other exception.
Error current_failure() noexcept;

/// What `body` returns; zero when it throws, which `on_failure` is told while the exception is being handled.
template <class Body>
auto no_throw(Body const& body, void (*on_failure)() noexcept) noexcept -> decltype(body()) {
    try {
        return body();
    } catch (...) {
        on_failure();
        return decltype(body())();
    }
}

/// For a function that never touches the last-error slot.
auto quietly(auto const& body) noexcept {
    return no_throw(body, []() noexcept {});
}

/// For a function that stores its failure in the slot.
auto reporting(auto const& body) noexcept {
    return no_throw(body, []() noexcept { exchange_last_error(current_failure()); });
}

/// For a function that returns its failure as a value, and stores it too.
Quor_Object* returning_failure(auto const& body) noexcept {
    try {
        return new_reference(body());
    } catch (...) {
        Error const failure = current_failure();
        exchange_last_error(failure);
        return new_reference(failure);
    }
}

/// Stores the Error that the result is or leads to; any other result empties the slot.
inline void set_slot_from(Any const& result) { exchange_last_error(Error::cast(result)); }

/// An object from which a function reads a value. A lazy value is evaluated once, on construction.
class argument {
public:
    explicit argument(Any given) : given_(std::move(given)), value_(internal::unwrap(given_)) {}
    explicit argument(Quor_Object* handle) : argument(shared(handle)) {}

    Any const& given() const noexcept { return given_; }

    /// Stores the Error that the argument leads to, and tells whether there is one.
    bool report_error() const;

    /// Throws that Error, if there is one.
    void throw_error() const;

    /// What the argument stands for. Throws the Error that it leads to.
    Any const& value() const {
        throw_error();
        return value_;
    }

    /// The same as a T. Throws the `refusal`, with the argument in place of "{}", when it is none.
    template <class T>
    T as(char const* refusal) const {
        return required(T::cast(value()), refusal);
    }

    /// True for a lazy value that lets go of its result when it is invalidated.
    bool may_drop_value() const;

    /// Like `as`, for an object whose storage is about to be lent.
    template <class T>
    T lender(char const* refusal) const {
        T owner = as<T>(refusal);
        if (may_drop_value()) keep_lazy_result(owner);
        return owner;
    }

    template <class T>
    T required(T cast, char const* refusal) const {
        if (!cast.Any::get()) refuse(refusal);
        return cast;
    }

    [[noreturn]] void refuse(char const* refusal) const;

    /// The value converted to `bool`, `int64_t` or `double`.
    template <class T>
    T to() const;

private:
    Any given_;
    Any value_;
};

template <>
bool argument::to<bool>() const;
template <>
int64_t argument::to<int64_t>() const;
template <>
double argument::to<double>() const;

/// The refusals of the text readers, which a binding shares.
inline constexpr char kNotUtf8[] = "[Quor_String_Value_Utf8] Not a string: {}.";
inline constexpr char kNotUtf16[] = "[Quor_String_Value_Utf16] Not a string: {}.";

/// A String with a copy of the text, which may be null.
template <class Char>
Any copied_text(Char const* text, int length) {
    return Any(text, text ? size_from(length) : 0);
}

}  // namespace quor::capi
