#pragma once

#include <utility>
#include <vector>

#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/core/boxed/object_value_boxed.h"
#include "quor/core/class/Property.h"
#include "quor/core/text/String.h"
#include "quor/core/type/Type.h"

namespace quor {

/// What the class of a native type is made of.
struct boxed_class_description {
    /// The mangled name of the type, which is its identity together with `is_const`.
    char const* native_name;
    /// Makes a box with the type's default value.
    Any (*factory)() = nullptr;
    bool is_copyable = false;
    bool is_sequence = false;
    bool is_mutable = false;
    bool is_const = false;
    /// Makes the class iterable. A key type then makes it a set, and a value type as well makes it a map.
    Option<Type> element_type = {};
    Option<Type> key_type = {};
    Option<Type> value_type = {};
    /// With the factory, they are the overloads of `__init__`.
    std::vector<I_Callable_Generic> constructors = {};
    /// Named callables. These and the properties are dropped if the class has a member of that name.
    std::vector<I_Callable_Generic> methods = {};
    std::vector<std::pair<String, Property>> properties = {};
};

/// A runtime object that holds a native value.
class Boxed_Generic : public internal::generic_handle<Boxed_Generic, Any, I_RuntimeOnly> {
public:
    using generic_handle::generic_handle;

    // These three need a handle that is not empty. The first two refuse a frozen box, and a box of another type.
    Result<None> assignFrom(Boxed_Generic const& other) const;
    Result<None> swap(Boxed_Generic const& other) const;
    /// The address of the stored value. Nothing is locked or checked.
    void* toRawPointerUnsafe() const noexcept { return box()->to_pointer(); }

    uint64_t sizeOfValue() const noexcept { return get() ? box()->size_of_value() : 0; }

    /// Null for an empty handle.
    internal::object_value_boxed_base* box() const noexcept { return object_if<internal::object_value_boxed_base>(); }

    /// The class of a native type. Only the first request for a type makes it; a failure is thrown.
    static Class_Generic instantiateBoxedClass(boxed_class_description const& description);

    /// A new Type of the boxes of one native type. The name must stay valid for as long as the Type.
    static Type createBoxedType(char const* native_name, Class_Generic const& cls, bool is_const);

    static inline constinit meta_method<None> const $assignFrom{"assignFrom"};
    static inline constinit meta_method<Integer> const $sizeOfValue{"sizeOfValue"};
    static inline constinit meta_method<None> const $swap{"swap"};
    static inline constinit meta_method<Any> const $toRawPointerUnsafe{"toRawPointerUnsafe"};

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::boxed}, .walks_prototypes = false};
    static internal::native_class definition;
};

/// A box that holds a T. Making and casting one needs no class.
template <class T>
class Boxed : public Boxed_Generic {
    using object_type = internal::object_value_boxed<T>;

public:
    static constexpr internal::cast_rule kCast{};

    Boxed(internal::unchecked_t, Any value) noexcept : Boxed_Generic(internal::unchecked, std::move(value)) {}
    explicit Boxed(T value)
        : Boxed_Generic(internal::unchecked, internal::make_object<object_type>(std::move(value))) {}

    /// A copy of the native value. The handle is not empty.
    T value() const { return object<object_type>().value(); }

    static Boxed cast(Any const& value) {
        Boxed_Generic untyped = Boxed_Generic::cast(value);
        return {internal::unchecked, dynamic_cast<object_type*>(untyped.box()) ? Any(std::move(untyped)) : Any()};
    }

    /// Makes a box of a value-initialised T. Null when T has no such value.
    static constexpr auto factory() noexcept -> Any (*)() {
        if constexpr (std::is_default_constructible_v<T>) return []() -> Any { return Boxed(T()); };
        return nullptr;
    }

    static Class<Boxed> getClass() { return internal::as_handle<Class<Boxed>>(coercion_class()); }

    static Type const& getType() {
        static constinit internal::once<Type> cell;
        Class_Generic const& cls = coercion_class();
        return cell.get("Boxed", [&] { return createBoxedType(typeid(T).name(), cls, std::is_const_v<T>); });
    }

    static Class_Generic const& coercion_class() {
        static constinit internal::once<Class_Generic> cell;
        return cell.get("Boxed", [] {
            return instantiateBoxedClass({.native_name = typeid(T).name(),
                                          .factory = factory(),
                                          .is_copyable = std::copy_constructible<T>,
                                          .is_const = std::is_const_v<T>});
        });
    }
};

namespace internal {

/// The one abstract class that stands for a name which no script defines. A failure to make it is thrown.
Class_Generic get_placeholder_class(std::string name);

}  // namespace internal
}  // namespace quor
