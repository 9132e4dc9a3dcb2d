#include "quor/core/class/Field.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class Field::definition{kCast, {.name = "Field", .define = define_class, .early_slots = 10}};

}  // namespace quor
