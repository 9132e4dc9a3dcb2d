#include "quor/core/class/builders/class_builder.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class Type::definition{kCast, {.name = "Type", .define = define_class, .early_slots = 9}};

}  // namespace quor
