#include "quor/core/callable/ConstantCallable.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class ConstantCallable_Generic::definition{
    kCast, {.name = "ConstantCallable<R>", .define = define_class}};

}  // namespace quor
