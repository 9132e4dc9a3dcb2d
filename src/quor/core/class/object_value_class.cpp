#include "quor/core/class/object_value_class.h"

#include <algorithm>

#include "quor/builtins/collections/HashMap.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/error/Error.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "quor/core/support/immortal.h"
#include "quor/core/support/recursion_guard.h"

namespace quor::internal {
namespace {

constinit immortal<class_members> g_no_members;
constinit immortal<class_values> g_no_values;

struct kept_classes {
    spin_lock lock;
    std::vector<object_value_class const*> classes;
};

constinit immortal<kept_classes> g_kept;

template <class Table>
String listed(String heading, Table const& members) {
    for (auto const& [name, member] : members) heading = "{}\n - {}"_string.arg(heading, name.name());
    return heading;
}

}  // namespace

class_state const& object_value_class::blank_state() noexcept {
    static immortal<class_state> blank(class_state{.members = &*g_no_members});
    return *blank;
}

class_values const& object_value_class::no_values() noexcept { return *g_no_values; }

object_value_class::object_value_class(String name) : object_value(kKind), name_(std::move(name)) {}

object_value_class::~object_value_class() {
    for (Class_Generic const& parent : parents()) {
        spin_guard const guard(parent.get()->lock());
        std::erase_if(class_object(parent).children_,
                      [this](weak_hold const& child) { return child.address() == this; });
    }
}

void object_value_class::prepare_shell(native_class& origin, uint64_t builtin_mask, uint32_t field_count) {
    origin_ = &origin;
    own_mask_ = builtin_mask;
    if (builtin_mask == 0 && field_count == 0) return;
    state_.publish({.members = &*g_no_members, .builtin_mask = builtin_mask, .field_count = field_count});
}

void object_value_class::keep_for_ever() {
    if (origin_) return;
    spin_guard const guard(g_kept->lock);
    if (kept_) return;
    g_kept->classes.push_back(this);
    kept_ = true;
    make_static();
    if (!state().shares_members) members().stop_counting_functions();
    stop_counting(factory());
}

String object_value_class::doc() const noexcept { return members().doc ? as_handle<String>(members().doc) : String(); }

void object_value_class::set_finalized() {
    change_state([](class_state& state) { state.finalized = true; });
}

void object_value_class::set_importance(int32_t level) {
    change_state([&](class_state& state) { state.importance = level; });
}

void object_value_class::set_factory(I_Callable_Generic factory) {
    definition_guard const guard;
    values_.change([&](class_values& values) { values.factory = factory; });
    if (is_static()) stop_counting(factory);
}

void object_value_class::set_default_value(Any value) {
    definition_guard const guard;
    values_.change([&](class_values& values) { values.default_value = std::move(value); });
}

void object_value_class::set_enum_values(std::shared_ptr<enum_table const> table) {
    definition_guard const guard;
    values_.change([&](class_values& values) { values.enum_values = std::move(table); });
}

String object_value_class::unimplemented_members() const {
    class_members const& all = members();
    return all.abstract_methods.empty() ? listed("unimplemented properties:"_string, all.abstract_properties)
                                        : listed("unimplemented methods:"_string, all.abstract_methods);
}

Any object_value_class::typemask() {
    if (object_value const* const type = type_cache_.load(std::memory_order_acquire)) return Any::share(type);
    if (origin_ && origin_->has_own_type()) return offer_typemask(origin_->type());

    auto const make = as_handle<I_Callable_Generic>((generic_ ? generic_ : this)->members().type_mask_function);
    recursion_guard const guard(recursive_operation::definition, &type_cache_);
    if (!make || guard.refused()) return {};
    Type type = Type::cast(make(handle()));
    return type ? offer_typemask(std::move(type)) : Any();
}

void object_value_class::set_typemask(Type const& type) {
    keep_for_ever();
    type.get()->make_static();
    object_value* const previous = type_cache_.exchange(type.get(), std::memory_order_acq_rel);
    if (previous) keep(Any::adopt(previous));  // Other threads may still use it, and a leak checker looks for it.
}

Any object_value_class::offer_typemask(Any type) {
    keep_for_ever();
    object_value* present = nullptr;
    if (!type_cache_.compare_exchange_strong(present, type.get(), std::memory_order_acq_rel))
        return Any::share(present);
    type.get()->make_static();
    return type;
}

Any object_value_class::declaring_context() const noexcept {
    spin_guard const guard(lock());
    return context_.resolve();
}

void object_value_class::set_declaring_context(Any const& context) {
    weak_hold const target = object_value_weak_ref::target_value(context);
    spin_guard const guard(lock());
    context_ = target;
}

Any object_value_class::annotation_value(String const& name) const {
    Any value = own_annotations().value(name);
    return value || !generic_ ? value : generic_->annotation_value(name);
}

bool object_value_class::has_annotation(String const& name) const { return static_cast<bool>(annotation_value(name)); }

HashMap<String, Any> object_value_class::annotations() const {
    HashMap<String, Any> all = own_annotations().copy();
    if (generic_) {
        for (auto const& [name, value] : generic_->annotations().object<object_value_hash_map>().copy_pairs_unsafe())
            all.object<object_value_hash_map>().insert_unsafe(name, value);
    }
    return all;
}

value_vector object_value_class::children() const {
    value_vector living;
    spin_guard const guard(lock());
    living.reserve(children_.size());
    for (weak_hold const& child : children_)
        if (Any cls = child.resolve()) living.push_back(std::move(cls));
    return living;
}

bool object_value_class::hands_down(object_value_class const& other) const noexcept {
    return is_or_derives_from(other) && !contains_object(state().parents_by_validators, other.handle());
}

void object_value_class::add_parent_unsafe(Class_Generic const& parent) {
    change_state([&](class_state& state) {
        if (!contains_object(state.ancestors, parent)) state.parents_by_validators.push_back(parent);
        state.add_parent(parent);
    });
}

void throw_no_class() { throw BadArgument(Class_Generic::getType(), Any()); }

}  // namespace quor::internal
