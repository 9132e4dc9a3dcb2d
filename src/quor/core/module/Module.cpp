#include "quor/core/module/Module.h"

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/builtins/objects/identity.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/error/Error.h"
#include "quor/core/object/object_value_instance.h"

namespace quor {
namespace {

using internal::as_handle;
using internal::definition_guard;
using internal::object_value_hash_map;
using internal::object_value_instance;

/// The map in a member slot. Whatever else is there, a script's doing included, gives way to a new map.
template <class Member>
object_value_hash_map::pointer member_map(Module const& module, internal::fixed_field_key const& slot) {
    Any map = slot.raw(module);
    if (!map.is(internal::object_kind::hash_map)) {
        map = object_value_hash_map::create(&String::getType, &Member::getType);
        slot.store(module, map);
    }
    return as_handle<object_value_hash_map::pointer>(std::move(map));
}

auto class_map(Module const& module) { return member_map<Class_Generic>(module, Module::$_classes); }
auto callable_map(Module const& module) { return member_map<I_Callable_Generic>(module, Module::$_funcs); }

internal::object_value_class& own_class(Module const& module) {
    return module.object<object_value_instance>().class_value();
}

Property member_property(Any const& member) { return Property(internal::make_constant_callable(member), String()); }

/// Stores the member, and makes it readable as a property of the module. The caller holds a `definition_guard`.
Result<None> store_member(Module const& module, object_value_hash_map& map, String const& name,
                          I_Callable_Generic const& member) {
    Property const property = member_property(member);
    if (int32_t const level = member.importanceLevel(); level != internal::kImportanceDefault)
        property.setImportanceLevel(level);

    Any const replaced = map.get(name);
    if (!map.set(name, member)) return Error::frozen();
    try {
        internal::object_value_class& cls = own_class(module);
        if (cls.find_property(name)) {
            cls.patch_property_unsafe(name, property);
        } else {
            cls.add_class_property_unsafe(name, &cls, property);
        }
    } catch (std::bad_alloc const&) {
        replaced ? (void)map.set(name, replaced) : (void)map.remove(name);
        throw;
    }
    return None();
}

/// Makes `function` an overload of `present`, or of a new multimethod that takes the place of `present`.
Result<None> add_overload(Module const& module, String const& name, I_Callable_Generic const& present,
                          I_Callable_Generic const& function) {
    if (auto const overloads = Multimethod_Generic::cast(present)) return overloads.addOverload(function);

    auto const merged = internal::make_object<internal::object_value_multimethod>();
    merged->rename(name);
    merged->set_declaring_context(module);
    merged->add_function(present);
    merged->add_function(function);
    return store_member(module, *callable_map(module), name, as_handle<I_Callable_Generic>(merged));
}

}  // namespace

String Module::name() const { return $_name.raw(*this).asOr<String>(); }

String Module::doc() const { return $_doc.raw(*this).asOr<String>(); }

void Module::setDoc(String const& doc) const { $_doc.store(*this, doc); }

int32_t Module::importanceLevel() const {
    Integer const level = $_importance.load(*this);
    return level ? static_cast<int32_t>(level.value()) : internal::kImportanceDefault;
}

Result<None> Module::addClass(Class_Generic const& cls) const {
    return module_add_class(*this, internal::class_object(cls).name(), cls);
}

Result<None> module_add_class(Module const& module, String const& name, Class_Generic const& cls) {
    definition_guard const guard;
    auto const classes = class_map(module);
    if (classes->get(name).get() == cls.get()) return None();

    Result<None> const stored = store_member(module, *classes, name, cls);
    internal::object_value_class& added = internal::class_object(cls);
    if (!stored.isError() && !added.declaring_context()) added.set_declaring_context(module);
    return stored;
}

Result<None> Module::addCallable(Intersection<I_HasName, I_Callable_Generic> const& function) const {
    return addCallable(function.name(), I_Callable_Generic::cast(function));
}

Result<None> Module::addCallable(String const& name, I_Callable_Generic const& function) const {
    definition_guard const guard;
    Option<I_Callable_Generic> const present = findCallable(name);
    if (present && is_same(present, function)) return None();

    Result<None> const added = present ? add_overload(*this, name, present.unwrap(), function)
                                       : store_member(*this, *callable_map(*this), name, function);
    if (!added.isError()) function.setDeclaringContext(*this);
    return added;
}

Option<Class_Generic> Module::findClass(String const& name) const {
    if (auto const added = class_map(*this)->get(name).as<Class_Generic>()) return added;
    Option<Property> const property = property_of(*this, internal::sought_property(name));
    return property ? property.unwrap().getValue(*this).as<Class_Generic>() : Option<Class_Generic>();
}

Option<I_Callable_Generic> Module::findCallable(String const& name) const {
    return callable_map(*this)->get(name).as<I_Callable_Generic>();
}

HashMap<String, Class_Generic> Module::classes() const {
    return as_handle<HashMap<String, Class_Generic>>(class_map(*this)->copy());
}

HashMap<String, I_Callable_Generic> Module::callables() const {
    return as_handle<HashMap<String, I_Callable_Generic>>(callable_map(*this)->copy());
}

namespace internal {

Module create_module(String const& name) {
    Class_Generic const cls = class_builder("Module"_string).unchecked().abstract().extends<Module>().unwrap();
    auto const module = as_handle<Module>(object_value_instance::create(cls));
    Module::$_name.store(module, name);
    Module::$_classes.store(module, HashMap<String, Class_Generic>());
    Module::$_funcs.store(module, HashMap<String, I_Callable_Generic>());
    return module;
}

void module_add_child(Module const& parent, String const& name, Module const& child) {
    object_value_class& cls = own_class(parent);
    cls.add_class_property_unsafe(name, &cls, member_property(child));
}

}  // namespace internal
}  // namespace quor
