#include "quor/builtins/collections/mutable/I_MutableSequence.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class I_MutableSequence_Generic::definition{
    kCast, {.name = "I_MutableSequence<T>", .define = define_class}};

}  // namespace quor
