/*
 * Equips the class of a native type with the cloning and collection protocols that its description
 * calls for. `add_boxed_interfaces` goes through a table whose rows join a condition to a
 * protocol, its type arguments and a `declare_` function. For a row that applies, it instantiates
 * the protocol, lets the function declare the members on a `protocol_extension` and applies that
 * to the class. The members are box operations wrapped by `forwarded`, or small functions where
 * the box's own signature does not fit.
 */
#include "quor/core/boxed/boxed_interfaces.h"

#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/mutable/I_MutableMap.h"
#include "quor/builtins/collections/mutable/I_MutableSequence.h"
#include "quor/builtins/collections/mutable/I_MutableSet.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"

namespace quor::internal {
namespace {

using box = object_value_boxed_base;

/// An operation of the box as a function of its handle.
template <auto Operation, class = decltype(Operation)>
struct forwarded;

// Recovers the result and parameter types from the member pointer, so that `call` is a plain
// function with the handle in front: `R (box::*)(A)` becomes `R call(Boxed_Generic const&, A)`.
template <auto Operation, class R, class... Args>
struct forwarded<Operation, R (box::*)(Args...)> {
    static R call(Boxed_Generic const& self, Args... arguments) { return (self.box()->*Operation)(arguments...); }
};

// Const operations inherit the same `call`. Only the type argument loses its `const`; `Operation`
// itself is passed on unchanged.
template <auto Operation, class R, class... Args>
struct forwarded<Operation, R (box::*)(Args...) const> : forwarded<Operation, R (box::*)(Args...)> {};

template <auto Operation>
constexpr auto kForwarded = &forwarded<Operation>::call;

Result<I_Cloneable> copy(Boxed_Generic const& self) {
    Any clone = self.box()->clone();
    // An empty clone means that the value could not be copied, which the script should see as an
    // error and not as an empty object.
    if (!clone) return error_not_copyable();
    return as_handle<I_Cloneable>(std::move(clone));
}

// A null fallback stands for "no default"; `at_or` passes the address of one.
Result<Any> at(Boxed_Generic const& self, int64_t index) { return self.box()->at(index, nullptr); }

Result<Any> at_or(Boxed_Generic const& self, int64_t index, Any const& fallback) {
    return self.box()->at(index, &fallback);
}

// A box that cannot tell its size counts as having length 0.
Integer length(Boxed_Generic const& self) { return self.box()->size().value_or(0); }

Result<None> extend(Boxed_Generic const& self, I_Iterable_Generic const& items) {
    // A container that is extended with itself must not read what it appends.
    box* const source = Boxed_Generic::cast(items).box();
    // Two different boxes may still lead to one container, so comparing the box pointers is not
    // enough.
    bool const is_self = source && (source == self.box() || self.box()->is_same(source));
    // Collecting first fixes the items: `[1, 2]` extended with itself ends as `[1, 2, 1, 2]`,
    // while a live iteration would keep meeting new ones. The first failed append ends the loop,
    // and the items appended before it remain.
    for (Any const& item : is_self ? I_Iterable_Generic(items.collectOnly(Any::getType()).unwrap()) : items)
        if (Result<None> const appended = self.box()->sequence_append(item); appended.isError()) return appended;
    return None();
}

/// An extension of a native type's class by one protocol, all of whose members override the protocol's.
class protocol_extension {
public:
    protocol_extension(Class_Generic const& cls, Class_Generic protocol, boxed_class_description const& type)
        : type(type), builder_(cls), protocol_(std::move(protocol)) {
        // Uses the member, because the parameter of nearly the same name has been moved from.
        builder_.abstract().extends(protocol_);
    }

    method_builder& method(char const* name, I_Callable_Generic function, char const* signature = nullptr) {
        return builder_.method(name, std::move(function), signature).overrides(protocol_);
    }
    template <auto Function>
    method_builder& method(char const* name, char const* signature = nullptr) {
        return method(name, closure<Function>(), signature);
    }
    property_builder& property(char const* name) { return builder_.property(name).overrides(protocol_); }
    template <auto Getter>
    void property(char const* name) {
        property(name).getter(closure<Getter>());
    }
    // Has to come after all declarations; an error in them is thrown here.
    void apply() { builder_.unwrap(); }

