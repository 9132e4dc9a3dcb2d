#include "quor/builtins/protocols/I_Set.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class I_Set_Generic::definition{kCast, {.name = "I_Set<T>", .define = define_class}};

}  // namespace quor
