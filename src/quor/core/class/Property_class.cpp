#include "quor/core/class/Property.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class Property::definition{kCast,
                                                      {.name = "Property", .define = define_class, .early_slots = 6}};

}  // namespace quor
