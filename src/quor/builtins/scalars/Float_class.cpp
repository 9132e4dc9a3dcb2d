#include "quor/builtins/scalars/Float.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class Float::definition{kCast, {.name = "Float", .define = define_class}};

}  // namespace quor
