#pragma once

#include <atomic>
#include <cstdint>
#include <forward_list>
#include <vector>

#include "quor/core/class/tables/class_state.h"
#include "quor/core/class/tables/instantiation_cache.h"
#include "quor/core/class/tables/property_overlay.h"
#include "quor/core/class/tables/published.h"
#include "quor/core/handle/builtin_class.h"
#include "quor/core/object/annotation_slot.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

class class_info;

using type_vector = small_vector<Type, 2>;

/// A runtime class, generic or instantiation.
///
/// Any thread may read it at any time, and every pointer or reference that it hands out stays valid while it lives.
/// An operation that changes it takes a `definition_guard` itself, so its caller holds no spin lock; the `_unsafe`
/// ones validate nothing and notify nobody.
class object_value_class final : public object_value {
public:
    static constexpr object_kind kKind = object_kind::class_;

    /// A class without members or parents.
    explicit object_value_class(String name);

    /// An instantiation that derives from the generic, but not yet from its instantiated parents.
    object_value_class(object_value_class& generic, type_vector&& arguments, String name);

    ~object_value_class() override;

    /// Lets a native class have instances before a definition fills it in place.
    void prepare_shell(native_class& origin, uint64_t builtin_mask, uint32_t field_count);

    /// Keeps the class, and keeps it reachable, for the life of the process.
    void keep_for_ever();

    // ---- What it is

    Class_Generic handle() const noexcept { return as_handle<Class_Generic>(Any::share(this)); }
    String const& name() const noexcept { return name_; }
    String doc() const noexcept;

    /// The native class that was defined in this object, or null.
    native_class const* origin() const noexcept { return origin_; }

    bool is_finalized() const noexcept { return state().finalized; }
    void set_finalized();

    /// -1 when none was given.
    int32_t importance() const noexcept { return state().importance; }
    void set_importance(int32_t level);

    bool is_abstract() const noexcept {
        return !members().abstract_methods.empty() || !members().abstract_properties.empty();
    }

    /// "unimplemented methods:" or, when there are none, "unimplemented properties:", then "\n - " and each name.
    String unimplemented_members() const;

    /// The Type that stands for the class: the stored one, a native class's own, or what the type factory makes.
    /// When it is empty, the caller makes the plain Type and stores it.
    Any typemask();

    /// A class and its Type hold each other, so both now live for ever.
    void set_typemask(Type const& type);

    /// Stores `type` unless one is stored already, and returns the stored one.
    Any offer_typemask(Any type);

    /// The declaring class or module, held weakly; empty when there is none or it is gone.
    Any declaring_context() const noexcept;
    void set_declaring_context(Any const& context);

    // An instantiation also answers with its generic's annotations.
    Any annotation_value(String const& name) const;
    bool has_annotation(String const& name) const;
    HashMap<String, Any> annotations() const;
    annotation_slot own_annotations() const noexcept { return {lock(), annotations_}; }

    // ---- Ancestry

    /// Whether the class is or derives from the built-in class.
    bool has(builtin_class bit) const noexcept { return builtin_mask() & mask_of(bit); }
    uint64_t builtin_mask() const noexcept { return state().builtin_mask; }

    class_list const& parents() const noexcept { return state().parents; }

    /// The parents, then their ancestors.
    class_list const& ancestors() const noexcept { return state().ancestors; }

    /// A class is not its own ancestor.
    bool is_ancestor(object_value_class const* other) const noexcept {
        for (object_value const* ancestor : state().ancestor_set)
            if (ancestor == other) return true;
        return false;
    }
    bool is_or_derives_from(object_value_class const& other) const noexcept {
        return this == &other || is_ancestor(&other);
    }

    /// Whether every instantiation of this class, too, is or derives from `other`.
    bool hands_down(object_value_class const& other) const noexcept;

    /// The living classes that were defined with this one as a parent, oldest first.
    value_vector children() const;

    /// For a validator. The parent gives its bits but no members and no ancestors. The instantiations of a generic
    /// do not take it over: the validator decides for each of them anew.
    void add_parent_unsafe(Class_Generic const& parent);

    // ---- Methods and properties

    /// The current snapshot; for an instantiation, its generic's.
    class_members const& members() const noexcept { return *state().members; }

    /// The generic whose members the class shares, else the class itself.
    object_value_class const& table_owner() const noexcept { return state().shares_members ? *generic_ : *this; }

