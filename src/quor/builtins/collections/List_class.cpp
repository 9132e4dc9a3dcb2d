#include "quor/builtins/collections/List.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class List_Generic::definition{kCast, {.name = "List<T>", .define = define_class}};

}  // namespace quor
