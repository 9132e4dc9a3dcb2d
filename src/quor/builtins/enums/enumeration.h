#pragma once

#include <concepts>
#include <type_traits>

#include "quor/builtins/enums/I_Flags.h"
#include "quor/builtins/enums/I_OpenEnum.h"
#include "quor/core/class/Class.h"

namespace quor::internal {

enum class enum_kind : uint8_t { closed, flags, open };

/// All that there is to say about an enumeration of integers.
struct enum_declaration {
    char const* name;
    enum_kind kind = enum_kind::closed;

    /// "A, B = 0x10, C": a constant without a number has the one after its predecessor's, the first one 0.
    char const* constants;
    char const* doc;

    /// The dotted name of the module that the class enters when it is made; null for a nested one.
    char const* module = nullptr;

    /// The class stands, as a type, for its own values and not for any integer.
    bool exact_type = false;

    /// A constant "SOME" of a closed enumeration is labelled "Some", and not with its name.
    bool capitalized_labels = false;
};

/// Generates the class. Throws the Error of a faulty declaration.
Class_Generic make_enumeration(enum_declaration const& declaration);

template <enum_kind Kind>
using enum_interface = std::conditional_t<Kind == enum_kind::closed, I_Enum,
                                          std::conditional_t<Kind == enum_kind::flags, I_Flags, I_OpenEnum>>;

template <class Number, class Handle>
concept constant_of = std::same_as<Number, typename Handle::Value>;

/// The base of an enumeration's handle. It brings the class, the Type, the cast and the constructors:
///
///     inline constexpr enum_declaration kSide{.name = "Side", .constants = "LEFT, RIGHT", .doc = "A side."};
///
///     class Side : public internal::enumeration<Side, kSide> {
///     public:
///         enum Value : int32_t { LEFT, RIGHT };
///         using enumeration::enumeration;
///     };
///
/// A C++ enumeration that exists already needs no handle class: see `Enum`.
template <class Self, enum_declaration const& Declaration>
class enumeration : public handle<Self, enum_interface<Declaration.kind>> {
    using base = handle<Self, enum_interface<Declaration.kind>>;
    static constexpr bool kIsFlags = Declaration.kind == enum_kind::flags;

public:
    using base::base;

    /// The constant with that number, else an unnamed value. Flags also convert from what `A | B` gives.
    template <native_integer Number>
    explicit(!constant_of<Number, Self> && !(kIsFlags && std::integral<Number>)) enumeration(Number number)
        : base(unchecked, make_enum_instance(definition.get(), static_cast<int64_t>(number))) {}

    /// Any integer converts by its number; for a closed enumeration, only that of a constant.
    static Self cast(Any const& value) {
        constexpr auto convert = Declaration.kind == enum_kind::closed ? enum_cast : open_enum_cast;
        return as_handle<Self>(convert(value, definition.get()));
    }

    static native_class definition;

private:
    static Class_Generic make_class() { return make_enumeration(Declaration); }
};

template <class Self, enum_declaration const& Declaration>
constinit native_class enumeration<Self, Declaration>::definition{
    base::kCast, {.name = Declaration.name, .make = make_class, .make_type = enum_type}};

}  // namespace quor::internal
