#include "quor/builtins/multimethods/object_value_multimethod.h"

#include <algorithm>

#include "quor/builtins/members/properties.h"
#include "quor/builtins/multimethods/multimethod_data.h"
#include "quor/core/callable/bound/object_value_bind_args.h"
#include "quor/core/class/Property.h"
#include "quor/core/error/Error.h"
#include "quor/core/support/recursion_guard.h"

namespace quor::internal {

namespace {

I_Callable_Generic callable(Any const& function) noexcept { return as_handle<I_Callable_Generic>(function); }

bool is_independent_function(Any const& function) { return callable(function).isIndependent(); }

/// Whether the child has taken them.
bool update_child_defaults(Any const& child, std::vector<Any> const& defaults) {
    auto* const native = child.object_if<object_value_callable>();
    if (!native || defaults.empty() || native->defaults_count() != 0) return false;
    native->set_defaults(defaults);
    return native->defaults_count() != 0;
}

void update_child_doc(Any const& child, String const& doc) {
    if (doc.isEmpty()) return;
    if (auto* const native = child.object_if<object_value_callable>()) {
        if (!native->doc()) native->set_doc(doc);
    } else if (I_HasDoc const documented = I_HasDoc::cast(child); documented && documented.doc().isEmpty()) {
        auto const property = as_handle<Property>(property_of(child, I_HasDoc::$$doc));
        if (auto const setter = callable(property ? Any(property.setter()) : Any())) (void)setter(child, doc);
    }
}

void update_child_declaring_context(Any const& child, Any const& context) {
    if (context && callable(child).declaringContext().is(object_kind::none))
        callable(child).setDeclaringContext({unchecked, context});
}

/// Whether the child has taken it.
bool update_child_signature(Any const& child, Any const& signature) {
    auto* const native = child.object_if<object_value_callable>();
    if (!native || !signature || native->signature_stored()) return false;
    native->set_signature_stored_unsafe(signature);
    return true;
}

[[gnu::noinline]] Any error_no_overload(String const& name, size_t count) {
    return Error("Unable to find matched overload for {} with {} argument(s)."_string.arg(name, count));
}

}  // namespace

object_value_multimethod::object_value_multimethod() noexcept = default;

object_value_multimethod::object_value_multimethod(Type const& result) noexcept : result_type_(result) {}

object_value_multimethod::~object_value_multimethod() = default;

// ---- The overloads

void object_value_multimethod::add_function(I_Callable_Generic const& function) {
    if (!function || function.get() == this) return;
    auto const* other = callable_if<object_value_multimethod>(function);
    value_vector const added = other ? other->functions() : value_vector{function};
    share_with(added);
    while (!append_to(functions(), added)) continue;

    // Another thread may have set defaults or the like before the functions were in the list. They are in it now, so a
    // lack of memory here is not reported.
    catching([&]() -> Any {
        if (share_with(added)) discard_data();
        return {};
    });
}

bool object_value_multimethod::append_to(value_vector const& present, value_vector const& added) {
    bool const are_independent =
        std::ranges::all_of(present, is_independent_function) && std::ranges::all_of(added, is_independent_function);
    spin_guard const guard(data_lock_);
    if (function_count_ != present.size()) return false;
    append(added);
    is_bound_ = false;
    data_.store(nullptr, std::memory_order_relaxed);
    set_independent(are_independent);
    return true;
}

void object_value_multimethod::append(value_vector const& added) {
    value_vector* all = larger_functions_.empty() ? &functions_ : &larger_functions_.front();
    if (added.size() > all->capacity() - all->size()) {
        value_vector larger(*all);
        larger.reserve_more(added.size());
        all = &larger_functions_.emplace_front(std::move(larger));
    }
    for (Any const& child : added) all->push_back(child);
    latest_functions_.store(all->data(), std::memory_order_release);
    function_count_.store(all->size(), std::memory_order_release);
}

bool object_value_multimethod::share_with(value_vector const& functions) const {
    Any const signature = signature_stored();
    bool const is_text = signature.is(object_kind::string) && !as_handle<String>(signature).isEmpty();
    bool changed = false;
    for (Any const& child : functions) {
        changed |= update_child_defaults(child, defaults());
        update_child_doc(child, doc().unwrapOr());
        update_child_declaring_context(child, declaring_context());
        if (is_text) changed |= update_child_signature(child, signature);
    }
    return changed;
}

void object_value_multimethod::set_defaults(std::vector<Any> values) {
    object_value_callable::set_defaults(values);

    // Records are never freed, so one that still holds is kept.
    bool changed = false;
    for (Any const& child : functions()) changed |= update_child_defaults(child, values);
    if (changed) discard_data();
}

void object_value_multimethod::set_doc(String doc) {
    object_value_callable::set_doc(doc);
    for (Any const& child : functions()) update_child_doc(child, doc);
}

void object_value_multimethod::set_declaring_context(Any const& context) {
    object_value_callable::set_declaring_context(context);
    for (Any const& child : functions()) update_child_declaring_context(child, context);
}

void object_value_multimethod::set_signature_stored_unsafe(Any signature) {
    object_value_callable::set_signature_stored_unsafe(signature);
    bool changed = false;
    for (Any const& child : functions()) changed |= update_child_signature(child, signature);
    if (changed) discard_data();
}

void object_value_multimethod::stop_counting() noexcept {
    if (is_static()) return;
    object_value_callable::stop_counting();
    for (Any const& child : present_functions())
        if (auto* const native = child.object_if<object_value_callable>()) native->stop_counting();
}

// ---- Dispatch and description

[[gnu::noinline]] multimethod_data const& object_value_multimethod::rebuild_data() const {
    // An overload may wrap this very multimethod, and ask it for its signature.
    recursion_guard const recursion(recursive_operation::reflection, this, &data_);
    if (recursion.refused()) throw error_recursion();
    value_vector functions;
    multimethod_data const* earlier;
    uint64_t discards;
    {
        spin_guard const guard(data_lock_);
        functions = this->functions();
        earlier = latest_;
        discards = discards_;
    }
    std::forward_list<multimethod_data> built;
    multimethod_data const& record = built.emplace_front(functions, earlier);

    spin_guard const guard(data_lock_);
    records_.splice_after(records_.before_begin(), built);
    if (latest_ != earlier || discards_ != discards) return record;
    latest_ = &record;
    if (record.function_count() == function_count_) data_.store(&record, std::memory_order_release);
    return record;
}

void object_value_multimethod::discard_data() noexcept {
    spin_guard const guard(data_lock_);
    ++discards_;
    is_bound_ = false;
    latest_ = nullptr;
    data_.store(nullptr, std::memory_order_relaxed);
}

multimethod_data const* object_value_multimethod::unbound_data() const {
    if (!is_bound_) return nullptr;
    multimethod_data const& data = binding_.multimethod.object<object_value_multimethod>().update_data();
    return data.function_count() == binding_.function_count && data.suits_bound_calls() ? &data : nullptr;
}

[[gnu::flatten]] Result<Any> object_value_multimethod::invoke(argument_span arguments) {
    auto const call = [&](multimethod_data const& data, argument_span all) -> Result<Any> {
        if (I_Callable_Generic const* lone = data.lone_candidate(all.size())) return lone->call(all);
        if (std::optional<Any> result = data.dispatch(all, all.size() - arguments.size())) return std::move(*result);
        return error_no_overload(name(), arguments.size());
    };
    multimethod_data const* const unbound = arguments.size() < kMaxArguments ? unbound_data() : nullptr;
    if (!unbound) return call(update_data(), arguments);

    borrowed_arguments with_instance(binding_.instance);
    with_instance.append(arguments);
    return call(*unbound, with_instance);
}

int32_t object_value_multimethod::parameter_count() const {
    return static_cast<int32_t>(update_data().parameter_count());
}

size_t object_value_multimethod::optional_parameter_count(size_t defaults_count) const {
    return std::max(defaults_count, update_data().optional_count());
}

Signature object_value_multimethod::signature() const {
    Signature const signature = object_value_callable::signature();
    std::vector<Any> defaults = signature.default_vector();
    size_t const count = signature.parameterCount();
    for (size_t left = 1; left <= count; ++left) {
        std::optional<Any> const shared = update_data().parameter_default(count - left);
        if (left > defaults.size()) {
            if (!shared) break;
            defaults.insert(defaults.begin(), *shared);
        } else if (Any& own = defaults.end()[-left]; !own) {
            own = shared.value_or(Any());
        }
    }
    return signature.withDefaults(defaults);
}

bool object_value_multimethod::has_variadic_parameters() const { return update_data().has_variadic(); }

Type object_value_multimethod::result_type() const {
    {
        spin_guard const guard(data_lock_);
        if (result_type_) return as_handle<Type>(result_type_);
    }

    recursion_guard const recursion(recursive_operation::reflection, this, &result_type_);
    if (recursion.refused()) return Any::getType();
    std::vector<Any> results;
    for (Any const& function : functions()) results.push_back(callable(function).resultType());
    Type const computed = type_union_of_unsafe(results);

    spin_guard const guard(data_lock_);
    if (!result_type_) result_type_ = computed;
    return as_handle<Type>(result_type_);
}

std::vector<Type> object_value_multimethod::generate_signature(std::vector<String>* names) const {
    std::vector<Type> types{result_type()};
    multimethod_data const& data = update_data();
    for (size_t position = 0; position < data.parameter_count(); ++position) {
        types.push_back(data.parameter_type(position));
        if (names) names->push_back(data.parameter_name(position));
    }
    return types;
}

// ---- Derived multimethods

bool object_value_multimethod::has_dependent_functions() const {
    return !std::ranges::all_of(functions(), is_independent_function);
}

value_vector object_value_multimethod::functions_where(bool independent) const {
    value_vector chosen;
    for (Any const& function : functions())
        if (is_independent_function(function) == independent) chosen.push_back(function);
    return chosen;
}

object_value_multimethod::pointer object_value_multimethod::with_functions(value_vector const& functions) const {
    pointer copy = make_object<object_value_multimethod>();
    copy->copy_from_unsafe(*this);
    copy->append(functions);
    return copy;
}

object_value_multimethod::pointer object_value_multimethod::subset(bool independent) const {
    value_vector chosen = functions_where(independent);
    if (chosen.empty()) return {};
    pointer copy = with_functions(chosen);
    copy->object_value_callable::set_signature_stored_unsafe(Any());
    copy->set_independent(independent);
    return copy;
}

I_Callable_Generic object_value_multimethod::bind_instance(Any const& instance) const {
    value_vector const unbound = functions();
    value_vector bound;
    for (Any const& function : unbound) bound.push_back(callable(function).bindInstance(instance));
    bool const are_all_bound = std::ranges::equal(unbound, bound, std::ranges::not_equal_to(), &Any::get, &Any::get);

    // The declared signature has the instance as a parameter.
    pointer const copy = make_object<object_value_multimethod>();
    copy->copy_description(*this);
    copy->copy_annotations(*this);
    copy->append(bound);
    copy->set_independent(true);
    copy->binding_ = {Any::share(this), instance, unbound.size()};
    copy->is_bound_ = are_all_bound;
    return as_handle<I_Callable_Generic>(copy);
}

bool object_value_multimethod::is_same(object_value_callable const& other) const {
    if (this == &other) return true;
    if (!other.is_multimethod()) return false;
    auto const& bound = static_cast<object_value_multimethod const&>(other);
    return is_method() && bound.is_method() && binding_.multimethod.get() == bound.binding_.multimethod.get() &&
           is_same_self(binding_.instance, bound.binding_.instance);
}

instance_ptr<object_value_callable> object_value_multimethod::clone() const {
    pointer copy = with_functions(functions());
    spin_guard const guard(data_lock_);
    copy->result_type_ = result_type_;
    return {unchecked, std::move(copy)};
}

}  // namespace quor::internal
