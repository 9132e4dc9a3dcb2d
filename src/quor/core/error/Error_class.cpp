#include "quor/core/class/builders/class_builder.h"
#include "quor/core/error/error_hooks.h"

namespace quor {
namespace {

using internal::class_builder;
using internal::native_class;

constexpr uint32_t kErrorSlots = 3;

struct Error_Impl {
    static void init(Error const& self, String const& message) { self.setMessage(message); }
    static void post_init(Error const& self) { internal::report_new_error(self); }
};

void define_error(class_builder& c) {
    c.extends<I_Immutable, I_RuntimeOnly>()
        .doc("A runtime error object with an optional description.")
        .example_cpp(R"(const Result<Integer> r = Error( "Message"_string );)");
    c.post_init<&Error_Impl::post_init>();
    c.fields(Error::$_message, Error::$_stack, Error::$_value);

    c.method<&Error_Impl::init>(Any::$__init__, "self, message")
        .defaults(String())
        .example_cpp(R"(const auto err = Error( "Message"_string );)");
    c.method<&Error::installErrorHandler>(Error::$installErrorHandler, "handler")
        .independent()
        .doc(
            "Installs a global error handler which is called on each created `Error`.\n"
            "Returns the previous handler, if any.");

    c.property(Error::$$message)
        .get_set(Error::$_message)
        .doc("Error's message.")
        .example_cpp(R"(Error( "Message"_string ).message();)");
    c.property(Error::$$stack)
        .get_set(Error::$_stack)
        .doc("Call stack trace where the error originated.")
        .example_cpp(R"(Error( "Message"_string ).stack();)");
    c.property(Error::$$value)
        .get_set(Error::$_value)
        .doc("Associated value with the error.")
        .example_cpp(R"(Error( "Message"_string ).value();)");
}

void define_bad_argument(class_builder& c) { c.extends<Error>().doc("Special result to notify about bad argument."); }

/// A class whose one instance is shared, so that scripts cannot construct another.
void define_shared_error(class_builder& c, char const* doc) {
    c.abstract().extends<Error>().doc(doc);
    c.abstract_method(Any::$__init__);
    c.property(Error::$$message).overrides<Error>().constant(c.name());
}

void define_bad_alloc(class_builder& c) { define_shared_error(c, "Special result to notify about bad allocation."); }

void define_stop_iteration(class_builder& c) {
    define_shared_error(c, "Special result to notify about finished iteration.");
}

void define_unsupported_conversion(class_builder& c) {
    define_shared_error(c, "Special result to notify about unsupported conversion.");
}

constexpr internal::class_recipe error_recipe(char const* name, void (*define)(class_builder&)) {
    return {.name = name, .define = define, .early_slots = kErrorSlots, .early_bit = internal::builtin_class::Error};
}

}  // namespace

constinit native_class Error::definition{kCast, error_recipe("Error", define_error)};
constinit native_class BadArgument::definition{kCast, error_recipe("BadArgument", define_bad_argument)};
constinit native_class BadAlloc::definition{kCast, error_recipe("BadAlloc", define_bad_alloc)};
constinit native_class StopIteration::definition{kCast, error_recipe("StopIteration", define_stop_iteration)};
constinit native_class UnsupportedConversion::definition{
    kCast, error_recipe("UnsupportedConversion", define_unsupported_conversion)};

}  // namespace quor
