#include "quor/core/bytes/object_value_byte_array.h"

#include <cstring>

#include "quor/core/bytes/hash_bytes.h"
#include "quor/core/support/immortal.h"
#include "quor/core/text/algorithm/sequence.h"

namespace quor::internal {
namespace {

static_assert(sizeof(object_value_byte_array_with_null) == sizeof(object_value_byte_array),
              "both keep their own bytes at the same place");

constinit immortal<object_value_byte_array_static> g_empty{std::string_view("")};

}  // namespace

constinit object_value_byte_array* const g_value_bytearray_empty = &g_empty.value;

instance_ptr<object_value_byte_array> object_value_byte_array::create(unsigned char const* bytes, size_t length) {
    auto array = make_object_with_tail<object_value_byte_array, char>(length, length);
    if (bytes) std::memcpy(array->own_bytes(), bytes, length);
    return array;
}

uint64_t object_value_byte_array::hash() const noexcept { return hash_bytes(data(), length()); }

instance_ptr<object_value_byte_array> object_value_byte_array_with_null::create(size_t length) {
    auto array =
        make_object_with_tail<object_value_byte_array_with_null, char>(sequence::checked_length(1, length), length);
    array->own_bytes()[length] = '\0';
    return {unchecked, std::move(array)};
}

instance_ptr<object_value_byte_array> object_value_byte_array_with_null::create(std::string_view bytes) {
    auto array = create(bytes.size());
    bytes.copy(array->own_bytes(), bytes.size());
    return array;
}

}  // namespace quor::internal
