#include "quor/builtins/enums/Ordering.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class Ordering::definition{kCast, {.name = "Ordering", .define = define_class}};

}  // namespace quor
