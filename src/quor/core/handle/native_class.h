#pragma once

#include <atomic>
#include <cstdint>
#include <span>

#include "quor/core/handle/cast.h"
#include "quor/core/support/once.h"

namespace quor::internal {

/// How a handle's runtime class is made. Give `define` or `make`.
struct class_recipe {
    /// As in a definition: "Point", or "Map<K, V>" for a generic.
    char const* name;

    /// Declares the class's parents and members.
    void (*define)(class_builder&) = nullptr;

    /// Makes a class that does not come from a class builder, such as an enumeration.
    Class_Generic (*make)() = nullptr;

    /// Makes the class's Type, when the one that the cast rule implies is not enough.
    Type (*make_type)(Class_Generic const& cls) = nullptr;

    /// For a class with a `__compare__` of its own: the hash by which tables find an instance. What compares equal to
    /// it must hash alike. Without one, all instances share a hash.
    uint64_t (*table_hash)(Any const& self) = nullptr;

    /// For a class whose `__display__` may be long: that text, which may end once it is longer than `limit`.
    String (*print_beginning)(Any const& self, size_t limit) = nullptr;

    /// For a kernel class, whose instances are needed before it is defined: how many slots they have, and a bit that
    /// it will inherit but needs at once.
    uint32_t early_slots = 0;
    builtin_class early_bit = builtin_class::none;
};

/// The runtime class and the Type behind a handle, each made on first use and kept for the life of the process.
///
///     constinit native_class Interval::definition{kCast, {.name = "Interval", .define = define_interval}};
class native_class {
public:
    constexpr native_class(cast_rule const& rule, class_recipe const& recipe) noexcept : rule_(rule), recipe_(recipe) {}

    /// The finished class. A faulty definition throws its Error.
    Class_Generic const& get();

    /// The class for making or recognising an instance, or naming it in a Type. While its own definition runs, or
    /// that of the kernel's classes, it may be a shell: a name, a mask and a slot count, to be filled in place.
    object_value_class& object();

    Type const& type();

    /// False when the class's Type is the plain one, which `Type(Class_Generic)` makes.
    bool has_own_type() const noexcept { return recipe_.make_type || !rule_.is_by_class(); }

    /// A new instance with every slot empty.
    Any allocate();

    Any cast(Any const& value);

    /// True for an instance that `cast` returns as it is. It may miss one, but counts no reference.
    bool has_instance(Any const& value);

    char const* name() const noexcept { return recipe_.name; }
    auto table_hash() const noexcept { return recipe_.table_hash; }
    auto print_beginning() const noexcept { return recipe_.print_beginning; }

private:
    object_value_class& shell();

    cast_rule const& rule_;
    class_recipe const recipe_;
    object_value_class* shell_ = nullptr;  // Guarded by the definition mutex.
    once<Class_Generic> class_;
    once<Type> type_;
};

/// The instantiation of a generic class for the arguments of one typed handle, and its Type.
class native_instantiation {
public:
    constexpr native_instantiation(native_class& generic, std::span<type_getter const> arguments) noexcept
        : generic_(generic), arguments_(arguments) {}

    Class_Generic const& get();
    Type const& type();

private:
    native_class& generic_;
    std::span<type_getter const> const arguments_;
    once<Class_Generic> class_;
    once<Type> type_;
};

}  // namespace quor::internal
