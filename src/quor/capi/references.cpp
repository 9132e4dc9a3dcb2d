/*
 * Counts references for C code, and evaluates lazy values and makes and resolves weak references.
 */
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/capi/boundary.h"

using namespace quor;
using namespace quor::capi;

namespace {

Computed_Generic lazy_value(Quor_Object* handle) {
    argument const lazy(handle);
    // Comes before the cast, so that a lazy value whose result is an Error fails with that Error.
    lazy.throw_error();
    // Casts the handle as it was passed, because the evaluated value is no longer the lazy one.
    return lazy.required(Computed_Generic::cast(lazy.given()), "Not a 'Lazy': {}.");
}

}  // namespace

void Quor_IncRef(Quor_Object* object) {
    if (object) object_of(object)->retain();
}

void Quor_DecRef(Quor_Object* object) {
    if (object) object_of(object)->release();
}

Quor_Object* Quor_NewRef(Quor_Object* object) { return new_reference(shared(object)); }

Quor_Object* Quor_Lazy_Evaluate(Quor_Object* lazy) {
    return reporting([&] { return new_reference(lazy_value(lazy).evaluate()); });
}

bool Quor_Lazy_IsEvaluated(Quor_Object* lazy) {
    return reporting([&] { return lazy_value(lazy).isEvaluated(); });
}

Quor_Object* Quor_WeakRef_New(Quor_Object* target) {
    return quietly([&] { return new_reference(WeakRef_Generic::createInstance(shared(target))); });
}

Quor_Object* Quor_WeakRef_Resolve(Quor_Object* reference) {
    return reporting([&] {
        argument const weak(reference);
        // An Error is returned and not thrown, since the NULL of a throw would look like a target
        // that is gone.
        if (weak.report_error()) return new_reference(weak.given());
        return new_reference(weak.required(WeakRef_Generic::cast(weak.given()), "Not a 'WeakRef': {}.").resolve());
    });
}
