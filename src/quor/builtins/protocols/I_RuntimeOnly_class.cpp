#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class I_RuntimeOnly::definition{kCast, {.name = "I_RuntimeOnly", .define = define_class}};

}  // namespace quor
