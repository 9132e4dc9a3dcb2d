#include "quor/builtins/members/fields.h"

#include "quor/builtins/members/member_search.h"
#include "quor/core/callable/CppCallable.h"
#include "quor/core/container/equality.h"
#include "quor/core/error/Error.h"
#include "quor/core/object/MessageId.h"
#include "quor/core/type/coerce.h"
#include "quor/core/type/type_part.h"

namespace quor {

namespace {

using namespace internal;

/// A field of an instance that the caller keeps alive.
struct field_slot {
    object_value_instance& instance;
    uint32_t index;
};

std::optional<field_slot> find_slot(Any const& holder, meta_field_untyped field) noexcept {
    auto* const instance = holder.object_if<object_value_instance>();
    int32_t const index = instance ? instance->class_value().find_field(field) : -1;
    if (index < 0 || static_cast<uint32_t>(index) >= instance->slot_count()) return std::nullopt;
    return field_slot{*instance, static_cast<uint32_t>(index)};
}

Any read(Any const& object, meta_field_untyped field, access form) {
    return search_members(
        object, form,
        [&](Any const& holder) -> std::optional<Any> {
            if (auto const* hook = magic_method(holder, Any::$__fieldValue__, form))
                return (*hook)(holder, field.name());
            if (auto const slot = find_slot(holder, field)) return slot->instance.field_value_unsafe(slot->index);
            return kGoOn;
        },
        [&](Any const& last) -> Any {
            return Error(
                "A field not found: {}.{}, in {}."_string.arg(quoted(class_name_of(last)), field.name(), quoted(last)));
        });
}

/// How an assignment ended. The flag is needed because a field may well have held an Error.
struct assignment {
    static assignment failure(Any error) noexcept { return {std::move(error), true}; }

    Result<None> status() && noexcept { return as_handle<Result<None>>(failed ? std::move(value) : Any()); }

    Any value;  ///< The field's previous value, or the Error.
    bool failed = false;
};

/// Swaps `value` with the slot's content, unless the two are equal. They are compared with no lock held, since that
/// may run script code, and again if the slot has changed meanwhile.
bool exchange_unless_equal(field_slot slot, Any& value) {
    constexpr int kMaxComparisons = 16;  // The comparison itself may be what changes the slot.
    for (int comparisons = 0; comparisons < kMaxComparisons; ++comparisons) {
        Any const compared = slot.instance.stored_field(slot.index);
        if (fast_equal(value, compared)) return false;
        if (slot.instance.exchange_field_if(slot.index, compared, value)) return true;
    }
    value = slot.instance.exchange_field(slot.index, std::move(value));
    return true;
}

assignment assign_slot(field_slot slot, Any value) {
    object_value_class const& cls = slot.instance.class_value();
    auto const type = as_handle<Type>(cls.field_type(slot.index));
    if (type && !holds_for(type, value)) {
        value = evaluate_result(coerce(value, type));
        if (is_error_result(value)) {
            return assignment::failure(Error("A value doesn't match to a field's type: {}:{}={}."_string.arg(
                cls.name(), cls.members().fields[slot.index].name.name(), type.name())));
        }
    }

    if (!slot.instance.has_listeners()) {
        value = slot.instance.exchange_field(slot.index, std::move(value));
    } else if (!exchange_unless_equal(slot, value)) {
        return {std::move(value)};
    }
    announce_field_change(slot.instance, slot.index);
    return {std::move(value)};
}

assignment assign(Any const& object, meta_field_untyped field, Any value, access form) {
    return search_members(
        object, form,
        [&](Any const& holder) -> std::optional<assignment> {
            if (holder.get()->is_frozen()) return assignment::failure(Error::frozen());
            if (auto const* hook = magic_method(holder, Any::$__setFieldValue__, form)) {
                Result<Any> const outcome = (*hook)(holder, field.name(), value);
                return assignment{outcome, outcome.isError()};
            }
            if (auto const slot = find_slot(holder, field)) return assign_slot(*slot, std::move(value));
            return kGoOn;
        },
        [&](Any const& last) {
            return assignment::failure(
                Error("A field not found: {}.{}."_string.arg(quoted(class_name_of(last)), field.name())));
        });
}

}  // namespace

void internal::announce_field_change(object_value_instance const& instance, uint32_t slot) {
    class_members const& members = instance.class_value().members();
    if ((!instance.has_listeners() && members.watchers.empty()) || slot >= members.fields.size()) return;

    Any const kept = Any::share(&instance);  // A watcher may let go of it.
    field_info const& field = members.fields[slot];
    instance.notify(MessageId::FIELD_CHANGED, field.name.name());
    for (meta_method_untyped const method : field.getter_methods)
        instance.notify(MessageId::METHOD_CHANGED, method.name());
    for (meta_property_untyped const property : field.getter_properties)
        instance.notify(MessageId::PROPERTY_CHANGED, property.name());
}

Any Any::fieldValue(meta_field_untyped name) const { return read(*this, name, access::plain); }

Any raw_field_value_of(Any const& object, meta_field_untyped field) { return read(object, field, access::raw); }

Any Any::setFieldValue(meta_field_untyped name, Any value) const {
    return assign(*this, name, std::move(value), access::plain).status();
}

Result<None> raw_set_field_value(Any const& object, meta_field_untyped field, Any value) {
    return assign(object, field, std::move(value), access::raw).status();
}

Any internal::exchange_field_value_impl(Any const& object, meta_field_untyped field, Any value) {
    return assign(object, field, std::move(value), access::plain).value;
}

Any internal::raw_exchange_field_value_impl(Any const& object, meta_field_untyped field, Any value) {
    return assign(object, field, std::move(value), access::raw).value;
}

Any internal::field_value_by_index_impl(Any const& object, uint32_t index) {
    if (is_wrapped(object)) return field_value_by_index_impl(unwrap(object), index);

    auto const* instance = object.object_if<object_value_instance>();
    if (!instance) return Error("Invalid access by index: {}.{}."_string.arg(class_name_of(object), index));
    if (index >= instance->slot_count())
        return Error("Field index out of range: {}.{}."_string.arg(instance->class_value().name(), index));
    return instance->field_value_unsafe(index);
}

Result<None> internal::set_field_value_by_index_impl(Any const& object, uint32_t index, Any const& value) {
    if (object && object.get()->is_frozen()) return Error::frozen();
    if (is_wrapped(object)) return set_field_value_by_index_impl(unwrap(object), index, value);

    auto* const instance = object.object_if<object_value_instance>();
    if (!instance) return Error("Invalid field access by index: {}.{}."_string.arg(class_name_of(object), index));
    if (index >= instance->slot_count()) return Error("Invalid field index: {}."_string.arg(index));
    return assign_slot({*instance, index}, value).status();
}

}  // namespace quor