    // Borrowed, so an extension must not outlive the description.
    boxed_class_description const& type;

private:
    class_builder builder_;
    Class_Generic const protocol_;
};

void declare_cloneable(protocol_extension& e) {
    // Both names lead to the same `copy`, so a deep clone goes no deeper than the box's own
    // `clone`.
    e.method<&copy>("clone");
    e.method<&copy>("deepClone");
}

void declare_iterable(protocol_extension& e) {
    e.method<kForwarded<&box::iter>>("iter");
    e.property("elementsType").constant(e.type.element_type);
}

void declare_sequence(protocol_extension& e) {
    e.method<&at>("at", "self, index");
    e.method<&at_or>("atOr", "self, index, def");
    // The iterable row has already given the class the box's `iter`. This puts the sequence
    // protocol's own definition in its place.
    e.method("iter", I_Sequence_Generic::getClass().definedMethod("iter").unwrap());
    e.property<&length>("__len__");
}

void declare_set(protocol_extension& e) {
    e.method<kForwarded<&box::contains>>("contains", "self, value");
    e.property<&length>("__len__");
}

void declare_map(protocol_extension& e) {
    // `contains` and `__len__` are declared alike for sets and maps. The extension ties them to
    // its own protocol, which here is the map's.
    declare_set(e);
    // A script may leave out `def`, and the box then receives None.
    e.method<kForwarded<&box::get>>("get", "self, key, def").defaults(None());
    e.method<kForwarded<&box::iter>>("iter");
    e.property<kForwarded<&box::keys>>("keys");
    e.property("keysType").constant(e.type.key_type);
    e.property<kForwarded<&box::values>>("values");
    e.property("valuesType").constant(e.type.value_type);
}

void declare_mutable_sequence(protocol_extension& e) {
    e.method<&extend>("extend");
    e.method<kForwarded<&box::sequence_append>>("append");
    e.method<kForwarded<&box::sequence_insert>>("appendAt");
    e.method<kForwarded<&box::clear>>("clear");
    e.method<kForwarded<&box::sequence_pop>>("pop");
    e.method<kForwarded<&box::sequence_remove_at>>("removeAt");
    e.method<kForwarded<&box::sequence_remove_one>>("removeOne");
    e.method<kForwarded<&box::sequence_set>>("set");
}

void declare_mutable_map(protocol_extension& e) {
    e.method<kForwarded<&box::clear>>("clear");
    e.method<kForwarded<&box::map_set>>("set");
    e.method<kForwarded<&box::map_remove>>("remove");
}

void declare_mutable_set(protocol_extension& e) {
    e.method<kForwarded<&box::clear>>("clear");
    e.method<kForwarded<&box::set_insert>>("insert");
    e.method<kForwarded<&box::set_remove>>("remove");
}

struct boxed_interface {
    bool applies;
    native_class& protocol;
    // May contain empty options, because the whole table is built before a condition is looked at.
    // They are unwrapped only for rows that apply.
    std::vector<Option<Type>> arguments;
    void (*declare)(protocol_extension&);
    /// Otherwise the interface is left out when it cannot be instantiated with the arguments.
    bool required = false;
};

Result<Class_Generic> protocol_class(boxed_interface const& row) {
    if (row.arguments.empty()) return row.protocol.get();
    type_vector types;
    // Throws for a type that the description lacks, so a mutable sequence must name its element
    // type and a mutable map its key type.
    for (Option<Type> const& argument : row.arguments) types.push_back(argument.unwrap());
    return class_object(row.protocol.get()).instantiate(std::move(types));
}

}  // namespace

void add_boxed_interfaces(Class_Generic const& cls, boxed_class_description const& type) {
    Option<Type> const& element = type.element_type;
    Option<Type> const& key = type.key_type;
    Option<Type> const& value = type.value_type;
    // A key type outweighs `is_sequence`: a mutable type with both set is treated as a table and
    // gets no sequence protocol.
    bool const is_sequence = type.is_sequence && !key;
    bool const is_mutable_table = type.is_mutable && !is_sequence;

    // The order matters, as general protocols must precede those built on them. If the sequence
    // row came before the iterable one, the latter would find its protocol among the ancestors and
    // be skipped, leaving `elementsType` undeclared. A copyable, mutable sequence passes through
    // the cloneable, iterable, sequence and mutable sequence rows in turn.
    boxed_interface const rows[] = {
        {type.is_copyable, I_Cloneable::definition, {}, declare_cloneable},
        {bool(element), I_Iterable_Generic::definition, {element}, declare_iterable},
        {element && is_sequence, I_Sequence_Generic::definition, {element}, declare_sequence},
        {element && key && !value, I_Set_Generic::definition, {element}, declare_set},
        {element && key && value, I_Map_Generic::definition, {key, value}, declare_map},
        {type.is_mutable && is_sequence,
         I_MutableSequence_Generic::definition,
         {element},
         declare_mutable_sequence,
         true},
        {is_mutable_table && value, I_MutableMap_Generic::definition, {key, value}, declare_mutable_map, true},
        {is_mutable_table && key && !value, I_MutableSet_Generic::definition, {key}, declare_mutable_set, true},
    };
    for (boxed_interface const& row : rows) {
        // A request that failed half way has left its interfaces in the class.
        if (!row.applies || cls.isAncestor(row.protocol.get())) continue;
        Result<Class_Generic> const protocol = protocol_class(row);
        // An optional protocol that cannot be instantiated is simply left out. The error of a
        // required one reaches `unwrap` below and is thrown.
        if (protocol.isError() && !row.required) continue;

        protocol_extension extension(cls, protocol.unwrap(), type);
        row.declare(extension);
        // Applied before the next row is looked at, so that its ancestor test sees this protocol.
        extension.apply();
    }
}

}  // namespace quor::internal
