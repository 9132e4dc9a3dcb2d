#pragma once

#include <type_traits>
#include <utility>

#include "kestrimor_bindings/frame/engine_handle.h"

namespace quor::kestrimor {
namespace detail {

/// A name that the engine only lends is copied while its owner is still held.
template <class R>
using script_result =
    std::conditional_t<std::is_same_v<std::remove_cvref_t<R>, qmx::String>, String, std::remove_cvref_t<R>>;

template <auto Getter, auto Member, class Handle, class R, class... Ps>
script_result<R> call_engine(Handle const& self, Ps... arguments) {
    return ((self.*Getter)().get()->*Member)(std::forward<Ps>(arguments)...);
}

template <auto Getter, auto Member, class Pointer, class Handle, class R, class Interface, class... Ps>
consteval auto engine_caller(Pointer (Handle::*)() const, R (Interface::*)(Ps...)) {
    return &call_engine<Getter, Member, Handle, R, Ps...>;
}

template <auto Getter, auto Member, class Pointer, class Handle, class R, class Interface, class... Ps>
consteval auto engine_caller(Pointer (Handle::*)() const, R (Interface::*)(Ps...) const) {
    return &call_engine<Getter, Member, Handle, R, Ps...>;
}

}  // namespace detail

/// The function that calls `Member` on the engine object which `Getter` takes from `self`. A class file names it once:
///
///     template <auto Member>
///     constexpr auto engine = engine_member<&Link::getLinkPtr, Member>;
///
///     c.method<engine<&qmx::I_Link::Compact>>("compact", "self");
template <auto Getter, auto Member>
inline constexpr auto engine_member = detail::engine_caller<Getter, Member>(Getter, Member);

}  // namespace quor::kestrimor
