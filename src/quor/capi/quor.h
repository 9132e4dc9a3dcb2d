#pragma once

// The C interface of the runtime. Call `quor_init` first; after that any thread may call any function.
//
// Handles. NULL is None, and is accepted wherever a handle is. Every handle argument is borrowed. Each function says
// whether its result is a NEW reference, which the caller drops with `Quor_DecRef`, or a BORROWED one.
//
// Failures. Each thread has a last-error slot. A function that FAILS stores an Error there and returns NULL, false or
// 0; when it succeeds, an earlier Error stays. A function that SETS THE SLOT also empties it on success. The others
// never touch it, and those of them that make an object return NULL when memory runs out. After a callback or a deleter
// of the host, the slot is as it was before.
//
// NULL from a failed reader, or from `Quor_WeakRef_Resolve` once the target is gone, is None to the next call, and so
// may mean all there is: check it before.
//
// A function that can fail first evaluates a lazy argument and resolves a weak reference. If that gives an Error, it
// fails with that very Error.
//
// Lengths count bytes or code units, without a terminator. A negative one counts as 0; one that an `int` cannot hold is
// a failure. A `length` out-pointer may be NULL, and is written only on success.
//
// A LENT pointer is valid while the object lives, and is never written or freed by the caller. For a lazy argument
// the object is its result, and for an instance of a class derived from String its text at the time; since both can be
// dropped at any time, the thread keeps the latest 64 of those.

#include <stdbool.h>
#include <stdint.h>
#include <uchar.h>
#include <wchar.h>

#include "quor/core/module/quor_init.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct Quor_Object Quor_Object;

// ---- References

void Quor_IncRef(Quor_Object* object);
void Quor_DecRef(Quor_Object* object);
/// NEW: the same handle.
Quor_Object* Quor_NewRef(Quor_Object* object);

// ---- Errors

/// BORROWED until the slot next changes: the thread's last Error, or NULL.
Quor_Object* Quor_Error_Occurred(void);
/// NEW: the same, leaving the slot empty.
Quor_Object* Quor_Error_Occurred_Take(void);
void Quor_Error_Clear(void);

/// NEW: an Error with that UTF-8 message. It is a value like any other, and is not stored in the slot.
Quor_Object* Quor_Error_New(char const* message);

// NEW: a String. Both FAIL for what is no Error.
Quor_Object* Quor_Error_Message(Quor_Object* error);
Quor_Object* Quor_Error_Stack(Quor_Object* error);

// ---- Kinds. A check sees through lazy values and weak references, unless it asks for one, and converts nothing.

bool Quor_Boolean_Check(Quor_Object* object);
bool Quor_Boxed_Check(Quor_Object* object);
bool Quor_ByteArray_Check(Quor_Object* object);
bool Quor_Class_Check(Quor_Object* object);
bool Quor_Error_Check(Quor_Object* object);
bool Quor_Float_Check(Quor_Object* object);
/// Also true for a value of an enumeration.
bool Quor_Integer_Check(Quor_Object* object);
/// Also true for a class.
bool Quor_Invokable_Check(Quor_Object* object);
bool Quor_Lazy_Check(Quor_Object* object);
bool Quor_List_Check(Quor_Object* object);
/// True for NULL and for the None object; a result may be either.
bool Quor_None_Check(Quor_Object* object);
bool Quor_String_Check(Quor_Object* object);
bool Quor_Tuple_Check(Quor_Object* object);
bool Quor_Undefined_Check(Quor_Object* object);
bool Quor_WeakRef_Check(Quor_Object* object);

// BORROWED for good. Dropping one does no harm.
Quor_Object* Quor_TRUE(void);
Quor_Object* Quor_FALSE(void);
Quor_Object* Quor_NONE(void);
Quor_Object* Quor_UNDEFINED(void);

// ---- Scalars

/// The truth value of anything. FAILS only for an Error.
bool Quor_Boolean_Value(Quor_Object* object);

// Both FAIL for what cannot be coerced.
int64_t Quor_Integer_Value(Quor_Object* object);
double Quor_Float_Value(Quor_Object* object);

// NEW, and never a shared object.
Quor_Object* Quor_Integer_New(int64_t value);
Quor_Object* Quor_Float_New(double value);

// ---- Byte arrays

/// NEW: a copy of the bytes; zeros if `data` is NULL.
Quor_Object* Quor_ByteArray_New(uint8_t const* data, int length);
/// NEW: over the caller's bytes, which must outlive the array and its slices unchanged; empty if `data` is NULL.
Quor_Object* Quor_ByteArray_NewStatic(uint8_t const* data, int length);
/// LENT. FAILS for what is no byte array.
uint8_t const* Quor_ByteArray_Data(Quor_Object* bytes, int* length);

// ---- Strings

