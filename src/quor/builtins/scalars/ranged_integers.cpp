#include "quor/builtins/scalars/ranged_integers.h"

#include "quor/core/class/builders/class_builder.h"

namespace quor {
namespace {

void define_class(internal::class_builder& c) { c.extends<Integer>(); }  // NOT_YET_DECLARED

}  // namespace

template <>
constinit internal::native_class Int8::definition{kCast, {.name = "Int8", .define = define_class}};
template <>
constinit internal::native_class Int16::definition{kCast, {.name = "Int16", .define = define_class}};
template <>
constinit internal::native_class Int32::definition{kCast, {.name = "Int32", .define = define_class}};
template <>
constinit internal::native_class Int64::definition{kCast, {.name = "Int64", .define = define_class}};
template <>
constinit internal::native_class UInt8::definition{kCast, {.name = "UInt8", .define = define_class}};
template <>
constinit internal::native_class UInt16::definition{kCast, {.name = "UInt16", .define = define_class}};
template <>
constinit internal::native_class UInt32::definition{kCast, {.name = "UInt32", .define = define_class}};
template <>
constinit internal::native_class UInt64::definition{kCast, {.name = "UInt64", .define = define_class}};

}  // namespace quor
