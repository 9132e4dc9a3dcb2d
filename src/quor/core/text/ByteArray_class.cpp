#include "quor/core/class/builders/class_builder.h"
#include "quor/core/text/ByteArray.h"

namespace quor {
namespace {

void define_class(internal::class_builder&) {}  // NOT_YET_DECLARED

}  // namespace

constinit internal::native_class ByteArray::definition{kCast, {.name = "ByteArray", .define = define_class}};

}  // namespace quor