// NEW: a copy of the text; NULL is the empty text. Invalid UTF-8 and UTF-16 is kept as it is, and invalid wide text
// gives the empty string.
Quor_Object* Quor_String_New_Utf8(char const* text);
Quor_Object* Quor_String_New_Utf8_Len(char const* text, int length);
Quor_Object* Quor_String_New_Utf16(char16_t const* text);
Quor_Object* Quor_String_New_Utf16_Len(char16_t const* text, int length);
Quor_Object* Quor_String_New_WideString(wchar_t const* text);
Quor_Object* Quor_String_New_WideString_Len(wchar_t const* text, int length);

/// LENT, and followed by a zero. FAILS for what is no string.
char const* Quor_String_Value_Utf8(Quor_Object* string, int* length);
/// LENT, and not always followed by a zero. FAILS for what is no string.
char16_t const* Quor_String_Value_Utf16(Quor_Object* string, int* length);

/// A terminated copy, which the caller frees with `Quor_FreeWideString`. FAILS for what is no string. When memory runs
/// out it returns NULL, with the length written and the slot untouched.
wchar_t* Quor_String_ToWideString(Quor_Object* string, int* length);
void Quor_FreeWideString(wchar_t* text);

// ---- Boxed pointers

/// Gets the address OF the host's pointer. It runs once, on whichever thread drops the last reference, and must return.
typedef void (*Quor_BoxedDeleter)(void* address);

/// NEW: a box that holds the pointer. `deleter` may be NULL, and is not called if no box can be made.
Quor_Object* Quor_Boxed_New(void* pointer, Quor_BoxedDeleter deleter);
/// LENT: the address OF the value in the box, so of the host's pointer. FAILS for what is no box.
void* Quor_Boxed_Value(Quor_Object* box);

// ---- Fields, properties and methods, by their UTF-8 names

// NEW: the value, or the Error of reading it. The slot is not touched.
Quor_Object* Quor_GetFieldValue(Quor_Object* object, char const* name);
Quor_Object* Quor_GetPropertyValue(Quor_Object* object, char const* name);

// These FAIL when the member cannot be read or its value cannot be converted.
bool Quor_GetFieldValue_Bool(Quor_Object* object, char const* name);
double Quor_GetFieldValue_Double(Quor_Object* object, char const* name);
int64_t Quor_GetFieldValue_Int64(Quor_Object* object, char const* name);
bool Quor_GetPropertyValue_Bool(Quor_Object* object, char const* name);
double Quor_GetPropertyValue_Double(Quor_Object* object, char const* name);
int64_t Quor_GetPropertyValue_Int64(Quor_Object* object, char const* name);

// Each setter SETS THE SLOT. Texts and bytes are copied, and NULL ones are empty.
void Quor_SetFieldValue(Quor_Object* object, char const* name, Quor_Object* value);
void Quor_SetFieldValue_Bool(Quor_Object* object, char const* name, bool value);
void Quor_SetFieldValue_ByteArray(Quor_Object* object, char const* name, uint8_t const* data, int length);
void Quor_SetFieldValue_Double(Quor_Object* object, char const* name, double value);
void Quor_SetFieldValue_Int64(Quor_Object* object, char const* name, int64_t value);
void Quor_SetFieldValue_Utf8(Quor_Object* object, char const* name, char const* text);
void Quor_SetFieldValue_Utf8_Len(Quor_Object* object, char const* name, char const* text, int length);
void Quor_SetFieldValue_Utf16(Quor_Object* object, char const* name, char16_t const* text);
void Quor_SetFieldValue_Utf16_Len(Quor_Object* object, char const* name, char16_t const* text, int length);

void Quor_SetPropertyValue(Quor_Object* object, char const* name, Quor_Object* value);
void Quor_SetPropertyValue_Bool(Quor_Object* object, char const* name, bool value);
void Quor_SetPropertyValue_ByteArray(Quor_Object* object, char const* name, uint8_t const* data, int length);
void Quor_SetPropertyValue_Double(Quor_Object* object, char const* name, double value);
void Quor_SetPropertyValue_Int64(Quor_Object* object, char const* name, int64_t value);
void Quor_SetPropertyValue_Utf8(Quor_Object* object, char const* name, char const* text);
void Quor_SetPropertyValue_Utf8_Len(Quor_Object* object, char const* name, char const* text, int length);
void Quor_SetPropertyValue_Utf16(Quor_Object* object, char const* name, char16_t const* text);
void Quor_SetPropertyValue_Utf16_Len(Quor_Object* object, char const* name, char16_t const* text, int length);

/// NEW: the method bound to the object, or NULL when there is none. The slot is not touched.
Quor_Object* Quor_BoundMethod(Quor_Object* object, char const* name);

// ---- Calls

/// BORROWED from its module or class: the function, class or method of that bare or dotted name, or NULL. A method, as
/// "quor.HashMap.get", is called with the object first.
Quor_Object* Quor_FindFunction(char const* name);

