// A plug-in that uses the C interface, which `plugin_test` unloads.

#include "quor/capi/quor.h"

static Quor_Object* callback(Quor_Object* arguments) { return Quor_NewRef(arguments); }
static void deleter(void* address) { (void)address; }

void give_object(void) { Quor_DecRef(Quor_Integer_New(7)); }
void give_callback(void) { Quor_DecRef(Quor_Invokable_New(callback)); }
void give_deleter(void) { Quor_DecRef(Quor_Boxed_New(NULL, deleter)); }
