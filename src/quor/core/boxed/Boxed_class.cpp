/*
 * Defines the abstract runtime class of native boxes, with its conversions to scalars and its
 * access to the stored value. Calls from scripts enter through `Boxed_Impl`, which passes them to
 * the members of `Boxed_Generic`, and these pass them on to the box object. `define_boxed`
 * registers the methods once on the general class, from which `instantiateBoxedClass` derives the
 * class of a native type.
 */
#include <cstring>

#include "quor/builtins/scalars/RawPointer.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/type/type_makers.h"

namespace quor {
namespace {

// There are two ways to refuse: `convertible` is false, and then `convert` is not called, or
// `convert` returns an empty optional. Both give `UnsupportedConversion` as an ordinary return
// value, not as an exception.
template <class T>
Any converted(bool convertible, std::optional<T> (internal::object_value_boxed_base::*convert)() const,
              internal::object_value_boxed_base const& box) {
    std::optional<T> const value = convertible ? (box.*convert)() : std::nullopt;
    return value ? Any(*value) : UnsupportedConversion();
}

struct Boxed_Impl {
    static Any tryConvertTo(Boxed_Generic const& self, Class_Generic const& target) {
        using base = internal::object_value_boxed_base;
        // Needs a `self` that holds a native box; an empty handle has none to refer to.
        base const& box = *self.box();
        if (target == Boolean::getClass()) return converted(box.is_convertible_to_bool(), &base::to_bool, box);
        if (target == Integer::getClass()) return converted(box.is_convertible_to_int64(), &base::to_int64, box);
        if (target == Float::getClass()) return converted(box.is_convertible_to_double(), &base::to_double, box);
        if (target == String::getClass()) return converted(box.is_convertible_to_string(), &base::to_string, box);
        return UnsupportedConversion();
    }

    static Result<None> assignFrom(Boxed_Generic const& self, Boxed_Generic const& other) {
        return self.assignFrom(other);
    }
    static uint64_t sizeOfValue(Boxed_Generic const& self) { return self.sizeOfValue(); }
    static Result<None> swap(Boxed_Generic const& self, Boxed_Generic const& other) { return self.swap(other); }
    static RawPointer toRawPointerUnsafe(Boxed_Generic const& self) { return RawPointer(self.toRawPointerUnsafe()); }
};

void define_boxed(internal::class_builder& c) {
    c.abstract()
        .extends<I_RuntimeOnly>()
        .importance(internal::kImportanceInternal)
        .doc("Wrapper around of a C/C++ raw value.");
    // `add_constructors` overrides this for a native type that has a factory or constructors. For
    // other types the abstract `__init__` stays in place.
    c.abstract_method(Any::$__init__, "()").independent();
    c.method<&Boxed_Impl::tryConvertTo>(Any::$__tryConvertTo__);
    c.method<&Boxed_Impl::assignFrom>(Boxed_Generic::$assignFrom, "self, other")
        .independent()
        .doc("Copies value from another boxed value.");
    c.method<&Boxed_Impl::sizeOfValue>(Boxed_Generic::$sizeOfValue, "self")
        .independent()
        .doc("Returns the size in bytes of the boxed value.");
    c.method<&Boxed_Impl::swap>(Boxed_Generic::$swap, "self, other")
        .independent()
        .doc("Swaps value with another boxed value.");
    c.method<&Boxed_Impl::toRawPointerUnsafe>(Boxed_Generic::$toRawPointerUnsafe, "self")
        .independent()
        .doc("Returns a direct mutable pointer to stored value without locking or frozen-state checks.");
}

}  // namespace

// The bit is not in the cast rule: an instance of a script's subclass has it, but holds no native value.
constinit internal::native_class Boxed_Generic::definition{
    kCast, {.name = "Boxed<T>", .define = define_boxed, .early_bit = internal::builtin_class::Boxed}};

Result<None> Boxed_Generic::assignFrom(Boxed_Generic const& other) const { return box()->assign(other.box()); }

Result<None> Boxed_Generic::swap(Boxed_Generic const& other) const { return box()->swap(other.box()); }

Type Boxed_Generic::createBoxedType(char const* native_name, Class_Generic const& cls, bool is_const) {
    return internal::make_class_type(cls, closure([native_name, is_const](Any const& value) {
                                         // The cast leaves the handle empty when the value is not
                                         // a native box, and the test of `boxed` then stops before
                                         // `box()` is dereferenced.
                                         Boxed_Generic const boxed = cast(value);
                                         // `typeid` ignores a top-level `const`, so `int` and
                                         // `const int` have the same name and only this flag tells
                                         // them apart. The names are compared by content because
                                         // separately loaded libraries can each have their own
                                         // copy of the string.
                                         return boxed && boxed.box()->is_const() == is_const &&
                                                std::strcmp(boxed.box()->raw_type_name(), native_name) == 0;
                                     }));
}

}  // namespace quor
