#include "quor/builtins/collections/Tuple.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class Tuple_Generic::definition{kCast, {.name = "Tuple<...>", .define = define_class}};

}  // namespace quor
