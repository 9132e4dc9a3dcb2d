#pragma once

#include <exception>

#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/core/text/String.h"

namespace quor {

/// A failure, as a value and as a native exception. Return it through a `Result`; `unwrap()` throws it, and a
/// bound function that throws has the exception turned back into its result.
class Error : public internal::handle<Error, I_Immutable, I_RuntimeOnly>, public std::exception {
public:
    using handle::handle;

    /// A new error. The installed error handler sees it.
    explicit Error(String message);

    // The shared, frozen errors. Reporting one allocates nothing and runs no handler.
    static Error frozen() noexcept;
    static Error internal() noexcept;
    static Error unknown() noexcept;

    static Error notImplemented();
    static Error notSupported();

    /// These two keep `value` as the error's value.
    static Error invalidArgument(Any const& value) noexcept;
    static Error fromValue(Any const& value) noexcept;

    /// The error for an exception, after the registered translators have seen it. The exception becomes its cause.
    static Error fromException(std::exception_ptr exception) noexcept;
    static Error fromCurrentException() noexcept;

    /// Installs the callable that is given every new error, and returns the previous one.
    static Option<I_Callable<None>> installErrorHandler(Option<I_Callable<None>> handler) noexcept;

    /// The message in UTF-8, valid while the error keeps that message.
    char const* what() const noexcept override;

    String message() const noexcept;
    String stack() const noexcept;
    Any value() const noexcept;
    std::exception_ptr cause() const;

    // A frozen error ignores these.
    void setMessage(String message) const;
    void setStack(String stack) const;
    void setValue(Any value) const;
    void setCause(std::exception_ptr exception) const;
    void setCause(std::exception const& exception) const;

    static inline constinit meta_method<Any> const $installErrorHandler{"installErrorHandler"};
    static inline constinit meta_property<String> const $$message{"message"};
    static inline constinit meta_property<Option<String>> const $$stack{"stack"};
    static inline constinit meta_property<Any> const $$value{"value"};
    static inline constinit meta_field_fixed<String, 0> const $_message{"_message"};
    static inline constinit meta_field_fixed<String, 1> const $_stack{"_stack"};
    static inline constinit meta_field_fixed<Any, 2> const $_value{"_value"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::Error};
    static internal::native_class definition;
};

/// An argument that is not of the parameter's type.
class BadArgument : public internal::handle<BadArgument, Error> {
public:
    using handle::handle;
    explicit BadArgument(String message);
    BadArgument(Type const& expected, Any const& actual);
    BadArgument(I_Callable_Generic const& callable, Type const& expected, Any const& actual);

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::BadArgument, .walks_prototypes = false};
    static internal::native_class definition;
};

namespace internal {

/// The base of the error classes that have one shared instance, which the default constructor gives.
template <class Self>
class shared_error : public handle<Self, Error> {
public:
    using handle<Self, Error>::handle;

    static bool is_the_instance(Any const& value) noexcept { return value.get() == Self().get(); }
    static constexpr cast_rule kCast{.test = is_the_instance, .walks_prototypes = false};
};

}  // namespace internal

class BadAlloc : public internal::shared_error<BadAlloc> {
public:
    using shared_error::shared_error;
    BadAlloc() noexcept;
    static internal::native_class definition;
};

/// What an exhausted iterator gives. It is the only Error that ends an iteration normally.
class StopIteration : public internal::shared_error<StopIteration> {
public:
    using shared_error::shared_error;
    StopIteration() noexcept;
    static internal::native_class definition;
};

class UnsupportedConversion : public internal::shared_error<UnsupportedConversion> {
public:
    using shared_error::shared_error;
    UnsupportedConversion() noexcept;
    static internal::native_class definition;
};

namespace internal {

// How the message of an Error shows a value: as `String::arg` puts it in, and as `display` does. Both cut it short
// after some hundred characters, and their cost does not grow with the value.
String quoted(Any const& value);
String short_display(Any const& value);

/// "Recursion detected!", for an operation that a cycle or too deep a nesting has stopped.
Error error_recursion() noexcept;

/// "Index out of range: {}."
Error error_index_out_of_range(int64_t index);

/// The Error that `value` is or weakly refers to, else an empty handle. A lazy value is not evaluated.
Error raw_error(Any const& value);

/// A new instance of an error class with that message, not yet reported to the error handler.
Any allocate_error(native_class& cls, String message);

/// Makes the shared errors, so that `BadAlloc()` has nothing left to allocate.
void create_shared_errors();

namespace helpers {

/// "{}: Method not found: {}", with the name of the object's class.
Error error_method_not_found(String const& method, Any const& object) noexcept;

}  // namespace helpers

/// What `body` returns, or the Error for what it throws.
template <class Body>
auto catching(Body const& body) noexcept -> decltype(body()) {
    try {
        return body();
    } catch (...) {
        return Error::fromCurrentException();
    }
}

}  // namespace internal
}  // namespace quor
