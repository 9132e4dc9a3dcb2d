// Watches a list by a callback with data of its own, through the C interface.

#include <stdarg.h>
#include <stdio.h>
#include <stdlib.h>

#include <quor/capi/quor.h>

/// The entries of a class's definition that are used here.
enum { kExtends = 9, kFields = 10, kMethodsOverride = 23 };

/// Passes a call's result on, or ends the program with the message of its failure.
static Quor_Object* checked(Quor_Object* result) {
    if (!Quor_Error_Occurred()) return result;
    fprintf(stderr, "%s\n", Quor_String_Value_Utf8(Quor_Error_Message(Quor_Error_Occurred()), NULL));
    exit(EXIT_FAILURE);
}

/// A new list that takes over the references, of which NULL is the end.
static Quor_Object* list_of(Quor_Object* item, ...) {
    Quor_Object* list = Quor_List_New();
    va_list items;
    va_start(items, item);
    for (; item; item = va_arg(items, Quor_Object*)) {
        Quor_DecRef(Quor_List_Append(list, item));
        Quor_DecRef(item);
    }
    va_end(items);
    return list;
}

/// Gets the listener and the sequence of what it is called with.
static Quor_Object* hear(Quor_Object* arguments) {
    // Also a binding that fails may have made a reference.
    Quor_Object *self = NULL, *heard = NULL, *failure = NULL;
    if (Quor_Sequence_Bind_Variadic(arguments, 'o', &self, 'o', &heard, 0)) {
        Quor_Object* box = Quor_GetFieldValue(self, "data");
        int* count = *(int**)Quor_Boxed_Value(box);
        printf("%d: message %d\n", ++*count, (int)Quor_Sequence_At_Int64(heard, 0));
        Quor_DecRef(box);
    } else {
        failure = Quor_Error_Occurred_Take();
    }
    Quor_DecRef(heard);
    Quor_DecRef(self);
    return failure;
}

/// A signal is a callable whose parameters are declared, so a class derived from it need only say what a call does.
static Quor_Object* define_listener(void) {
    Quor_Object* signal = Quor_FindFunction("quor.Signal");
    Quor_Object* call = Quor_Invokable_New(hear);
    Quor_SetPropertyValue_Utf8(call, "name", "call");
    Quor_Object* definition =
        list_of(Quor_String_New_Utf8("Listener"), list_of(Quor_Integer_New(kExtends), Quor_NewRef(signal), NULL),
                list_of(Quor_Integer_New(kFields), Quor_String_New_Utf8("data"), NULL),
                list_of(Quor_Integer_New(kMethodsOverride), Quor_NewRef(signal), call, NULL), NULL);
    Quor_Object* listener = checked(_Quor_Invoke(Quor_FindFunction("quor.defclass"), 'o', definition, 0));
    Quor_DecRef(definition);
    return listener;
}

int main(void) {
    if (!quor_init()) return EXIT_FAILURE;

    int count = 0;
    Quor_Object* data = Quor_Boxed_New(&count, NULL);
    Quor_Object* class = define_listener();
    Quor_Object* listener = checked(_Quor_Invoke(class, 's', "( id: Integer, value: Any )", 0));
    Quor_SetFieldValue(listener, "data", data);

    Quor_Object* list = Quor_List_New();
    Quor_DecRef(checked(_Quor_Invoke(Quor_FindFunction("quor.watch"), 'o', list, 'o', listener, 0)));
    Quor_DecRef(Quor_List_Append(list, Quor_TRUE()));
    Quor_DecRef(Quor_List_Append(list, Quor_TRUE()));

    Quor_DecRef(list);
    Quor_DecRef(listener);
    Quor_DecRef(class);
    Quor_DecRef(data);
    return EXIT_SUCCESS;
}
