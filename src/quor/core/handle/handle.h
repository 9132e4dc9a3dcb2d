#pragma once

#include <array>
#include <concepts>

#include "quor/core/handle/member_calls.h"
#include "quor/core/handle/native_class.h"

namespace quor::internal {

/// The operations of `Protocol`, added to a handle that has it as a further base. A protocol with operations
/// specialises this beside its own class and forwards each to itself; see `I_HasName`.
template <class Protocol, class Base>
class protocol_operations : public Base {
public:
    protocol_operations(unchecked_t, Any value) noexcept : Base(unchecked, std::move(value)) {}
};

template <class Base, class... Protocols>
struct with_protocols {
    using type = Base;
};

template <class Base, class Protocol, class... Rest>
struct with_protocols<Base, Protocol, Rest...> : with_protocols<protocol_operations<Protocol, Base>, Rest...> {};

template <class... Inherited, class... Added>
type_list<Inherited..., Added...> joined(type_list<Inherited...>, type_list<Added...>);

/// The base of every handle class. `Base` is its widest protocol and its only real base, so the handle stays one
/// pointer. It converts implicitly to its further `Protocols` and offers their operations.
///
///     class Interval : public internal::handle<Interval, I_Immutable, I_HasName> {
///     public:
///         using handle::handle;
///         static constexpr internal::cast_rule kCast{...};  // Only if it holds more than its class's instances.
///         static internal::native_class definition;
///     };
template <class Self, class Base, class... Protocols>
class handle : public with_protocols<Base, Protocols...>::type {
public:
    using protocols = decltype(joined(typename Base::protocols(), type_list<Protocols...>()));
    static constexpr cast_rule kCast{};

    handle(unchecked_t, Any value) noexcept : with_protocols<Base, Protocols...>::type(unchecked, std::move(value)) {}

    /// The value as this handle, or an empty handle. Nothing is coerced.
    static Self cast(Any const& value) {
        if (value && Self::kCast.kinds.contains(value.kind())) return as_handle<Self>(value);
        return as_handle<Self>(Self::definition.cast(value));
    }

    static Class<Self> getClass() { return as_handle<Class<Self>>(Self::definition.get()); }
    static Type const& getType() { return Self::definition.type(); }

    /// The class through which an argument is coerced.
    static Class_Generic const& coercion_class() { return Self::definition.get(); }

    template <listed_in<protocols> Protocol>
    operator Protocol() const noexcept {
        return as_handle<Protocol>(*this);
    }
};

/// The base of the handle of a generic class, in place of `handle`.
template <class Self, class Base, class... Protocols>
class generic_handle : public handle<Self, Base, Protocols...> {
public:
    using generic_handle::handle::handle;

    static Generic<Self> getClass() { return as_handle<Generic<Self>>(Self::definition.get()); }

    /// The class for these Types, as calling the generic gives it.
    template <class... Types>
        requires(sizeof...(Types) > 0)
    static auto getClass(Types const&... arguments) {
        return getClass()(arguments...);
    }
};

/// The base of a typed handle such as `List<T>`: a shell over the untyped one, whose `Arguments` need not be complete.
/// Its cast is the untyped cast followed by `Untyped::castInstance(value, argument Types...)`, if there is one.
template <class Self, class Untyped, class... Arguments>
class typed_handle : public Untyped {
public:
    static constexpr cast_rule kCast{};

    typed_handle(unchecked_t, Any value) noexcept : Untyped(unchecked, std::move(value)) {}

    static Self cast(Any const& value) {
        Untyped untyped = Untyped::cast(value);
        if constexpr (requires { Untyped::castInstance(untyped, Arguments::getType()...); }) {
            if (untyped.get() && !Untyped::castInstance(untyped, Arguments::getType()...)) return empty_handle<Self>();
        }
        return as_handle<Self>(std::move(untyped));
    }

    static Class<Self> getClass() { return as_handle<Class<Self>>(coercion_class()); }
    static Type const& getType() { return instantiation().type(); }
    static Class_Generic const& coercion_class() { return instantiation().get(); }

private:
    static native_instantiation& instantiation() noexcept {
        static constexpr std::array<type_getter, sizeof...(Arguments)> kArguments{&Arguments::getType...};
        static constinit native_instantiation cell(Untyped::definition, kArguments);
        return cell;
    }
};

}  // namespace quor::internal
