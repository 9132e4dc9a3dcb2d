#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {

namespace {

void define_runtime_only(internal::class_builder& c) {
    c.importance(internal::kImportanceSecondary)
        .doc(
            "Base class for objects that must not to be saved into a storage.\n"
            "For example, that can be wrapper around of native pointer.");
}

}  // namespace

constinit internal::native_class I_RuntimeOnly::definition{kCast,
                                                           {.name = "I_RuntimeOnly", .define = define_runtime_only}};

}  // namespace quor
