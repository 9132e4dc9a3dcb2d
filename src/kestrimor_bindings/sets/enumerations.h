#pragma once

#include "QMX/publ/Sets/I_Set.h"
#include "kestrimor_bindings/frame/handles.h"
#include "quor/builtins/enums/Enum.h"

namespace quor {

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::SET_KIND>{
    .name = "SET_KIND",
    .constants = "UnknownSet, BitSet, ArraySet, BitSet_01",
    .doc = "Kind of a Set object.",
    .module = kestrimor::kModule};

namespace kestrimor {

using SET_KIND = Enum<qmx::SET_KIND>;

}  // namespace kestrimor
}  // namespace quor
