#pragma once

#include <cstdint>
#include <vector>

#include "quor/core/callable/I_Callable.h"
#include "quor/core/handle/builtin_class.h"
#include "quor/core/support/member_table.h"
#include "quor/core/support/small_vector.h"
#include "quor/core/text/String.h"

namespace quor::internal {

using type_vector = small_vector<Type, 2>;

/// A class's members, own and inherited. A published snapshot never changes and lives as long as its class,
/// so it is read without a lock.
struct class_members {
    member_table<meta_method_untyped, I_Callable_Generic> methods;
    member_table<meta_method_untyped, I_Callable_Generic> abstract_methods;

    std::vector<I_Callable_Generic> finalizers;
    std::vector<I_Callable_Generic> post_initializers;
    std::vector<I_Callable_Generic> validators;
    std::vector<I_Callable_Generic> watchers;
};

/// A runtime class, generic or instantiation.
class object_value_class final : public object_value {
public:
    static constexpr object_kind kKind = object_kind::class_;

    /// A class without members or parents.
    explicit object_value_class(String name);

    /// Lets a native class have instances before a definition fills it in place.
    void prepare_shell(native_class& origin, uint64_t builtin_mask, uint32_t field_count) noexcept;

    String const& name() const noexcept;

    /// The current snapshot; for an instantiation, its generic's.
    class_members const& members() const noexcept;

    /// The cached implementation of a well-known member, or null. The pointer is valid while the class lives.
    I_Callable_Generic const* method_slot(method_key const& method) const noexcept;
    I_Callable_Generic const* property_slot(property_key const& property) const noexcept;

    /// Whether the class is or derives from the built-in class.
    bool has(builtin_class bit) const noexcept;

    /// A class is not its own ancestor.
    bool is_ancestor(object_value_class const* other) const noexcept;
    bool is_or_derives_from(object_value_class const& other) const noexcept {
        return this == &other || is_ancestor(&other);
    }

    /// The field count. From this call on, an extension can no longer change it.
    uint32_t slot_count_for_new_instance() noexcept;

    bool is_abstract() const noexcept;

    /// "unimplemented methods:" or, when there are none, "unimplemented properties:", then "\n - " and each name.
    String unimplemented_members() const;

    /// What a call of the class calls in place of constructing an instance; empty when there is none.
    I_Callable_Generic factory() const noexcept;
    void set_factory(I_Callable_Generic factory) noexcept;

    /// The number of type parameters: 0 unless the class is a generic, -1 for any number.
    int32_t parameter_count() const noexcept;

    /// The one class for these type arguments.
    Result<Class_Generic> instantiate(type_vector&& arguments);
};

/// Gives a new instance its initial values, then runs its field initialisers.
void init_fields(object_value_class& cls, Any const& self, object_value_instance& instance);

}  // namespace quor::internal
