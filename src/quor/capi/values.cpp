/*
 * Carries scalars, byte arrays and boxed pointers across the C interface. Constructors do their
 * work inside `quietly` and hand out a new reference, while readers work inside `reporting` and
 * start by checking the object through `argument`.
 */
#include <algorithm>

#include "quor/capi/boundary.h"
#include "quor/capi/pointer_with_deleter.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/bytes/object_value_byte_array.h"
#include "quor/core/object/object_value_scalars.h"
#include "quor/core/support/keep_loaded.h"

using namespace quor;
using namespace quor::capi;

namespace {

// As this is `noexcept`, an exception that got past `reporting` would end the process rather than
// unwind into C code.
template <class T>
T read(Quor_Object* object) noexcept {
    return reporting([&] { return argument(object).to<T>(); });
}

template <class Object>
Quor_Object* create(auto value) noexcept {
    return quietly([&] { return new_reference(internal::make_object<Object>(value)); });
}

}  // namespace

bool Quor_Boolean_Value(Quor_Object* object) { return read<bool>(object); }
int64_t Quor_Integer_Value(Quor_Object* object) { return read<int64_t>(object); }
double Quor_Float_Value(Quor_Object* object) { return read<double>(object); }

Quor_Object* Quor_Integer_New(int64_t value) { return create<internal::object_value_integer_base>(value); }
Quor_Object* Quor_Float_New(double value) { return create<internal::object_value_float>(value); }

Quor_Object* Quor_ByteArray_New(uint8_t const* data, int length) {
    return quietly([&] {
        auto bytes = internal::object_value_byte_array::create(data, size_from(length));
        // Null data asks for a zeroed array: with a length of 4 the caller gets four zero bytes.
        if (!data) std::fill_n(bytes->own_bytes(), bytes->length(), '\0');
        return new_reference(std::move(bytes));
    });
}

// With null data the length is ignored and the array is empty, whereas `Quor_ByteArray_New` would
// give that many zero bytes.
Quor_Object* Quor_ByteArray_NewStatic(uint8_t const* data, int length) {
    // Even an empty array points somewhere, because NULL is how `Quor_ByteArray_Data` fails.
    return create<internal::object_value_byte_array>(
        data ? std::string_view(reinterpret_cast<char const*>(data), size_from(length)) : std::string_view(""));
}

uint8_t const* Quor_ByteArray_Data(Quor_Object* bytes, int* length) {
    return reporting([&] {
        auto const array = argument(bytes).lender<ByteArray>("Not a 'ByteArray': {}.");
        report_length(array.length(), length);
        // The pointer carries no ownership and the local handle ends here, so the caller must keep
        // its own reference while reading.
        return array.data();
    });
}

Quor_Object* Quor_Boxed_New(void* pointer, Quor_BoxedDeleter deleter) {
    return quietly([&] {
        // Without a deleter the box holds a bare `void*`, and nothing is run on the pointer when
        // the box goes away.
        if (!deleter) return new_reference(Boxed<void*>(pointer));
        // The deleter may run long after this call, so the code it belongs to has to stay loaded.
        internal::keep_loaded(reinterpret_cast<void const*>(deleter));

        // The box comes first, so that a failure to make it leaves the pointer with the caller.
        using box_type = internal::object_value_boxed<pointer_with_deleter>;
        auto box = internal::make_object<box_type>(pointer_with_deleter(nullptr, nullptr));
        // From here on the box owns the pointer. Nobody else holds the box yet, so the unchecked
        // write has no rival.
        box->value_unsafe() = pointer_with_deleter(pointer, deleter);
        return new_reference(std::move(box));
    });
}

void* Quor_Boxed_Value(Quor_Object* box) {
    return reporting([&] { return argument(box).lender<Boxed_Generic>("Not a 'Boxed': {}.").toRawPointerUnsafe(); });
}
