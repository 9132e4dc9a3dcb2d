#include "quor/core/callable/object_value_callable.h"

#include <algorithm>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/error/Error.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/signature/signature_text.h"
#include "quor/core/support/recursion_guard.h"

namespace quor::internal {
namespace {

/// The defaults of a callable. Scripts never see this object.
class default_values final : public object_value {
public:
    enum class source : bool { own, signature };

    static Any hold(std::vector<Any> items, source given_by) {
        return items.empty() ? Any() : Any(make_object<default_values>(std::move(items), given_by));
    }

    static argument_span of(Any const& holder) noexcept {
        return holder ? argument_span(holder.object<default_values>().values) : argument_span();
    }

    /// A new signature's defaults take the place of the previous one's, but not of those that the callable was given.
    /// Returns false for the latter.
    static bool take_from_signature(Any& holder, std::vector<Any> items) {
        if (holder && holder.object<default_values>().given_by == source::own) return false;
        holder = hold(std::move(items), source::signature);
        return true;
    }

    default_values(std::vector<Any> items, source giver) noexcept
        : object_value(object_kind::undefined), given_by(giver), values(std::move(items)) {}

    bool are_static() const noexcept {
        return std::ranges::all_of(values, [](Any const& value) { return !value || value.get()->is_static(); });
    }