/// NEW: the result, which may be an Error. SETS THE SLOT, for which it evaluates a lazy result.
///
/// Each argument is a tag and a value; the tag 0 ends them, and an unknown tag is skipped without a value.
///
///     'b' int, passed as an Integer     'i' int64_t               'f' double              'o' Quor_Object*
///     's' char const*                   'u' char16_t const*       'w' wchar_t const*
Quor_Object* _Quor_Invoke(Quor_Object* callable, ...);

/// The same with the items of a sequence as the arguments, so that no variadic call is needed.
Quor_Object* Quor_InvokeWith(Quor_Object* callable, Quor_Object* arguments);

/// BORROWED for good: a callable that takes an object, the name of a method and up to ten arguments of that method.
Quor_Object* _Quor_Invoke_Method(void);

/// Borrows the tuple of a call's arguments and returns a NEW reference: the result, or an Error to fail.
/// It runs on the caller's thread with no lock held, and must return: no `longjmp`, `pthread_exit` or cancellation.
/// It has no user data, but a box can be bound as its first argument, with the callable's method `bindArguments`.
typedef Quor_Object* (*Quor_InvokableCallback)(Quor_Object* arguments);

/// NEW: a callable of up to twelve arguments. With a NULL callback it gives None.
Quor_Object* Quor_Invokable_New(Quor_InvokableCallback callback);
/// FAILS for what cannot be called.
int Quor_Invokable_ParameterCount(Quor_Object* callable);

// ---- Sequences. All of these FAIL for what is no sequence. A negative index counts from the end.

int Quor_Sequence_Length(Quor_Object* sequence);

// NEW: the item. An index out of range gives `fallback`, or else the sequence's own Error with the slot untouched.
// A query's rows, ranges, texts and bytes make an item of `fallback`, or return an Error: compare the length there.
// When `sequence` is or leads to an Error, they fail by returning a NEW reference to `sequence`.
Quor_Object* Quor_Sequence_At(Quor_Object* sequence, int index);
Quor_Object* Quor_Sequence_AtOr(Quor_Object* sequence, int index, Quor_Object* fallback);

// These also FAIL for an item that is an Error or cannot be converted. A failure never gives `fallback`.
bool Quor_Sequence_At_Bool(Quor_Object* sequence, int index);
double Quor_Sequence_At_Double(Quor_Object* sequence, int index);
int64_t Quor_Sequence_At_Int64(Quor_Object* sequence, int index);
bool Quor_Sequence_AtOr_Bool(Quor_Object* sequence, int index, bool fallback);
double Quor_Sequence_AtOr_Double(Quor_Object* sequence, int index, double fallback);
int64_t Quor_Sequence_AtOr_Int64(Quor_Object* sequence, int index, int64_t fallback);

/// Writes the items through out-pointers, each after its tag; the tag 0 ends them, and an unknown tag is skipped
/// without a pointer. FAILS unless there is one fitting item for each tag. A NULL out-pointer discards its item.
///
///     'b' bool        'f' float       'd' double
///     'c' 'C' 8 bits  't' 'T' 16 bits 'i' 'I' 32 bits 'h' 'H' 'l' 'L' 64 bits
///         An integer that takes more bits does not fit, but for 'c' and 'C', which get its lowest ones.
///     'o' Quor_Object*: NEW, also when the binding fails
///     's' char const*, 'u' char16_t const*: LENT by the item, and terminated. An item that the sequence does not
///         keep lives until the thread's next binding.
bool Quor_Sequence_Bind_Variadic(Quor_Object* sequence, ...);

/// NEW: an empty list without an element type.
Quor_Object* Quor_List_New(void);
/// NEW: None, or an Error. For what is no list it FAILS, returning the Error too; a list's own refusal leaves the slot.
Quor_Object* Quor_List_Append(Quor_Object* list, Quor_Object* item);

/// BORROWED for good: a callable that makes a tuple of an iterable.
Quor_Object* Quor_Tuple_Factory(void);

// ---- Lazy values and weak references

/// NEW: the result. FAILS for what is no lazy value, and when the result is an Error.
Quor_Object* Quor_Lazy_Evaluate(Quor_Object* lazy);
/// FAILS likewise. Like every function that can fail, it evaluates the value first.
bool Quor_Lazy_IsEvaluated(Quor_Object* lazy);

/// NEW: a weak reference to the object or, if that is one itself, to its target.
Quor_Object* Quor_WeakRef_New(Quor_Object* target);
/// NEW: the target, or NULL once it is gone. FAILS for what is no weak reference; when the argument leads to an Error,
/// by returning a NEW reference to the argument.
Quor_Object* Quor_WeakRef_Resolve(Quor_Object* reference);

#ifdef __cplusplus
}
#endif
