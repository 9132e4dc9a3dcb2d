#include "quor/core/error/Error.h"

#include <new>
#include <stdexcept>

#include "quor/builtins/members/fields.h"
#include "quor/core/callable/I_Callable.h"
#include "quor/core/class/Class.h"
#include "quor/core/error/error_hooks.h"
#include "quor/core/inspection/display.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "quor/core/text/plain_string.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using internal::as_handle;
using internal::native_class;

constexpr size_t kMaxQuotedLength = 200;

class shared_error_cell {
public:
    constexpr shared_error_cell(native_class& cls, char const* message) noexcept : class_(cls), message_(message) {}

    Any const& get() {
        return cell_.get(message_, [this] {
            Any error = internal::allocate_error(class_, message_);
            Error::$_value.store(error, String());
            error.get()->freeze();
            return error;
        });
    }

private:
    native_class& class_;
    char const* const message_;
    internal::once<Any> cell_;
};

constinit shared_error_cell g_value_error_bad_alloc{BadAlloc::definition, "Allocation failed"};
constinit shared_error_cell g_value_error_frozen{Error::definition, "Cannot modify frozen value"};
constinit shared_error_cell g_value_error_internal{Error::definition, "Internal error"};
constinit shared_error_cell g_value_error_unknown{Error::definition, "Unknown error"};
constinit shared_error_cell g_value_error_stop_iteration{StopIteration::definition, "Stop iteration"};
constinit shared_error_cell g_value_error_unsupported_conversion{UnsupportedConversion::definition,
                                                                 "Unsupported conversion"};

Any new_error(native_class& cls, String message) {
    Any error = internal::allocate_error(cls, std::move(message));
    internal::report_new_error(error);
    return error;
}

template <class MakeMessage>
Error error_with_value(Any const& value, MakeMessage const& make_message) noexcept try {
    Error error(make_message());
    Error::$_value.store(error, value);
    return error;
} catch (...) {
    return BadAlloc();
}

String shortened(String const& text) {
    internal::plain_string const whole(text);
    String const beginning = internal::as_string(whole->beginning(kMaxQuotedLength));
    return beginning.get() == &*whole ? beginning : string_builder(beginning, u"...").build();
}

String bad_argument_message(Type const& expected, Any const& actual) {
    return "Expected argument of type '{}' but got '{}' instead.\n"_string.arg(expected.name(),
                                                                               internal::short_display(actual));
}

String text_field(Any const& error, internal::fixed_field_key const& field) noexcept try {
    return field.raw(error).asOr<String>();
} catch (...) {
    return {};
}

}  // namespace

Error::Error(String message) : handle(internal::unchecked, new_error(definition, std::move(message))) {}

Error Error::frozen() noexcept { return as_handle<Error>(g_value_error_frozen.get()); }

Error Error::internal() noexcept { return as_handle<Error>(g_value_error_internal.get()); }

Error Error::unknown() noexcept { return as_handle<Error>(g_value_error_unknown.get()); }

Error Error::notImplemented() { return Error("Not implemented."); }

Error Error::notSupported() { return Error("Not supported."); }

Error Error::invalidArgument(Any const& value) noexcept {
    return error_with_value(value, [&] { return "Invalid argument: {}"_string.arg(internal::quoted(value)); });
}

Error Error::fromValue(Any const& value) noexcept {
    return error_with_value(value, [&] { return display(value); });
}

char const* Error::what() const noexcept try {
    // Any thread may set another message, and what a lazy value in the field gives may be held by nobody else.
    Any const stored = $_message.raw(*this);
    String const text = stored.asOr<String>();
    if (text.get()->is_static()) return text.c_str();
    try {
        return internal::kept_text(*this, text).c_str();
    } catch (std::bad_alloc const&) {
        // The text of a failure is needed then more than ever.
        return text.get() == stored.get() ? text.c_str() : "";
    }
} catch (...) {
    return "";
}

String Error::message() const noexcept { return text_field(*this, $_message); }

String Error::stack() const noexcept { return text_field(*this, $_stack); }

Any Error::value() const noexcept {
    return internal::catching([this] { return $_value.raw(*this); });
}

void Error::setMessage(String message) const {
    (void)internal::set_field_value_by_index_impl(*this, $_message.index(), message);
}

void Error::setStack(String stack) const {
    (void)internal::set_field_value_by_index_impl(*this, $_stack.index(), stack);
}

void Error::setValue(Any value) const { (void)internal::set_field_value_by_index_impl(*this, $_value.index(), value); }

BadArgument::BadArgument(String message) : handle(internal::unchecked, new_error(definition, std::move(message))) {}

BadArgument::BadArgument(Type const& expected, Any const& actual)
    : BadArgument(bad_argument_message(expected, actual)) {}

BadArgument::BadArgument(I_Callable_Generic const& callable, Type const& expected, Any const& actual)
    : BadArgument("[{}] {}"_string.arg(internal::describe_callable(callable), bad_argument_message(expected, actual))) {
}

BadAlloc::BadAlloc() noexcept : shared_error(internal::unchecked, g_value_error_bad_alloc.get()) {}

StopIteration::StopIteration() noexcept : shared_error(internal::unchecked, g_value_error_stop_iteration.get()) {}

UnsupportedConversion::UnsupportedConversion() noexcept
    : shared_error(internal::unchecked, g_value_error_unsupported_conversion.get()) {}

namespace internal {

String short_display(Any const& value) {
    string_builder out;
    format_arg(out, value, true, kMaxQuotedLength + 1);
    return shortened(out.build());
}

String quoted(Any const& value) {
    if (unwrap(value).is(object_kind::none)) return {};
    String const text = String::cast(value);
    return text ? shortened(text) : short_display(value);
}

Error error_recursion() noexcept try { return Error("Recursion detected!"); } catch (...) {
    return BadAlloc();
}

Error error_index_out_of_range(int64_t index) {
    Error const error("Index out of range: {}."_string.arg(index));
    error.setCause(std::make_exception_ptr(std::out_of_range("index")));
    return error;
}

Error raw_error(Any const& value) {
    if (auto const* reference = value.object_if<object_value_weak_ref>()) return raw_error(reference->resolve());
    return value.is(object_kind::instance) ? Error::cast(value) : empty_handle<Error>();
}

Any allocate_error(native_class& cls, String message) {
    Any error = cls.allocate();
    Error::$_message.store(error, std::move(message));
    return error;
}

void create_shared_errors() {
    for (shared_error_cell* cell :
         {&g_value_error_bad_alloc, &g_value_error_frozen, &g_value_error_internal, &g_value_error_unknown,
          &g_value_error_stop_iteration, &g_value_error_unsupported_conversion})
        cell->get();
}

Error helpers::error_method_not_found(String const& method, Any const& object) noexcept try {
    return Error("{}: Method not found: {}"_string.arg(internal::quoted(class_of(object).name()), method));
} catch (...) {
    return BadAlloc();
}

}  // namespace internal
}  // namespace quor
