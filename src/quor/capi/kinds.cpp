/*
 * Tells C code what kind of value a handle holds, and lends it the constant objects. Each check is
 * one cast to the handle type of its kind, true when an object comes back. The checks leave the
 * thread's error slot alone, so false is an answer and not a reported failure.
 */
#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/Tuple.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/capi/boundary.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/bytes/ByteArray.h"

using namespace quor;
using namespace quor::capi;

namespace {

template <class Handle>
bool is(Quor_Object* object) noexcept {
    // Only the pointer is compared, not the value, so that false, 0 and an empty list pass their
    // own checks.
    return quietly([&] { return Handle::cast(shared(object)).get() != nullptr; });
}

}  // namespace

bool Quor_Boolean_Check(Quor_Object* object) { return is<Boolean>(object); }
bool Quor_Boxed_Check(Quor_Object* object) { return is<Boxed_Generic>(object); }
bool Quor_ByteArray_Check(Quor_Object* object) { return is<ByteArray>(object); }
bool Quor_Class_Check(Quor_Object* object) { return is<Class_Generic>(object); }
bool Quor_Error_Check(Quor_Object* object) { return is<Error>(object); }
bool Quor_Float_Check(Quor_Object* object) { return is<Float>(object); }
bool Quor_Integer_Check(Quor_Object* object) { return is<Integer>(object); }
bool Quor_Invokable_Check(Quor_Object* object) { return is<I_Callable_Generic>(object); }
bool Quor_Lazy_Check(Quor_Object* object) { return is<Computed_Generic>(object); }
bool Quor_List_Check(Quor_Object* object) { return is<List_Generic>(object); }
bool Quor_None_Check(Quor_Object* object) { return is<None>(object); }
bool Quor_String_Check(Quor_Object* object) { return is<String>(object); }
bool Quor_Tuple_Check(Quor_Object* object) { return is<Tuple_Generic>(object); }
bool Quor_Undefined_Check(Quor_Object* object) { return is<Undefined>(object); }
bool Quor_WeakRef_Check(Quor_Object* object) { return is<WeakRef_Generic>(object); }

Quor_Object* Quor_TRUE() { return handle_of(internal::g_value_boolean_true); }
Quor_Object* Quor_FALSE() { return handle_of(internal::g_value_boolean_false); }
// None goes out as NULL, while the other constants are objects. Since a result may also be the
// None object, a caller should test with `Quor_None_Check` and not compare with this.
Quor_Object* Quor_NONE() { return nullptr; }
Quor_Object* Quor_UNDEFINED() { return handle_of(internal::g_value_undefined); }
