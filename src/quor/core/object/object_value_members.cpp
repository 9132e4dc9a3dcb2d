/*
 * Lets single objects gain members at run time: a prototype, methods, properties, kept values,
 * watchers and dependents. Storage hangs off members_ and is allocated by the first write, under
 * the object's spin lock. Several readers test a bit in flags_ first, so an object without such
 * members costs them no lock. Replaced or removed values are carried out of the locked region,
 * because releasing one may destroy it and run other code.
 */
#include <algorithm>

#include "quor/builtins/collections/HashMap.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/class/Property.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/object/dynamic_members.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/object/watchers_notifier.h"

namespace quor::internal {
namespace {

// An undefined entry marks a removed name and a none entry counts as absent too, so lookup and
// listing skip both.
bool is_member(Any const& entry) { return !entry.is(object_kind::undefined) && !entry.is(object_kind::none); }

template <class Name>
Any find_member(member_table<Name, Any> const& table, Name name) {
    Any const* entry = table.find(name);
    return entry && is_member(*entry) ? *entry : Any();
}

/// Leaves the replaced entry in `member`, for the caller to release after unlocking.
template <class Name>
void exchange_member(member_table<Name, Any>& table, Name name, Any& member) {
    // The empty entry gives find a slot to return, as its result is dereferenced unchecked.
    table.insert(name, Any());
    table.find(name)->swap(member);
}

// A stored member is erased, a name without an entry gets an undefined marker, and a marked name
// gives false. So removing an added method twice erases it and then leaves the marker; a third
// call returns false.
template <class Name>
bool remove_member(member_table<Name, Any>& table, Name name, Any& removed) {
    Any* entry = table.find(name);
    if (!entry) return table.insert(name, Any::adopt(g_value_undefined));
    if (entry->is(object_kind::undefined)) return false;
    removed = std::move(*entry);
    table.erase(name);
    return true;
}

// Takes the members pointer by reference so that it is read under the lock, as another thread may
// be creating the tables. The map is built after unlocking, which keeps its allocations out of the
// spin lock.
template <class Member, class Name>
HashMap<String, Member> list_members(object_value const& object, dynamic_members* const& members,
                                     member_table<Name, Any> added_members::* which) {
    member_table<Name, Any> snapshot;
    {
        spin_guard const guard(object.lock());
        if (members && members->added) snapshot = *members->added.*which;
    }
    HashMap<String, Member> map;
    for (auto const& [name, entry] : snapshot)
        if (is_member(entry)) map.setUnsafe(name.name(), entry);
    return map;
}

}  // namespace

// Callers hold lock_, or two threads could each allocate and one would lose its members.
dynamic_members& object_value::members() {
    if (!members_) members_ = new dynamic_members;
    return *members_;
}

added_members& object_value::added() {
    if (!members().added) members_->added = std::make_unique<added_members>();
    return *members_->added;
}

added_members const* object_value::added_if_any() const noexcept { return members_ ? members_->added.get() : nullptr; }

void object_value::set_flag(uint8_t flag, bool value) const noexcept {
    if (value) {
        // Release makes the tables written before this visible to a thread that reads the bit with
        // acquire. Clearing publishes nothing, so relaxed is enough there.
        flags_.fetch_or(flag, std::memory_order_release);
    } else {
        flags_.fetch_and(~flag, std::memory_order_relaxed);
    }
}

Any object_value::prototype() const noexcept {
    if (!has_prototype()) return {};
    spin_guard const guard(lock_);
    return added_if_any() ? added_if_any()->prototype : Any();
}

void object_value::set_prototype(Any prototype) {
    spin_guard const guard(lock_);
    // The old prototype ends up in the parameter, which is destroyed after the guard. An empty
    // prototype clears the flag.
    added().prototype.swap(prototype);
    set_flag(kHasPrototype, static_cast<bool>(added().prototype));
}

Any object_value::dynamic_method(meta_method_untyped name) const noexcept {
    if (!has_dynamic_methods()) return {};
    spin_guard const guard(lock_);
    return added_if_any() ? find_member(added_if_any()->methods, name) : Any();
}

Any object_value::dynamic_property(meta_property_untyped name) const noexcept {
    if (!has_dynamic_properties()) return {};
    spin_guard const guard(lock_);
    return added_if_any() ? find_member(added_if_any()->properties, name) : Any();
}

Any object_value::dynamic_property_value(meta_property_untyped name) {
    // The handle is held here, so the getter runs without the lock and may itself use this object.
    auto const property = as_handle<Property>(dynamic_property(name));
    return property ? property.getValue(*borrowed<Any>(this)) : Any();
}

// Keeps the address, so the table must outlive its use here. Call it once the properties are in
// place, since inserting or removing a property resets the pointer to null.
void object_value::set_constants(constant_table const& values) {
    spin_guard const guard(lock_);
    added().constants = &values;
}

Any const* object_value::constant(meta_property_untyped name) const noexcept {
    if (!has_dynamic_properties()) return nullptr;  // Set last, so the tables are there.
    constant_table const* const constants = members_->added->constants.load(std::memory_order_acquire);
    return constants ? constants->find(name) : nullptr;
}

HashMap<String, I_Callable_Generic> object_value::dynamic_methods() const {
    return list_members<I_Callable_Generic>(*this, members_, &added_members::methods);
}

HashMap<String, Property> object_value::dynamic_properties() const {
    return list_members<Property>(*this, members_, &added_members::properties);
}

bool object_value::insert_method(meta_method_untyped name, I_Callable_Generic method) {
    if (is_frozen()) return false;
    spin_guard const guard(lock_);
    exchange_member(added().methods, name, method);
    set_flag(kHasMethods, true);
    return true;
}

bool object_value::insert_property_unsafe(meta_property_untyped name, Any property) {
    if (is_frozen()) return false;
    spin_guard const guard(lock_);
    exchange_member(added().properties, name, property);
    added().constants = nullptr;
    set_flag(kHasProperties, true);
    return true;
}

bool object_value::insert_property_value_unsafe(meta_property_untyped name, Any value) {
    // The value is wrapped as a property, so dynamic_property_value reads it through getValue like
    // the others. Testing for frozen first spares building the wrapper in vain.
    return !is_frozen() && insert_property_unsafe(name, Property(make_constant_callable(std::move(value)), String()));
}

bool object_value::remove_method(meta_method_untyped name) {
    if (is_frozen()) return false;
    Any removed;
    spin_guard const guard(lock_);
    // Set even for a name that was never added, because the table then holds a marker for it.
    set_flag(kHasMethods, true);
    return remove_member(added().methods, name, removed);
}

bool object_value::remove_property(meta_property_untyped name) {
    if (is_frozen()) return false;
    Any removed;
    spin_guard const guard(lock_);
    added().constants = nullptr;
    set_flag(kHasProperties, true);
    return remove_member(added().properties, name, removed);
}

void object_value::watch(Any watcher) {
    spin_guard const guard(lock_);
    members().watchers.push_back(watcher);
    set_flag(kHasWatchers, true);
}

bool object_value::unwatch(Any const& watcher) noexcept {
    Any removed;
    spin_guard const guard(lock_);
    if (!members_) return false;
    auto& watchers = members_->watchers;
    // Matches by identity and finds the first entry, so a watcher added twice must be removed
    // twice.
    Any* const entry = std::ranges::find(watchers, watcher.get(), &Any::get);
    if (entry == watchers.end()) return false;
    removed = std::move(*entry);
    watchers.erase(entry);
    set_flag(kHasWatchers, !watchers.empty());
    return true;
}

void object_value::keep(Any value) {
    Any dropped;
    spin_guard const guard(lock_);
    auto& kept = added().kept;
    // At the limit the oldest value, at the front, makes room. It moves to a local declared before
    // the guard, and so is released after unlocking.
    if (kept.size() == kMaxKept) {
        dropped = std::move(kept.front());
        kept.erase(kept.begin());
    }
    kept.push_back(std::move(value));
}

Any object_value::latest_kept() const noexcept {
    spin_guard const guard(lock_);
    added_members const* const members = added_if_any();
    return members && !members->kept.empty() ? members->kept.back() : Any();
}

value_vector object_value::watchers() const {
    spin_guard const guard(lock_);
    return members_ ? value_vector(members_->watchers.begin(), members_->watchers.end()) : value_vector();
}

void object_value::add_dependent(dependency& added) {
    spin_guard const guard(lock_);
    dependents_ptr& group = members().dependents;
    if (!group) group = dependents::create();
    added.join(*group);
    set_flag(kHasDependents, true);
}

void object_value::take_dependents(value_vector& values) const noexcept {
    spin_guard const guard(lock_);
    // Tested again under the lock. add_dependent sets the flag after creating the group, which is
    // why the group is dereferenced unchecked below.
    if (!has_dependents()) return;
    members_->dependents->take(values);
    set_flag(kHasDependents, members_->dependents->is_shared());
}

void object_value::notify(Any const& message, Any const& extra) const {
    if (!is_silenced()) watchers_notifier::of(*this).notify_unsafe(message, extra);
}

}  // namespace quor::internal
