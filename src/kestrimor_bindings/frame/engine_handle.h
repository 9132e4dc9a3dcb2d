#pragma once

#include <concepts>
#include <type_traits>
#include <typeinfo>

#include "QMX/publ/Base/smart_ptr.h"
#include "kestrimor_bindings/frame/String.h"
#include "kestrimor_bindings/frame/enumerations.h"
#include "kestrimor_bindings/frame/handles.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/object/object_value_instance.h"

namespace quor::kestrimor {

/// Throws the Error "Empty pointer.".
[[noreturn]] void throw_empty_pointer();

/// The description of a member that gives an instance over nothing where there is no such object.
inline constexpr char kEmptyIfMissingDoc[] = "Never gives None: a missing one fails when it is used.";

/// Throws an Error for an object that a script has frozen.
void refuse_frozen(Any const& object);

template <class Interface>
qmx::smart_ptr<Interface> non_null(qmx::smart_ptr<Interface> pointer) {
    if (!pointer) throw_empty_pointer();
    return pointer;
}

/// The one field of an instance, which owns a reference to its engine object.
template <class Interface>
using engine_field = meta_field_fixed<Boxed<qmx::smart_ptr<Interface>>, 0>;

/// The base of a handle whose instances each hold one engine object, in the field `Self::kField`:
///
///     class Link : public engine_handle<Link, qmx::I_Link, I_HasName, I_RuntimeOnly> {
///     public:
///         using engine_handle::engine_handle;
///         qmx::smart_ptr<qmx::I_Link> getLinkPtr() const { return pointer(); }
///
///         static inline constinit engine_field<qmx::I_Link> const $_link{"_link"};
///         static constexpr auto const& kField = $_link;
///         static internal::native_class definition;
///     };
template <class Self, class Interface, class Base, class... Protocols>
class engine_handle : public internal::handle<Self, Base, Protocols...> {
    using base = internal::handle<Self, Base, Protocols...>;
    using box = Boxed<qmx::smart_ptr<Interface>>;

public:
    engine_handle(internal::unchecked_t, Any value) noexcept : base(internal::unchecked, std::move(value)) {}

    /// A new instance, on which no initialisation runs. If `object` is null, its members give "Empty pointer.".
    explicit engine_handle(qmx::smart_ptr<Interface> object) : engine_handle(Self::definition, std::move(object)) {}

    /// A new reference, which keeps the object while a script replaces the content of the field.
    /// Throws an Error when the field holds no engine object.
    qmx::smart_ptr<Interface> pointer() const {
        if (qmx::smart_ptr<Interface> object = held_object()) return object;
        Any const field = Self::kField.raw(*this);
        if (!field) throw_empty_pointer();
        return non_null(Result<box>::from(field).unwrap().value());
    }

    /// Borrowed from the field. A template, since a plain conversion to a pointer would also allow one to `bool`.
    template <std::same_as<Interface> T>
    operator T*() const {
        return pointer().get();
    }

protected:
    /// A new instance of `cls`, which is this handle's class or derives from it.
    engine_handle(internal::native_class& cls, qmx::smart_ptr<Interface> object)
        : base(internal::unchecked, cls.allocate()) {
        Self::kField.store(*this, box(std::move(object)));
    }

private:
    /// The object in the field's box; null when there is none, or no such box.
    qmx::smart_ptr<Interface> held_object() const {
        using object_type = internal::object_value_boxed<qmx::smart_ptr<Interface>>;
        auto const* instance = this->template object_if<internal::object_value_instance>();
        if (!instance || instance->slot_count() <= Self::kField.index()) return nullptr;

        // The lock spares a reference to the box, which the instance keeps meanwhile.
        internal::spin_guard const guard(instance->lock());
        Any const& field = instance->slots_unsafe()[Self::kField.index()];
        auto const* held = field.object_if<internal::object_value_boxed_base>();
        return held && typeid(*held) == typeid(object_type) ? static_cast<object_type const*>(held)->value() : nullptr;
    }
};

}  // namespace quor::kestrimor

/// A bound function takes and returns engine pointers, which scripts see as instances.
template <class Interface>
struct quor::internal::native_traits<qmx::smart_ptr<Interface>> {
    using handle = kestrimor::handle_of<Interface>;
    static qmx::smart_ptr<Interface> from(handle const& instance) { return instance.pointer(); }
    static Any to(qmx::smart_ptr<Interface> object) { return handle(std::move(object)); }
};