    source const given_by;

private:
    std::vector<Any> const values;
};

}  // namespace

Result<Any> object_value_callable::invoke_with_optional(argument_span arguments) {
    int32_t const count = parameter_count();
    if (std::cmp_less_equal(count, arguments.size())) return error_arguments_count(arguments.size());

    auto const wanted = static_cast<size_t>(count);
    if (wanted > kMaxArguments)
        return error_arguments_count(wanted - arguments.size() <= defaults_count() ? wanted : arguments.size());

    borrowed_arguments completed;
    completed.append(arguments);
    Any const owner = append_defaults(completed, wanted);
    return owner ? invoke(completed) : error_arguments_count(arguments.size());
}

Any object_value_callable::append_defaults(borrowed_arguments& arguments, size_t wanted) const noexcept {
    Any owner = load(defaults_);
    argument_span const values = default_values::of(owner);
    size_t const missing = wanted - arguments.size();
    if (missing > values.size()) return {};
    arguments.append(values.last(missing));
    return owner;
}

void object_value_callable::store(shared_value& member, Any value) const noexcept {
    bool const lasts = [&] {
        spin_guard const guard(lock());
        return member.swap(value);
    }();
    if (lasts) keep_reachable(std::move(value));
}

void object_value_callable::keep_reachable(Any value) const noexcept try {
    Any::share(this).get()->keep(std::move(value));
} catch (std::bad_alloc const&) {
}

void object_value_callable::stop_counting() noexcept {
    spin_guard const guard(lock());
    // Only once, so that a script can replace its defaults or texts as often as it likes.
    if (is_static()) return;
    make_static();
    for (shared_value* const text : {&name_, &doc_, &code_}) text->make_last();
    // Other defaults end when they are replaced.
    if (Any const defaults = defaults_.get(); defaults && defaults.object<default_values>().are_static())
        defaults_.make_last();
}

instance_ptr<object_value_callable> object_value_callable::clone() const { return {}; }

String object_value_callable::name() const {
    Any name = load(name_);
    return name ? as_handle<String>(std::move(name)) : String();
}

void object_value_callable::rename(String name) noexcept { store(name_, std::move(name)); }

Option<String> object_value_callable::doc() const { return as_handle<Option<String>>(load(doc_)); }

void object_value_callable::set_doc(String doc) { store(doc_, std::move(doc)); }

Option<String> object_value_callable::code() const noexcept { return as_handle<Option<String>>(load(code_)); }

void object_value_callable::set_code(String code) noexcept { store(code_, std::move(code)); }

Any object_value_callable::declaring_context() const { return resolve_if_weak(load(context_)); }

void object_value_callable::set_declaring_context(Any const& context) {
    // A static context, as every native class is, needs no weak reference.
    store(context_, !context || context.get()->is_static() ? context : Any(object_value_weak_ref::create(context)));
}

Result<None> object_value_callable::set_annotations(I_Map<String, Any> const& map) noexcept {
    return catching([&] {
        HashMap<String, Any> const collected;
        Result<None> const walk = for_each_item(map.cursor(), [&](Any const& entry) -> Any {
            auto const [name, value] = split_pair(entry);
            return collected.set(Result<String>::from(name).unwrap(), value);
        });
        if (!walk.isError()) annotations().replace(collected);
        return walk;
    });
}

std::vector<Any> object_value_callable::defaults() const { return declaration{load(defaults_), {}}.default_vector(); }

std::vector<Any> object_value_callable::declaration::default_vector() const {
    argument_span const values = default_values::of(defaults);
    return {values.begin(), values.end()};
}

size_t object_value_callable::defaults_count() const noexcept { return default_values::of(load(defaults_)).size(); }

int32_t object_value_callable::required_parameter_count() const {
    int64_t const optional = static_cast<int64_t>(optional_parameter_count(defaults_count()));
    return static_cast<int32_t>(std::max<int64_t>(0, parameter_count() - optional));
}

void object_value_callable::set_defaults_raw(std::vector<Any> values) {
    store(defaults_, default_values::hold(std::move(values), default_values::source::own));
}

void object_value_callable::set_defaults(std::vector<Any> values) {
    redeclare([&](declaration& next) {
        next.defaults = default_values::hold(values, default_values::source::own);
        if (!next.signature.is(object_kind::instance)) return;
        if (Signature const signature = Signature::cast(next.signature))
            next.signature = signature.withDefaults(shown_defaults(values));
    });
}

Any object_value_callable::signature_stored() const noexcept {
    spin_guard const guard(lock());
    return signature_;
}

void object_value_callable::set_signature(Signature const& signature) {
    redeclare([&](declaration& next) {
        bool const gives_defaults = default_values::take_from_signature(next.defaults, signature.default_vector());
        next.signature = gives_defaults ? signature : signature.withDefaults(next.default_vector());
    });
}

void object_value_callable::set_signature(String text) {
    object_value_callable::set_signature_stored_unsafe(std::move(text));
}

void object_value_callable::set_signature_stored_unsafe(Any signature) {
    redeclare([&](declaration& next) {
        next.signature = signature;
        if (signature.is(object_kind::string))
            default_values::take_from_signature(next.defaults, defaults_in_text(as_handle<String>(signature)));
    });
}

object_value_callable::declaration object_value_callable::declared() const noexcept {
    spin_guard const guard(lock());
    return {defaults_.get(), signature_};
}

bool object_value_callable::exchange_declared(declaration const& expected, declaration next) const noexcept {
    bool lasts;
    {
        spin_guard const guard(lock());
        Any const defaults = defaults_.get();
        if (defaults.get() != expected.defaults.get() || signature_.get() != expected.signature.get()) return false;
        lasts = defaults_.swap(next.defaults);
        signature_.swap(next.signature);
    }
    if (lasts) keep_reachable(std::move(next.defaults));
    return true;
}

void object_value_callable::copy_from_unsafe(object_value_callable const& other) {
    copy_annotations(other);
    set_independent(other.is_independent());
    copy_description(other);
    redeclare([&](declaration& next) { next = other.declared(); });
}

void object_value_callable::copy_annotations(object_value_callable const& other) {
    if (other.may_have_annotations_.load(std::memory_order_relaxed)) annotations().copy_from(other.annotations());
}

void object_value_callable::copy_description(object_value_callable const& other) noexcept {
    for (shared_value object_value_callable::* member :
         {&object_value_callable::name_, &object_value_callable::doc_, &object_value_callable::code_,
          &object_value_callable::defaults_})
        store(this->*member, other.load(other.*member));
}

}  // namespace quor::internal
