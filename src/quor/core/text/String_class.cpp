/*
 * Sets up the native class record for `String`, constant-initialised, with a define callback whose
 * body is empty.
 */
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/text/String.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class String::definition{kCast, {.name = "String", .define = define_class}};

}  // namespace quor
