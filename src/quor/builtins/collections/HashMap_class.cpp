#include "quor/builtins/collections/HashMap.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class HashMap_Generic::definition{kCast, {.name = "HashMap<K, V>", .define = define_class}};

}  // namespace quor
