#include "quor/builtins/members/methods.h"

#include "quor/builtins/members/own_members.h"
#include "quor/builtins/objects/notification.h"
#include "quor/core/error/Error.h"

namespace quor {

namespace {

using namespace internal;

constexpr own_members<I_Callable_Generic, meta_method_untyped> kOwnMethods{
    .stored = &object_value::dynamic_method,
    .all_stored = &object_value::dynamic_methods,
    .erase = &object_value::remove_method,
    .announce = method_changed,
    .find_hook = Any::$__ownMethod__,
    .list_hook = Any::$__ownMethods__,
    .remove_hook = Any::$__removeMethod__,
};

Any class_method(Any const& object, meta_method_untyped name) {
    lookup_class const cls(object);
    I_Callable_Generic const* method = cls->find_method(name);
    return method ? Any(*method) : Any();
}

/// Nothing when the search goes on behind `holder`.
std::optional<Any> method_held_by(Any const& holder, meta_method_untyped name) {
    if (holder.get()->has_dynamic_methods()) {
        if (Any own = holder.get()->dynamic_method(name)) return own;
    }
    if (is_wrapped(holder)) return std::nullopt;
    if (auto const* hook = magic_method(holder, Any::$__method__))
        return I_Callable_Generic::cast((*hook)(holder, name.name()));
    if (Any method = class_method(holder, name)) return method;
    return std::nullopt;
}

[[gnu::noinline]] Any search_method(Any const& object, meta_method_untyped name) {
    bool on_prototype = false;
    return search_members(object, access::plain, [&](Any const& holder) {
        std::optional<Any> method = method_held_by(holder, name);
        if (!method) {
            on_prototype |= !is_wrapped(holder);
        } else if (on_prototype && *method) {
            *method = borrowed<I_Callable_Generic>(method->get())->bindInstance(holder);
        }
        return method;
    });
}

/// What most searches find: the class's method, for an instance that has neither own methods nor a hook. Else null.
I_Callable_Generic const* undisputed_method(Any const& object, meta_method_untyped name) noexcept {
    auto const* instance = object.object_if<object_value_instance>();
    if (!instance || instance->has_dynamic_methods()) return nullptr;
    class_members const& members = instance->class_value().members();
    auto const* method = members.method_in_slot(Any::$__method__.slot()) ? nullptr : members.methods.find(name);
    return method ? &method->value : nullptr;
}

Result<None> insert(Any const& object, meta_method_untyped name, I_Callable_Generic method, access form) {
    Any const subject = subject_of(object, form);
    if (subject.is(object_kind::none))
        return Error("Unable to insert method '{}' to a 'None'."_string.arg(name.name()));
    if (auto const* hook = magic_method(subject, Any::$__insertMethod__, form))
        return as_handle<Result<None>>((*hook)(subject, name.name(), method));

    if (name.view().empty()) return Error("Unable to insert an anonymous method to '{}'."_string.arg(quoted(subject)));
    if (name.view().starts_with("__"))
        return Error("Unable to insert a magic method '{}' to '{}'."_string.arg(name.name(), quoted(subject)));
    if (!subject.get()->insert_method(name, std::move(method))) return Error::frozen();

    method_changed(subject, name);
    return {};
}

}  // namespace

Option<I_Callable_Generic> method_of(Any const& object, meta_method_untyped name) {
    auto owner = empty_handle<I_Callable_Generic>();
    I_Callable_Generic const* method = find_method(object, name, owner);
    return as_handle<Option<I_Callable_Generic>>(method ? Any(*method) : Any());
}

I_Callable_Generic const* find_method(Any const& object, meta_method_untyped name, I_Callable_Generic& owner) {
    if (I_Callable_Generic const* method = undisputed_method(object, name)) return method;
    owner = as_handle<I_Callable_Generic>(search_method(object, name));
    return owner ? &owner : nullptr;
}

Option<I_Callable_Generic> raw_method_of(Any const& object, meta_method_untyped name) {
    return as_handle<Option<I_Callable_Generic>>(object ? class_method(object, name) : Any());
}

Option<I_Callable_Generic> Any::boundMethod(meta_method_untyped name) const {
    auto const method = as_handle<I_Callable_Generic>(method_of(*this, name));
    return as_handle<Option<I_Callable_Generic>>(method ? Any(method.bindInstance(*this)) : Any());
}

Result<Any> call_method(Any const& object, meta_method_untyped name, argument_span arguments) {
    auto const method = as_handle<I_Callable_Generic>(object.boundMethod(name));
    return method ? method.callWith(arguments) : helpers::error_method_not_found(name.name(), object);
}

Option<I_Callable_Generic> own_method_of(Any const& object, meta_method_untyped name) {
    return kOwnMethods.find(object, name, access::plain);
}

Option<I_Callable_Generic> raw_own_method_of(Any const& object, meta_method_untyped name) {
    return kOwnMethods.find(object, name, access::raw);
}

HashMap<String, I_Callable_Generic> own_methods_of(Any const& object) {
    return kOwnMethods.list(object, access::plain);
}

HashMap<String, I_Callable_Generic> raw_own_methods_of(Any const& object) {
    return kOwnMethods.list(object, access::raw);
}

Result<None> insert_method(Any const& object, meta_method_untyped name, I_Callable_Generic method) {
    return catching([&] { return insert(object, name, std::move(method), access::plain); });
}

Result<None> raw_insert_method(Any const& object, meta_method_untyped name, I_Callable_Generic method) {
    return catching([&] { return insert(object, name, std::move(method), access::raw); });
}

Result<Boolean> remove_method(Any const& object, meta_method_untyped name) {
    return kOwnMethods.remove(object, name, access::plain);
}

bool raw_remove_method(Any const& object, meta_method_untyped name) {
    return kOwnMethods.remove(object, name, access::raw).isTrue();
}

}  // namespace quor
