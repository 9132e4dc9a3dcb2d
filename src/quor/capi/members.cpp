/*
 * Reads and writes fields and properties by name for C code, and binds methods. The logic stands
 * once in the template `members`, whose two aliases choose the kind of member and the pair of
 * `Any` operations; the exported getters and setters only forward to them. On the way in, an
 * overload of `value_of` makes a runtime value of the C arguments. On the way out, a value is
 * handed over as a handle or converted to a C type, and these two differ in how they tell of a
 * failure.
 */
#include "quor/capi/boundary.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/callable/I_Callable.h"

using namespace quor;
using namespace quor::capi;

namespace {

// The runtime value of what each form of a setter is given.
Any value_of(Quor_Object* value) noexcept { return shared(value); }
// Serves numbers, `bool` and terminated texts. For a `Quor_Object*` the overload above wins, as it
// is no template, so a handle is never taken for a plain pointer.
Any value_of(internal::native_value auto value) { return value; }
Any value_of(auto const* text, int length) { return copied_text(text, length); }
// Being no template, this wins over the text overload for `uint8_t`, so bytes become a ByteArray.
// NULL with length 4 gives an empty array, not four zeros, and so does a length of -1.
Any value_of(uint8_t const* data, int length) { return data && length > 0 ? ByteArray(data, length) : ByteArray(); }

/// Access by name to one kind of member, through these two operations of `Any`.
template <internal::member_kind Kind, auto Read, auto Write>
struct members {
    static Quor_Object* get(Quor_Object* object, char const* name) noexcept {
        // A throw becomes an Error that is returned like any value, so the caller has to check the
        // result and not the slot.
        return new_reference(internal::catching([&] { return read(object, name); }));
    }

    template <class T>
    static T get_as(Quor_Object* object, char const* name) noexcept {
        // `argument` makes a failure of an Error that was read, so a member that holds one fails
        // just as an unreadable one does.
        return reporting([&] { return argument(read(object, name)).to<T>(); });
    }

    static void set(Quor_Object* object, char const* name, auto... value) noexcept {
        // Failures reach the slot in two ways: an Error that the operation returns goes through
        // `set_slot_from`, and one thrown while the name or the value is prepared goes through
        // `reporting`.
        reporting([&] { set_slot_from((shared(object).*Write)(sought(name), value_of(value...))); });
    }

private:
    using sought = internal::sought_name<Kind>;

    // Leaves a throw to its callers, since `get` returns it as a value and `get_as` reports it.
    static Any read(Quor_Object* object, char const* name) { return (shared(object).*Read)(sought(name)); }
};

using fields = members<internal::member_kind::field, &Any::fieldValue, &Any::setFieldValue>;
using properties = members<internal::member_kind::property, &Any::propertyValue, &Any::setPropertyValue>;

}  // namespace

Quor_Object* Quor_GetFieldValue(Quor_Object* object, char const* name) { return fields::get(object, name); }

// False is a possible value as well as the sign of a failure, as 0 is for the numbers below.
// Success keeps an earlier Error, so a caller who must know clears the slot first and looks at it
// afterwards.
bool Quor_GetFieldValue_Bool(Quor_Object* object, char const* name) { return fields::get_as<bool>(object, name); }

double Quor_GetFieldValue_Double(Quor_Object* object, char const* name) { return fields::get_as<double>(object, name); }

int64_t Quor_GetFieldValue_Int64(Quor_Object* object, char const* name) {
    return fields::get_as<int64_t>(object, name);
}

void Quor_SetFieldValue(Quor_Object* object, char const* name, Quor_Object* value) { fields::set(object, name, value); }

void Quor_SetFieldValue_Bool(Quor_Object* object, char const* name, bool value) { fields::set(object, name, value); }

void Quor_SetFieldValue_ByteArray(Quor_Object* object, char const* name, uint8_t const* data, int length) {
    fields::set(object, name, data, length);
}

void Quor_SetFieldValue_Double(Quor_Object* object, char const* name, double value) {
    fields::set(object, name, value);
}

void Quor_SetFieldValue_Int64(Quor_Object* object, char const* name, int64_t value) {
    fields::set(object, name, value);
}

void Quor_SetFieldValue_Utf8(Quor_Object* object, char const* name, char const* text) {
    fields::set(object, name, text);
}

// With a length the text may contain zeros: "a\0b" with length 3 keeps all three bytes, where the
// form without a length stops after the first.
void Quor_SetFieldValue_Utf8_Len(Quor_Object* object, char const* name, char const* text, int length) {
    fields::set(object, name, text, length);
}

void Quor_SetFieldValue_Utf16(Quor_Object* object, char const* name, char16_t const* text) {
    fields::set(object, name, text);
}

void Quor_SetFieldValue_Utf16_Len(Quor_Object* object, char const* name, char16_t const* text, int length) {
    fields::set(object, name, text, length);
}

// The property functions mirror those for fields, so a change of behaviour belongs in `members`,
// where it reaches both.
Quor_Object* Quor_GetPropertyValue(Quor_Object* object, char const* name) { return properties::get(object, name); }

bool Quor_GetPropertyValue_Bool(Quor_Object* object, char const* name) {
    return properties::get_as<bool>(object, name);
}

double Quor_GetPropertyValue_Double(Quor_Object* object, char const* name) {
    return properties::get_as<double>(object, name);
}

int64_t Quor_GetPropertyValue_Int64(Quor_Object* object, char const* name) {
    return properties::get_as<int64_t>(object, name);
}

void Quor_SetPropertyValue(Quor_Object* object, char const* name, Quor_Object* value) {
    properties::set(object, name, value);
}

void Quor_SetPropertyValue_Bool(Quor_Object* object, char const* name, bool value) {
    properties::set(object, name, value);
}

void Quor_SetPropertyValue_ByteArray(Quor_Object* object, char const* name, uint8_t const* data, int length) {
    properties::set(object, name, data, length);
}

void Quor_SetPropertyValue_Double(Quor_Object* object, char const* name, double value) {
    properties::set(object, name, value);
}

void Quor_SetPropertyValue_Int64(Quor_Object* object, char const* name, int64_t value) {
    properties::set(object, name, value);
}

void Quor_SetPropertyValue_Utf8(Quor_Object* object, char const* name, char const* text) {
    properties::set(object, name, text);
}

void Quor_SetPropertyValue_Utf8_Len(Quor_Object* object, char const* name, char const* text, int length) {
    properties::set(object, name, text, length);
}

void Quor_SetPropertyValue_Utf16(Quor_Object* object, char const* name, char16_t const* text) {
    properties::set(object, name, text);
}

void Quor_SetPropertyValue_Utf16_Len(Quor_Object* object, char const* name, char16_t const* text, int length) {
    properties::set(object, name, text, length);
}

Quor_Object* Quor_BoundMethod(Quor_Object* object, char const* name) {
    // Uses `quietly`, as a missing method is an ordinary answer here, unlike a member that cannot
    // be read.
    return quietly([&] { return new_reference(shared(object).boundMethod(internal::sought_method(name))); });
}
