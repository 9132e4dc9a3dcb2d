#include "quor/core/class/builders/class_builder.h"
#include "quor/core/signature/Signature.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class Signature::definition{kCast, {.name = "Signature", .define = define_class}};

}  // namespace quor
