#include "quor/builtins/collections/derived_lists.h"
#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/inspection/reflection.h"

namespace quor {
namespace {

using namespace internal;
using Self = List_Generic;

Error error_no_raw_list(Self const& self, char const* method) {
    return Error("[{}::{}] An invalid object."_string.arg(class_of(self).name(), method));
}

/// What `body` makes of the raw list of `self`, or the Error that there is none.
template <class T, class Body>
Result<T> with_raw_list(Self const& self, char const* method, Body const& body) {
    auto const list = raw_list_value(self);
    if (!list) return error_no_raw_list(self, method);
    return as_handle<Result<T>>(body(*list));
}

/// The same for one operation of the editor.
template <class T, class... Parameters, class... Args>
Result<T> edit(Self const& self, char const* method, Result<T> (list_editor::*operation)(Parameters...) const,
               Args const&... arguments) {
    return with_raw_list<T>(self, method, [&](object_value_list& list) {
        return (list_editor(list, self, kDerivedListRefusals).*operation)(arguments...);
    });
}

Result<None> extend_with_coercion(Self const& self, object_value_list& list, I_Iterable_Generic const& items) {
    Result<List_Generic> const source = as_list(items);
    if (source.isError()) return source.error();
    auto const raw = raw_list_value(source);
    if (!raw) return Error("[{}::extend] An invalid object: {}."_string.arg(class_of(self).name(), quoted(items)));

    Type const element = self.elementsType();
    if (auto untested = untested_items(*raw, element)) return unless_frozen(list.extend(std::move(*untested)));

    value_vector added = raw->copy_and_load_items();
    for (Any& item : added) {
        if (!iterator_item_validate_convert(item, element))
            return Error("[{}::extend] An object doesn't match the type-mask: {}."_string.arg(class_of(self).name(),
                                                                                              quoted(item)));
    }
    return unless_frozen(list.extend(std::move(added)));
}

/// Each works on the raw list, so that a derived class can call them from the members that it overrides.
struct List_Impl {
    static Result<Self> copy(Self const& self) {
        return with_raw_list<Self>(self, "copy", [](auto& list) { return list.copy(); });
    }

    static Result<Self> deepClone(Self const& self) {
        return with_raw_list<Self>(self, "deepClone", [](auto& list) { return list.deepcopy(); });
    }

    static Result<Self> collectReversed(Self const& self) {
        return with_raw_list<Self>(self, "collectReversed", [](auto& list) {
            auto reversed = list.copy();
            reversed->reverse();
            return reversed;
        });
    }

    static Result<Self> sliced(Self const& self, int64_t start, Option<Integer> const& stop) {
        return with_raw_list<Self>(self, "slice",
                                   [&](auto& list) { return list.sliced(start, stop.unwrapOr(INT64_MAX).value()); });
    }

    static Result<None> append(Self const& self, Any const& item) {
        return edit(self, "append", &list_editor::append, item);
    }

    static Result<None> appendAt(Self const& self, int64_t index, Any const& item) {
        return edit(self, "appendAt", &list_editor::append_at, index, item);
    }

    static Result<None> clear(Self const& self) { return edit(self, "clear", &list_editor::clear); }

    static Result<None> extend(Self const& self, I_Iterable_Generic const& items) {
        return with_raw_list<None>(self, "extend", [&](auto& list) { return extend_with_coercion(self, list, items); });
    }

    static Result<None> set(Self const& self, int64_t index, Any const& item) {
        return edit(self, "set", &list_editor::set, index, item);
    }

    static Any pop(Self const& self, int64_t index) { return edit(self, "pop", &list_editor::pop, index); }

    static Result<None> removeAt(Self const& self, int64_t index, uint64_t count) {
        return edit(self, "removeAt", &list_editor::remove_at, index, count);
    }

    static Result<Integer> removeAll(Self const& self, Any const& item) {
        return edit(self, "removeAll", &list_editor::remove_all, item);
    }

    static Result<Integer> removeIf(Self const& self, I_Callable<Boolean> const& filter) {
        return edit(self, "removeIf", &list_editor::remove_if, filter);
    }

