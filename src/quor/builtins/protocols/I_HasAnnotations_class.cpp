#include "quor/builtins/protocols/I_HasAnnotations.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class I_HasAnnotations::definition{kCast,
                                                              {.name = "I_HasAnnotations", .define = define_class}};

}  // namespace quor
