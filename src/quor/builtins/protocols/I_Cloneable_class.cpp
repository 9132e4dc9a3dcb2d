#include <algorithm>

#include "quor/builtins/logging/logging.h"
#include "quor/builtins/logging/warnings.h"
#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"

namespace quor {

using namespace internal;

namespace {

/// An implementation that a derived class may bind as its `clone` or `deepClone`.
struct default_copy {
    char const* name;
    I_Callable_Generic (*make)();
    char const* doc;
};

constexpr default_copy kDefaultCopies[] = {
    {"cloneFields", closure<&I_Cloneable::cloneFields>,
     "Default implementation to create new instances with copied fields."},
    {"clonePersistentFields", closure<&I_Cloneable::clonePersistentFields>,
     "Default implementation to create new instances with copied persistent fields."},
    {"copyFields", closure<&I_Cloneable::copyFields>,
     "Default implementation to create new instances with copied fields, but without calling 'clone' on child "
     "objects."},
    {"copyPersistentFields", closure<&I_Cloneable::copyPersistentFields>,
     "Default implementation to create new instances with copied persistent fields, but without calling 'clone' on "
     "child objects."},
    {"deepCloneFields", closure<&I_Cloneable::deepCloneFields>,
     "Default implementation to create new instances with deep copied fields."},
    {"deepClonePersistentFields", closure<&I_Cloneable::deepClonePersistentFields>,
     "Default implementation to create new instances with deep copied persistent fields."},
};

bool is_default_copy(I_Callable_Generic const& method) {
    auto const* callable = method.object_if<object_value_callable>();
    return callable && std::ranges::any_of(kDefaultCopies, [&](default_copy const& copy) {
               return callable->as_pointer() == copy.make().object<object_value_callable>().as_pointer();
           });
}

bool has_ignore_warnings_annotation(Any const& value) {
    I_HasAnnotations const annotated = I_HasAnnotations::cast(value);
    return annotated && annotated.hasAnnotation(Any::$$$ignoreWarnings);
}

/// Reports a copying method that was written for an ancestor, and so knows nothing of the class's own fields.
Result<None> check_overridden(object_value_class const& cls, method_key const& key, WarningID warning) {
    if (!is_warning_enabled(warning)) return None();
    I_Callable_Generic const* method = cls.find_method(key);
    object_value_class const* definer = cls.defining_class_of_method(key);
    if (!method || !definer || definer == &cls || definer == cls.generic_class()) return None();
    if (is_default_copy(*method) || has_ignore_warnings_annotation(*method)) return None();

    String const message =
        "[{}] Need to override the '{}' method defined into '{}'."_string.arg(cls.name(), key.name(), definer->name());
    if (is_warning_enabled(WarningID::WARNING_IS_ERROR)) return Error(message);
    log_warning(message);
    return None();
}

struct I_Cloneable_Impl {
    static Result<None> validator(Class_Generic const& derived) {
        object_value_class const& cls = class_object(derived);
        if (cls.is_abstract()) return None();
        Result<None> const verdict = check_overridden(cls, I_Cloneable::$clone, WarningID::CLASS_INHERITED_CLONE);
        return verdict.isError()
                   ? verdict
                   : check_overridden(cls, I_Cloneable::$deepClone, WarningID::CLASS_INHERITED_DEEP_CLONE);
    }
};

void define_cloneable(class_builder& c) {
    c.abstract().validator<&I_Cloneable_Impl::validator>();
    c.doc(
        "Interface for objects that can be cloned.\n\n**C++**\n"
        "It's good idea to add 'copy' and 'deepClone' methods with specialized result type in nested classes.");

    c.abstract_method(I_Cloneable::$clone, "( self ) -> @Self")
        .importance(kImportanceSecondary)
        .doc("Creates new copy of an object, shares child objects.");
    c.abstract_method(I_Cloneable::$deepClone, "( self ) -> @Self")
        .importance(kImportanceSecondary)
        .doc("Creates new object via deep copying of a source object.");
    for (default_copy const& copy : kDefaultCopies)
        c.method(copy.name, copy.make(), "obj").independent().importance(kImportanceInternal).doc(copy.doc);
}

}  // namespace

constinit native_class I_Cloneable::definition{kCast, {.name = "I_Cloneable", .define = define_cloneable}};

}  // namespace quor
