#include "quor/builtins/collections/HashSet.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class HashSet_Generic::definition{kCast, {.name = "HashSet<T>", .define = define_class}};

}  // namespace quor
