#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

// NOT_YET_DECLARED in full
void define_class(internal::class_builder& c) {
    c.abstract();
    c.abstract_method<I_Cloneable>("clone", "self");
    c.abstract_method<I_Cloneable>("deepClone", "self");
}

}  // namespace

constinit internal::native_class I_Cloneable::definition{kCast, {.name = "I_Cloneable", .define = define_class}};

}  // namespace quor
