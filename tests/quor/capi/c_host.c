// A host in plain C11. With an argument it stops the runtime before it exits.

#include <stdio.h>
#include <stdlib.h>
#include <string.h>

#include "quor/capi/quor.h"

// An expression, so it works as a statement anywhere, and it keeps the text of the condition for
// the message.
#define CHECK(condition) ((condition) ? (void)0 : fail(#condition, __LINE__))

static void fail(char const* condition, int line) {
    fprintf(stderr, "line %d: %s\n", line, condition);
    // Ends the process at the first failure, so later steps never run on a broken state.
    exit(EXIT_FAILURE);
}

/// Drops the reference.
static bool is_text(Quor_Object* string, char const* expected) {
    char const* const text = Quor_String_Value_Utf8(string, NULL);
    bool const equal = text && strcmp(text, expected) == 0;
    // The reference is dropped after the comparison, because `text` belongs to the string and may
    // vanish with it.
    Quor_DecRef(string);
    return equal;
}

static void calls_a_module_function(void) {
    Quor_Object* const display = Quor_FindFunction("quor.display");
    CHECK(display);
    // Arguments come as a tag and its value, and a 0 ends the list. The cast matters: an uncast
    // 1234 would be passed as an int, while 'i' reads 64 bits.
    CHECK(is_text(_Quor_Invoke(display, 'i', (int64_t)1234, 0), "1234"));
    CHECK(!Quor_Error_Occurred());
}

static void reports_a_wrong_argument(void) {
    Quor_Object* const kind_of = Quor_FindFunction("kind_of");
    Quor_Object* const error = _Quor_Invoke(kind_of, 'b', 1, 'f', 2.5, 0);
    // The returned Error is the very object in the slot. The result is a reference of its own and
    // is released separately below.
    CHECK(error && error == Quor_Error_Occurred());
    CHECK(_Quor_Invoke(kind_of, 'o', error, 'o', Quor_FindFunction("BadArgument"), 0) == Quor_TRUE());
    Quor_DecRef(error);
}

static Quor_Object* scale(Quor_Object* arguments) {
    int32_t count;
    double factor;
    // On a mismatch the Error is taken out of the slot and becomes the callback's result, so the
    // caller receives it.
    if (!Quor_Sequence_Bind_Variadic(arguments, 'i', &count, 'd', &factor, 0)) return Quor_Error_Occurred_Take();
    return Quor_Float_New(count * factor);
}

static void is_called_back(void) {
    Quor_Object* const callable = Quor_Invokable_New(scale);
    Quor_Object* const product = _Quor_Invoke(callable, 'b', 3, 'f', 0.5, 0);
    CHECK(Quor_Float_Value(product) == 1.5);
    Quor_DecRef(product);

    // This Error is still in the slot when the process exits.
    Quor_DecRef(_Quor_Invoke(callable, 'b', 3, 'f', 0.5, 'u', u"extra", 0));
    // `scale` binds two arguments and was given three.
    CHECK(is_text(Quor_Error_Message(Quor_Error_Occurred()), "Arguments count mismatch."));
    Quor_DecRef(callable);
}

int main(int count, char** arguments) {
    (void)arguments;
    CHECK(quor_init());
    // Runs first because it checks that the slot is empty, and the other two leave an Error there.
    calls_a_module_function();
    reports_a_wrong_argument();
    is_called_back();
    // Both ways of ending must work with an Error still stored: stopping the runtime first, or
    // simply exiting.
    if (count > 1) quor_fini();
    return EXIT_SUCCESS;
}
