#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class I_Immutable::definition{kCast, {.name = "I_Immutable", .define = define_class}};

}  // namespace quor
