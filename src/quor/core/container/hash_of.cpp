#include "quor/core/container/hash_of.h"

#include <bit>

#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/text/object_value_string.h"

namespace quor {
namespace {

using namespace internal;

void define_functions(module_builder& m) {
    m.function<&hash_of>("hash_of", "obj").doc("Calculates hash of an object.");
}

module_registration const registration("quor", define_functions);

}  // namespace

uint64_t internal::hash_value(Any const& value) {
    switch (value.kind()) {
        case object_kind::boolean: return value.isTrue();
        case object_kind::byte_array: return value.object<object_value_byte_array>().hash();
        case object_kind::class_: return reinterpret_cast<uintptr_t>(value.get());
        case object_kind::integer: return value.object<object_value_integer_base>().to_uint64();
        case object_kind::string: return value.object<object_value_string>().hash();
        case object_kind::boxed: return value.object<object_value_boxed_base>().hash();
        case object_kind::float_: {
            double const number = value.object<object_value_float>().value();
            return number == 0 ? 0 : std::bit_cast<uint64_t>(number);
        }
        case object_kind::instance:
            if (auto const* getter =
                    value.object<object_value_instance>().class_value().property_slot(I_Immutable::$$__hash__))
                return static_cast<uint64_t>(Integer::cast(getter->callOn(value)).value());
            [[fallthrough]];
        default: return static_cast<uint64_t>(value.kind());
    }
}

uint64_t hash_of(I_Immutable const& value) { return hash_value(value); }

}  // namespace quor
