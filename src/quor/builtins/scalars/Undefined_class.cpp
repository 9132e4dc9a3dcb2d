/*
 * Gives Undefined a class definition whose define step adds nothing to the class.
 */
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class Undefined::definition{kCast, {.name = "Undefined", .define = define_class}};

}  // namespace quor
