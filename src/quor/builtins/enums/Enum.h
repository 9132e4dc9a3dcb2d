#pragma once

#include "quor/builtins/enums/enumeration.h"
#include "quor/core/callable/native_traits.h"

namespace quor {

/// Specialise it, in a header and outside any other namespace, to expose a C++ enumeration:
///
///     template <>
///     inline constexpr quor::internal::enum_declaration quor::kExposedEnum<Access>{
///         .name = "ACCESS", .kind = quor::internal::enum_kind::flags, .constants = "Read = 1, Write = 2",
///         .doc = "How a file is opened.", .module = "files"};
///
/// A bound function then takes and returns a plain `Access`, which scripts see as a value of the class "ACCESS".
/// `class_registration(Enum<Access>::definition)` has `quor_init` put that class into its module.
template <class Native>
inline constexpr internal::enum_declaration kExposedEnum{.name = "", .constants = "", .doc = ""};

/// A value of the class that exposes the C++ enumeration `Native`.
template <class Native>
class Enum : public internal::enumeration<Enum<Native>, kExposedEnum<Native>> {
public:
    using Value = Native;
    using Enum::enumeration::enumeration;

    Native native() const { return static_cast<Native>(this->value()); }
};

template <internal::native_integer Native>
    requires(!std::string_view(kExposedEnum<Native>.name).empty())
struct internal::native_traits<Native> {
    using handle = Enum<Native>;
    static Native from(handle const& value) { return value.native(); }
    static Any to(Native value) { return handle(value); }
};

}  // namespace quor
