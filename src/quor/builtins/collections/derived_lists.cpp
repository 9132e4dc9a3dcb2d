/*
 * Prepares list classes and keeps their instances in step with the raw lists they hold.
 * `list_validator` first checks that the inherited element types agree and that `swap` is
 * suitable, and then changes the class. The closures it installs create raw lists that carry the
 * settled element type. At run time `on_list_instance_notified` relays resets between an instance
 * and its raw list, using the message's value to stop them from circling.
 */
#include "quor/builtins/collections/derived_lists.h"

#include "quor/builtins/collections/collection_definition.h"
#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/builtins/objects/notification.h"
#include "quor/core/container/object_value_list.h"

namespace quor::internal {
namespace {

/// A list's `swap` exchanges the items alone, which would leave the other fields of a derived class behind.
Result<None> check_swap_is_own(object_value_class const& cls) {
    object_value_class const* const definer = cls.defining_class_of_method(List_Generic::$swap);
    // Accepted are a class with no `swap`, one that defines its own, and an instantiation whose
    // generic class defines it. A class derived further that merely inherits the method gets the
    // Error.
    if (!definer || definer == &cls || definer == cls.generic_class()) return {};
    return Error(
        "[{}] Need to override or delete the 'swap' method defined into '{}'."_string.arg(cls.name(), definer->name()));
}

Any make_list(Type const& element, I_Iterable_Generic const& source) {
    value_vector items;
    Result<None> const walk = gather_matching(source, element, items, [&](Any const& item) {
        return Error("[List<{}>] The item type is incompatible: {}."_string.arg(element.name(), quoted(item)));
    });
    // A failed walk returns its Error as the result, and the items gathered so far are dropped.
    return walk.isError() ? Any(walk) : object_value_list::create(std::move(items), element);
}

}  // namespace

Result<None> list_validator(Class_Generic const& derived) {
    object_value_class& cls = class_object(derived);
    // A class that still has parameters has no settled element type, so there is nothing to check
    // or install yet.
    if (cls.parameter_count() != 0) return {};

    auto const [narrowest, conflicting, is_open] = inherited_elements_of(cls);
    if (is_open) return {};
    Type const iterated = narrowest.value_or(Any::getType());
    if (conflicting) {
        return Error("[{}] Found incompatible parent classes: I_Iterable<{}>, I_Iterable<{}>."_string.arg(
            cls.name(), iterated.name(), conflicting->name()));
    }

    std::vector<Type> const listed = inherited_type_arguments(cls, List_Generic::definition);
    Type const element = listed.empty() ? Any::getType() : listed.back();
    // What the class iterates over must be exactly what its list stores. Both fall back to `Any`,
    // so a class that inherits neither passes.
    if (element != iterated) {
        return Error("[{}] Found incompatible parent classes: I_Iterable<{}>, List<{}>."_string.arg(
            cls.name(), iterated.name(), element.name()));
    }
    // The last check that can fail; the changes to the class begin after it, so a rejected class
    // is left untouched.
    if (Result<None> verdict = check_swap_is_own(cls); verdict.isError()) return verdict;

    inherit_runtime_only(cls, {&element, 1});
    // The element type is captured by value because the closures outlive this call.
    auto const make_empty = [element]() -> Any { return object_value_list::create({}, element); };
    // Instantiations of `List` itself get constructors that return raw lists. For a class derived
    // from one, that would lose the instance and its other fields, so it receives just the field
    // initialiser below.
    if (cls.generic_class() == &List_Generic::definition.object()) {
        set_constructors(cls, closure(make_empty),
                         closure([element](I_Iterable_Generic const& items) { return make_list(element, items); }));
    }
    cls.set_field_initializer_unsafe(List_Generic::$_items, closure(make_empty));
    return {};
}

void on_list_instance_notified(Any const& instance, MessageId message, Any const& value) {
    // Raw lists and other values that are not instances have no `_items` field to keep in step.
    if (!instance.is(object_kind::instance)) return;
    // A RESET that carries TRUE has been passed on by the raw list, and does not travel back.
    if (message == MessageId::FIELD_CHANGED && value.get() == List_Generic::$_items.name().get()) {
        // Sent with TRUE, this RESET matches neither branch when it arrives here again, so it goes
        // no further.
        notify(instance, MessageId::RESET, true);
    } else if (message == MessageId::RESET && value.is(object_kind::none)) {
        // A RESET without a value started at the instance, so the raw list has yet to hear of it.
        notify(raw_list_value(instance), MessageId::RESET, true);
    }
}

}  // namespace quor::internal