    static Result<Boolean> removeOne(Self const& self, Any const& item) {
        return edit(self, "removeOne", &list_editor::remove_one, item);
    }

    static Result<None> swapItemsAt(Self const& self, int64_t index1, int64_t index2) {
        return edit(self, "swapItemsAt", &list_editor::swap_items_at, index1, index2);
    }

    static Result<Self> add(Self const& self, I_Iterable_Generic const& other) {
        Self sum = self.collect().unwrap();
        // An instance may have answered with a list that it keeps.
        if (!sum.get()->is_uniquely_held()) sum = copy(sum).unwrap();
        if (Result<None> const outcome = extend(sum, other); outcome.isError()) return outcome.error();
        return sum;
    }

    static void freeze(Self const& self) {
        if (auto const list = raw_list_value(self)) list->freeze();
    }

    static Result<None> swap(Self const& self, Self const& other) {
        auto const ours = raw_list_value(self);
        auto const theirs = raw_list_value(other);
        if (!ours || !theirs) return error_no_raw_list(self, "swap");
        if (ours->elements_type() != theirs->elements_type())
            return Error("[{}::swap] Elements types mismatch."_string.arg(class_of(self).name()));
        return unless_frozen(ours->swap(*theirs));
    }

    static Any at(Self const& self, int64_t index) {
        return with_raw_list<Any>(self, "at", [&](auto& list) { return list.at(index); });
    }

    static Any atOr(Self const& self, int64_t index, Any const& fallback) {
        auto const list = raw_list_value(self);
        return list ? list->at_or(index, fallback) : fallback;
    }

    static Result<Boolean> contains(Self const& self, Any const& item) {
        return with_raw_list<Boolean>(self, "contains", [&](auto& list) { return list.index_of(item) != -1; });
    }

    static Result<Integer> indexOf(Self const& self, Any const& item, int64_t start) {
        return with_raw_list<Integer>(self, "indexOf", [&](auto& list) { return list.index_of(item, start); });
    }

    static Result<Integer> lastIndexOf(Self const& self, Any const& item, int64_t start) {
        return with_raw_list<Integer>(self, "lastIndexOf", [&](auto& list) { return list.last_index_of(item, start); });
    }

    static uint64_t length(Self const& self) {
        auto const list = raw_list_value(self);
        return list ? list->length() : 0;
    }

    static bool isEmpty(Self const& self) { return length(self) == 0; }

    static String display(Self const& self) { return "{} items"_string.arg(self.length()); }

