#include "quor/core/callable/CppCallable.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class CppCallable_Generic::definition{kCast,
                                                                 {.name = "CppCallable<R>", .define = define_class}};

}  // namespace quor
