#include "quor/builtins/collections/mutable/I_MutableSet.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class I_MutableSet_Generic::definition{kCast,
                                                                  {.name = "I_MutableSet<T>", .define = define_class}};

}  // namespace quor