    static bool may_be_raw_list(Any const& value) { return value.is(object_kind::list) || value.is(object_kind::none); }
};

void define_changing_members(class_builder& c) {
    using Parent = I_MutableSequence_Generic;
    c.method<&List_Impl::append>("append", "( self, obj: @T ) -> Error?")
        .overrides<Parent>()
        .doc("Appends an object to the list.");
    c.method<&List_Impl::appendAt>("appendAt", "( self, index: Integer, obj: @T ) -> Error?")
        .overrides<Parent>()
        .doc("Inserts object in the list at a specified position.");
    c.method<&List_Impl::clear>("clear").overrides<Parent>().doc("Removes all elements from the list.");
    c.method<&List_Impl::extend>("extend", "( self, items: I_Iterable<@T> ) -> Error?")
        .overrides<Parent>()
        .doc("Appends items to the tail of the list.");
    c.method<&List_Impl::set>("set", "( self, index: Integer, obj: @T ) -> Error?")
        .overrides<Parent>()
        .doc("Replaces element in the list.");
    c.method<&List_Impl::pop>("pop", "( self, index: Integer = -1 ) -> @T")
        .overrides<Parent>()
        .defaults(-1)
        .doc("Retrieves object from the list by index and also remove it.");
    c.method<&List_Impl::removeAt>("removeAt", "self, index, count")
        .overrides<Parent>()
        .defaults(1)
        .doc("Removes element from the sequence by index.");
    c.method<&List_Impl::removeAll>("removeAll", "( self, obj: @T ) -> Integer")
        .overrides<Parent>()
        .doc("Removes all instances of the object from the list.");
    c.method<&List_Impl::removeIf>("removeIf", "( self, filter: I_Callable<Boolean> ) -> Integer")
        .overrides<Parent>()
        .doc("Removes all elements that match the predicate.");
    c.method<&List_Impl::removeOne>("removeOne", "( self, obj: @T ) -> Boolean")
        .overrides<Parent>()
        .doc("Removes a single instance of the object from the list.");
    c.method<&List_Impl::swapItemsAt>("swapItemsAt", "( self, index1: Integer, index2: Integer ) -> Error?")
        .overrides<Parent>()
        .doc("Swaps two elements at specified positions.");
}

void define_reading_members(class_builder& c) {
    using Parent = I_Sequence_Generic;
    c.method<&List_Impl::at>("at").overrides<Parent>().doc("Returns item from a list by index.");
    c.method<&List_Impl::atOr>("atOr").overrides<Parent>().doc("Returns item from a list by index or default value.");
    c.method<&List_Impl::contains>("contains").overrides<Parent>().doc("Returns TRUE if a list contains an object.");
    c.method<&List_Impl::indexOf>("indexOf").overrides<Parent>().defaults(0).doc(
        "Returns index of first instance of an object in a list, or -1 if not found.");
    c.method<&List_Impl::lastIndexOf>("lastIndexOf")
        .overrides<Parent>()
        .defaults(-1)
        .doc("Returns index of last instance of an object in a list, or -1 if not found.");
    c.method<&List_Impl::sliced>("sliced", "( self, start: Integer = 0, stop: Integer? = none ) -> List<@T>")
        .overrides<Parent>()
        .defaults(0, None())
        .doc("Returns list's part.");
    c.property<&List_Impl::isEmpty>("__isEmpty__").overrides<Parent>().doc("TRUE if the list is empty.");
    c.property<&List_Impl::length>("__len__").overrides<Parent>().doc("Count of items in the list.");
}

void define_list(class_builder& c) {
    c.default_parameters<Any>()
        .extends<I_Cloneable, I_MutableSequence_Generic>()
        .instantiates<I_MutableSequence_Generic>()
        .validator<&list_validator>()
        .watcher(closure<&on_list_instance_notified>());
    c.doc("A mutable ordered collection.")
        .example_cpp("const List<Integer> l { 1, 2, 3 };")
        .example_js("l = quor.List( quor.Any )()\nl.extend([ 1, 2, 3 ])\nl")
        .example_py("l = quor.List( quor.Any )()\nl.extend([ 1, 2, 3 ])\nreturn l");
    c.field("_items")
        .type(closure<&List_Impl::may_be_raw_list>())
        .persistent()
        .holds_items()
        .doc("Value for instances of classes extended from 'List' class.");

    c.method<&List_Impl::copy>("clone", "( self: @Self ) -> List<@T>")
        .overrides<I_Cloneable>()
        .doc("Creates new list, share child objects.");
    c.method<&List_Impl::deepClone>("deepClone", "( self: @Self ) -> List<@T>")
        .overrides<I_Cloneable>()
        .doc("Creates new list via deep copying of a source object.");
    define_changing_members(c);
    c.method<&List_Impl::copy>("collect").overrides<I_Iterable_Generic>();
    c.method<&List_Impl::collectReversed>("collectReversed").overrides<I_Iterable_Generic>();
    c.method<&List_Impl::add>(Any::$__add__);
    c.method<&List_Impl::freeze>(Any::$__freeze__);
    c.method<&List_Impl::swap>(Self::$swap, "( self, other: List<@T> ) -> Error?").doc("Swaps elements of two lists.");
    define_reading_members(c);
    c.method<&List_Impl::display>(Any::$__display__);
    c.method<&Self::reserve>("reserve", "self, count").doc("Increase the capacity of the list.");
}

}  // namespace

constinit native_class List_Generic::definition{kCast, {.name = "List<T>", .define = define_list}};

}  // namespace quor
