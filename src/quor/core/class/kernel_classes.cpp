#include "quor/core/class/kernel_classes.h"

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/core/class/Field.h"
#include "quor/core/class/Property.h"
#include "quor/core/error/Error.h"
#include "quor/core/type/Type.h"
#include "quor/core/type/kinds/TypeVariable.h"
#include "quor/core/type/kinds/Untyped.h"

namespace quor::internal {

void define_kernel_classes() {
    create_shared_errors();

    // Every class with early slots belongs here: until it is defined, its instances have no members.
    for (native_class* cls :
         {&I_RuntimeOnly::definition, &I_Immutable::definition, &I_Cloneable::definition, &I_HasName::definition,
          &I_HasDoc::definition, &I_HasAnnotations::definition, &Property::definition, &Field::definition,
          &Type::definition, &TypeVariable::definition, &Error::definition, &BadArgument::definition,
          &BadAlloc::definition, &StopIteration::definition, &UnsupportedConversion::definition})
        cls->get();

    // `Type::isAny` and `isUntyped` compare with these, and cannot fail.
    Any::getType();
    Untyped::getType();
}

}  // namespace quor::internal
