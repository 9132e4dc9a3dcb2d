/*
 * Defines the native class object of `Ellipsis_Generic`: its script name and the cast rule that
 * recognises packs.
 */
#include "quor/builtins/collections/Ellipsis.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class Ellipsis_Generic::definition{kCast, {.name = "Ellipsis<T>", .define = define_class}};

}  // namespace quor
