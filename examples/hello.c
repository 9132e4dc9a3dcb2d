// Starts the runtime and calls one of its functions, through the C interface. It needs no engine.

#include <stdio.h>

#include <kestrimor_version.h>
#include <quor/capi/quor.h>

int main(void) {
    if (!quor_init()) return 1;

    Quor_DecRef(
        _Quor_Invoke(Quor_FindFunction("quor.print"), 's', "Hello from kestrimor ", 's', kestrimor_version(), 0));
    if (!Quor_Error_Occurred()) return 0;

    Quor_Object* message = Quor_Error_Message(Quor_Error_Occurred());
    fprintf(stderr, "%s\n", Quor_String_Value_Utf8(message, NULL));
    Quor_DecRef(message);
    return 1;
}
