#include "quor/builtins/iteration/iterator_iterable.h"

#include <algorithm>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/protocols/collections/I_Sequence.h"
#include "quor/core/callable/I_Callable.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/error/Error.h"
#include "quor/core/type/Type.h"
#include "quor/core/type/coerce.h"

namespace quor::internal {
namespace {

/// Returns the Error of a failed coercion, else an empty handle.
Any validate_or_convert(Any& item, Type const& type) {
    if (type.matches(item)) return {};

    Result<Any> converted = coerce(item, type);
    if (converted.isError()) return converted;
    item = std::move(converted);
    return {};
}

/// The list from which the sequence reads its items. Empty if there is none, or if its class has an `at` of its own.
object_value_list::pointer list_behind(Any const& sequence) {
    if (sequence.is(object_kind::instance)) {
        auto const* method = I_Sequence_Generic::$at.slot_for(sequence);
        Class_Generic const list = List_Generic::getClass();
        auto const* inherited = class_object(list).members().method_in_slot(I_Sequence_Generic::$at.slot());
        if (!method || method->get() != inherited->get()) return as_handle<object_value_list::pointer>(Any());
    }
    return raw_list_value(sequence);
}

}  // namespace

bool iterator_item_validate_convert(Any& item, Type const& type) { return !validate_or_convert(item, type); }

item_cursor::item_cursor(Type const& element_type, Any iterator) : source_(std::move(iterator)) {
    if (element_type && !element_type.isUnconstrained()) element_type_ = element_type;
}

item_cursor::item_cursor(Type const& element_type, Any sequence, int64_t count)
    : item_cursor(element_type, std::move(sequence)) {
    count_ = std::max<int64_t>(count, 0);
    if (auto const list = list_behind(source_)) {
        // The loop may change the list.
        auto const snapshot = list->copy();
        count_ = std::ssize(snapshot->items_unsafe());
        source_ = snapshot;
    }
}

bool item_cursor::next() {
    if (!source_) return false;
    if (position_ == count_) return finish({});

    int64_t const position = position_++;
    if (auto const* native = object_value_sequence::of(source_)) {
        if (!native->read(position, item_)) return finish(item_);
    } else {
        bool const is_iterator = count_ == kNoCount;
        item_ = is_iterator ? borrowed<I_Iterator_Generic>(source_.get())->next()
                            : borrowed<I_Sequence_Generic>(source_.get())->at(position);
        if (Error const error = Error::cast(item_))
            return finish(is_iterator && StopIteration::is_the_instance(error) ? Any() : Any(error));
    }
    if (!element_type_) return true;

    Any refusal = validate_or_convert(item_, *borrowed<Type>(element_type_.get()));
    return !refusal || finish(std::move(refusal));
}

bool item_cursor::finish(Any failure) noexcept {
    failure_ = std::move(failure);
    source_ = {};
    item_ = {};
    return false;
}

iterator_iterable& iterator_iterable::operator++() {
    if (!cursor_.next() && cursor_.failure()) throw_error(cursor_.failure());
    return *this;
}

}  // namespace quor::internal