    /// The cached implementation of a well-known member, or null.
    I_Callable_Generic const* method_slot(well_known_method method) const noexcept {
        return members().method_in_slot(method.slot());
    }
    I_Callable_Generic const* property_slot(well_known_property property) const noexcept {
        return property_in_slot(property.slot());
    }
    I_Callable_Generic const* property_in_slot(int slot) const noexcept {
        I_Callable_Generic const& getter = state().property_slots[slot].function;
        return getter ? &getter : nullptr;
    }

    // Each gives null or an empty handle for a name that the class does not have.
    I_Callable_Generic const* find_method(meta_method_untyped name) const noexcept {
        auto const* method = members().methods.find(name);
        return method ? &method->value : nullptr;
    }
    I_Callable_Generic const* find_abstract_method(meta_method_untyped name) const noexcept;
    Property find_property(meta_property_untyped name) const noexcept;
    Property const* find_abstract_property(meta_property_untyped name) const noexcept;
    stored_function find_property_getter(meta_property_untyped name) const noexcept;
    stored_function find_property_setter(meta_property_untyped name) const noexcept;
    object_value_class* defining_class_of_method(meta_method_untyped name) const noexcept;
    object_value_class* defining_class_of_property(meta_property_untyped name) const noexcept;

    bool is_method_final(meta_method_untyped name) const noexcept;

    /// A copy of the property table with everything added or patched since the definition.
    property_table properties() const;

    /// Makes room for that many properties to be added or patched.
    void reserve_class_properties(size_t count) { overlay_.reserve(count); }

    /// For a class that stays for ever: threads then share neither a lock nor counts at the properties that were added
    /// or patched so far, unless others follow.
    void settle_properties() { overlay_.settle(); }

    /// These two leave a present member as it is.
    void add_class_method_unsafe(meta_method_untyped name, object_value_class* definer, I_Callable_Generic method);
    void add_class_property_unsafe(meta_property_untyped name, object_value_class* definer, Property const& property);

    /// These two do nothing for an absent member. An instantiation's methods are its generic's, and stay so.
    void patch_method_unsafe(meta_method_untyped name, I_Callable_Generic const& method);
    void patch_property_unsafe(meta_property_untyped name, Property const& property);

    // ---- Fields and instances

    uint32_t field_count() const noexcept { return state().field_count; }

    /// The field count. From this call on, an extension can no longer change it.
    uint32_t slot_count_for_new_instance() noexcept {
        fix_layout();
        return field_count();
    }
    bool is_layout_fixed() const noexcept { return layout_fixed_.load(std::memory_order_relaxed); }

    /// The field's slot, or -1. Its record is `members().fields[slot]`.
    int32_t find_field(meta_field_untyped name) const noexcept {
        uint32_t const* slot = members().field_indices.find(name);
        return slot ? static_cast<int32_t>(*slot) : -1;
    }
    object_value_class* defining_class_of_field(meta_field_untyped name) const noexcept;

    /// Without type variables, unless this is the generic itself. None for an untyped field. Throws `std::out_of_range`
    /// for a slot that the class does not have.
    Option<Type> field_type(uint32_t slot) const;

    fields_initialization const& fields_initialization_info() const;

    /// Does nothing for a field that the class does not have.
    void set_field_initializer_unsafe(meta_field_untyped field, I_Callable_Generic const& initializer);

    /// What a call of the class calls in place of constructing an instance; empty when there is none.
    I_Callable_Generic factory() const noexcept { return as_handle<I_Callable_Generic>(values_.get().factory); }
    void set_factory(I_Callable_Generic factory);

    /// What a field typed with this class starts with; empty when there is none.
    Any const& default_value() const noexcept { return values_.get().default_value; }
    void set_default_value(Any value);

    /// An enumeration's table of constants; null for any other class.
    enum_table const* enum_values() const noexcept { return values_.get().enum_values.get(); }
    void set_enum_values(std::shared_ptr<enum_table const> table);

    // ---- Generics

    /// The number of type parameters: 0 unless the class is a generic, -1 for any number.
    int32_t parameter_count() const noexcept { return state().parameter_count; }

    /// For an instantiation; else null and empty.
    object_value_class* generic_class() const noexcept { return generic_; }
    type_vector const& type_arguments() const noexcept { return type_arguments_; }

