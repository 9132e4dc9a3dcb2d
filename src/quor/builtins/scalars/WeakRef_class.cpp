#include "quor/builtins/scalars/WeakRef.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class WeakRef_Generic::definition{kCast, {.name = "WeakRef<T>", .define = define_class}};

}  // namespace quor
