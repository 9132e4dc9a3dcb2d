#include "quor/core/callable/I_Callable.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class I_Callable_Generic::definition{kCast,
                                                                {.name = "I_Callable<R>", .define = define_class}};

}  // namespace quor
