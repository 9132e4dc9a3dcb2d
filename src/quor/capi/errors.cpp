/*
 * Lends or hands over the thread's last Error, and makes Errors and reads their texts for C code.
 */
#include "quor/capi/boundary.h"

using namespace quor;
using namespace quor::capi;

namespace {

Quor_Object* text_of(Quor_Object* handle, String (Error::*field)() const noexcept) noexcept {
    return reporting([&] {
        Any const given = shared(handle);
        // The handle is cast directly, because `argument` would treat an Error as a failed input,
        // and here it is the expected one.
        Error const error = Error::cast(given);
        if (!error) throw Error("Not an 'Error': {}."_string.arg(internal::quoted(given)));
        return new_reference((error.*field)());
    });
}

}  // namespace

Quor_Object* Quor_Error_Occurred() { return handle_of(last_error()); }
// The slot's own reference leaves with the result, so the caller must drop it.
Quor_Object* Quor_Error_Occurred_Take() { return new_reference(exchange_last_error({})); }
void Quor_Error_Clear() { exchange_last_error({}); }

Quor_Object* Quor_Error_New(char const* message) {
    return quietly([&] { return new_reference(Error(String(message))); });
}

Quor_Object* Quor_Error_Message(Quor_Object* error) { return text_of(error, &Error::message); }
Quor_Object* Quor_Error_Stack(Quor_Object* error) { return text_of(error, &Error::stack); }
