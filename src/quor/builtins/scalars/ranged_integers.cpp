#include "quor/builtins/scalars/ranged_integers.h"

#include <limits>

#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/type/kinds/ranged_integer_predicate.h"

namespace quor {

using namespace internal;

namespace {

/// `Bound` is the 64-bit type of the same sign.
template <class Bound>
Type make_width_type(Class_Generic const& cls, int bits, Bound min, Bound max) {
    Type type = make_ranged_integer_type(
        cls, make_object<object_value_ranged_integer_type_predicate>(class_object(cls).name(), min, max));
    constexpr bool kIsSigned = std::is_signed_v<Bound>;
    type.setDoc("{} {}-bit integer type."_string.arg(kIsSigned ? "Signed" : "Unsigned", bits));
    type.setAnnotation("@cppNativeName"_string, "{}int{}_t"_string.arg(kIsSigned ? "" : "u", bits));
    return type;
}

template <class Native>
Type make_ranged_type(Class_Generic const& cls) {
    using limits = std::numeric_limits<Native>;
    using Bound = std::conditional_t<limits::is_signed, int64_t, uint64_t>;
    return make_width_type<Bound>(cls, limits::digits + limits::is_signed, limits::min(), limits::max());
}

template <class Native>
Type type_factory(Class_Generic const&) {
    return ranged_integer<Native>::getType();
}

template <class Native>
void define_ranged(class_builder& c) {
    c.extends<Integer>().doc("").type_factory<&type_factory<Native>>();
}

template <class Native>
constexpr class_recipe ranged_recipe(char const* name) {
    return {.name = name, .define = define_ranged<Native>, .make_type = make_ranged_type<Native>};
}

}  // namespace

// clang-format off
template <> constinit native_class Int8::definition{kCast, ranged_recipe<int8_t>("Int8")};
template <> constinit native_class Int16::definition{kCast, ranged_recipe<int16_t>("Int16")};
template <> constinit native_class Int32::definition{kCast, ranged_recipe<int32_t>("Int32")};
template <> constinit native_class Int64::definition{kCast, ranged_recipe<int64_t>("Int64")};
template <> constinit native_class UInt8::definition{kCast, ranged_recipe<uint8_t>("UInt8")};
template <> constinit native_class UInt16::definition{kCast, ranged_recipe<uint16_t>("UInt16")};
template <> constinit native_class UInt32::definition{kCast, ranged_recipe<uint32_t>("UInt32")};
template <> constinit native_class UInt64::definition{kCast, ranged_recipe<uint64_t>("UInt64")};
// clang-format on

}  // namespace quor
