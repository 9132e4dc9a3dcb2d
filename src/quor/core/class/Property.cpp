/*
 * Implements the native side of a property description. The data lives in the slots of the object
 * behind the handle, which is why the setters can be const. Readers take the raw slot and cast it
 * on the way out, falling back to a default or to the getter's own data where a slot is empty.
 */
#include "quor/core/class/Property.h"

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/enums/Importance.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/class/Class.h"
#include "quor/core/error/Error.h"

namespace quor {

using namespace internal;

Property::Property(I_Callable_Generic getter, String doc)
    : Property(std::move(getter), empty_handle<I_Callable_Generic>(), std::move(doc)) {}

// Allocates a new object and then fills its slots. The shorter constructor comes through here too,
// with an empty setter.
Property::Property(I_Callable_Generic getter, I_Callable_Generic setter, String doc)
    : annotated_handle(unchecked, definition.allocate()) {
    $_getter.store(*this, std::move(getter));
    $_setter.store(*this, std::move(setter));
    $_doc.store(*this, std::move(doc));
}

I_Callable_Generic Property::getter() const { return I_Callable_Generic::cast($_getter.raw(*this)); }

Option<I_Callable<None>> Property::setter() const {
    Any const stored = $_setter.raw(*this);
    // Only a filled slot is cast to a callable. Wrapping that result in Any gives both arms of the
    // conditional the same type.
    return as_handle<Option<I_Callable<None>>>(stored ? Any(I_Callable_Generic::cast(stored)) : stored);
}

Any Property::getValue(Any const& object) const {
    I_Callable_Generic const function = getter();
    // The Error is returned as the value, not thrown, so callers have to test what they get.
    if (!function) return Error("The property has no getter."_string);
    // A getter that merely holds a constant is not called at all; its value is read directly.
    if (auto const* callable = function.object_if<object_value_callable>(); callable && callable->is_value())
        return function.object<object_value_callable_constant>().value();
    // The condition covers both tests before the `?`. A getter without parameters is called bare,
    // while one that takes `self` receives `object`.
    return function.isIndependent() || function.parameterCount() == 0 ? function() : function(object);
}

String Property::doc() const {
    // An empty own text counts as absent, so setDoc() with an empty String brings the getter's
    // text back.
    if (String own = $_doc.raw(*this).asOr<String>(); !own.isEmpty()) return own;

    I_HasDoc const documented = I_HasDoc::cast(getter());
    return documented ? documented.doc() : String();
}

void Property::setDoc(String doc) const { $_doc.store(*this, std::move(doc)); }

Importance Property::importance() const {
    Importance const stored = Importance::cast($_importance.raw(*this));
    return stored ? stored : Importance(Importance::DEFAULT);
}

void Property::setImportance(Importance const& importance) const { $_importance.store(*this, importance); }

int32_t Property::importanceLevel() const {
    // Reads the same slot as importance(), but as a number, so no Importance object has to be
    // made.
    Integer const level = Integer::cast($_importance.raw(*this));
    return static_cast<int32_t>(level ? level.value() : int64_t{kImportanceDefault});
}

void Property::setImportanceLevel(int32_t level) const { $_importance.store(*this, level); }

Class_Generic Property::definingClass() const { return Class_Generic::cast($_class.raw(*this)); }

Property Property::clone() const { return Result<Property>::from($clone(*this)).unwrap(); }

// A failure stays in the Result, whereas clone() unwraps it at once.
Result<Property> Property::deepClone() const { return Result<Property>::from($deepClone(*this)); }

}  // namespace quor
