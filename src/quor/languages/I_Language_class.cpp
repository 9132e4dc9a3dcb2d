#include "quor/core/class/builders/class_builder.h"
#include "quor/languages/I_Language.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class I_Language::definition{kCast, {.name = "I_Language", .define = define_class}};

}  // namespace quor