    /// The Types that the first parameters take when they are left out.
    void set_parameter_defaults(std::vector<Type> defaults);

    /// The one class for these type arguments, which the generic's defaults complete.
    Result<Class_Generic> instantiate(type_vector&& arguments);

    /// The same for arguments that the runtime has computed: they are not counted or completed, and a validator
    /// cannot refuse them. Throws the Error of a generic parent.
    Class_Generic instantiate_unsafe(type_vector&& arguments);

    /// A new instantiation that is neither checked, validated nor cached; or the Error of a generic parent.
    Result<Class_Generic> create_instance_unsafe(type_vector&& arguments, String name);

    // ---- Definition: the caller holds a `definition_guard`.

    /// Puts the class back as it was when the transaction began, unless it is committed.
    class transaction {
    public:
        explicit transaction(object_value_class& cls);
        transaction(transaction const&) = delete;
        ~transaction();

        /// Also registers the class as a child of its new parents.
        void commit();

    private:
        object_value_class& class_;
        class_state const* previous_;  // Null once committed.
        class_values const& previous_values_;
        property_overlay::table overlay_;
        spin_lock annotations_lock_;
        Any annotations_;
    };

    /// Takes over the tables of a complete record.
    void init_from(class_info& definition);

    /// Calls each validator with the class. A binding one's Error ends the round and is the result.
    enum class validation : bool { advisory, binding };
    Option<Error> run_validators(validation mode) noexcept;

    /// Takes over what an extension has changed in the parent or the generic, which had the members `before`. Returns
    /// whether the descendants must follow.
    bool update_from_parent(object_value_class const& parent, class_members const& before);

    std::vector<object_value_class*> const& instantiations() const noexcept { return instantiations_.all(); }

private:
    enum class overlay_use : bool { ignored, consulted };

    // What every class starts with.
    static class_state const& blank_state() noexcept;
    static class_values const& no_values() noexcept;

    class_state const& state() const noexcept { return state_.get(); }
    void fix_layout() noexcept {
        if (!is_layout_fixed()) layout_fixed_.store(true, std::memory_order_relaxed);
    }

    /// Publishes a copy of the state that `change` has been applied to.
    template <class Change>
    void change_state(Change const& change) {
        definition_guard const guard;
        state_.change(change);
    }

    /// Makes them the members of `state`, and refills its slots.
    void adopt_members(class_state& state, class_members&& members, overlay_use overlay);
    void change_method(meta_method_untyped name, class_member<I_Callable_Generic> method);
    void cache_properties(class_state& state, overlay_use overlay) const;
    std::vector<field_type_cell> const& field_types(class_state const& state) const;
    stored_function find_accessor(meta_property_untyped name, accessor_role role) const noexcept;

    Result<Class_Generic> instantiation_for(type_vector&& arguments, validation mode);
    Result<Class_Generic> make_instantiation(type_vector&& arguments, validation mode);
    Option<Error> derive_from_generic_parents();

    published<class_state> state_{blank_state()};
    published<class_values> values_{no_values()};
    String const name_;
    object_value_class* const generic_ = nullptr;  // Lives for ever.
    type_vector const type_arguments_;
    native_class* origin_ = nullptr;
    uint64_t own_mask_ = 0;
    std::atomic<bool> layout_fixed_{false};
    bool kept_ = false;  // Guarded by the lock of the list of kept classes.
    property_overlay overlay_;
    instantiation_cache instantiations_;

    // Guarded by the definition mutex. Newest first.
    std::forward_list<class_members> snapshots_;
    std::forward_list<object_value_class*> under_validation_;

    std::atomic<object_value*> type_cache_{nullptr};  // Lives for ever, as the class does then.

    // Guarded by the object's lock.
    weak_hold context_;
    std::vector<weak_hold> children_;
    mutable Any annotations_;
};

[[noreturn]] void throw_no_class();

/// The class object behind a handle. Throws an Error for an empty one.
inline object_value_class& class_object(Class_Generic const& cls) {
    if (!cls) [[unlikely]]
        throw_no_class();
    return cls.object<object_value_class>();
}

/// Gives a new instance its initial values, then runs its field initialisers.
void init_fields(object_value_class& cls, Any const& self, object_value_instance& instance);

}  // namespace quor::internal
