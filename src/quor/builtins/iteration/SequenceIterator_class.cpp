#include <algorithm>

#include "quor/builtins/iteration/SequenceIterator.h"
#include "quor/builtins/protocols/collections/element_types.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/object/object_value_instance.h"

namespace quor {

using namespace internal;

namespace {

using Self = SequenceIterator_Generic;

int64_t length_of(I_Sequence_Generic const& sequence) { return sequence.length().unwrap().value(); }

void point_at(Self const& iterator, I_Sequence_Generic const& source, int64_t count) {
    Self::$_count.store(iterator, count);
    Self::$_source.store(iterator, source);
}

struct SequenceIterator_Impl {
    static void init(Self const& self, I_Sequence_Generic const& source) { point_at(self, source, length_of(source)); }

    /// Threads that share an iterator get different items.
    static Any next(Self const& self) {
        auto& instance = self.object<object_value_instance>();
        I_Sequence_Generic const source = Self::$_source.load(self);
        for (;;) {
            Any const current = instance.stored_field(Self::$_index.index());
            int64_t const index = position(current);
            if (index >= count(self) || !source) return StopIteration();
            Any next = Integer(index + 1);
            if (instance.exchange_field_if(Self::$_index.index(), current, next)) return source.at(index);
        }
    }

    static int64_t length(Self const& self) {
        return std::max<int64_t>(count(self) - position(Self::$_index.load(self)), 0);
    }

private:
    // A field that is unset, or that a script has made negative, counts as 0.
    static int64_t count(Self const& self) { return std::max<int64_t>(Self::$_count.load(self).value(), 0); }
    static int64_t position(Any const& index) { return std::max<int64_t>(Integer::cast(index).value(), 0); }
};

void define_sequence_iterator(class_builder& c) {
    c.extends<I_Iterator_Generic>().instantiates<I_Iterator_Generic>().finalized();
    c.doc("A common implementation of iterator over a sequence.");
    c.type_factory<&instantiation_type<&holds_elements_of<Self>>>();
    c.fields(Self::$_count, Self::$_index, Self::$_source);

    c.method<&SequenceIterator_Impl::init>(Any::$__init__, "self, source")
        .doc("Initializes an iterator with a reference to a parent sequence.");
    c.method<&SequenceIterator_Impl::next>(Self::$next).overrides<I_Iterator_Generic>();
    c.property<&SequenceIterator_Impl::length>(Self::$$__len__);
}

}  // namespace

constinit native_class SequenceIterator_Generic::definition{
    kCast, {.name = "SequenceIterator<T>", .define = define_sequence_iterator}};

SequenceIterator_Generic SequenceIterator_Generic::make(I_Sequence_Generic const& sequence) {
    return createInstance(sequence.elementsType(), sequence, length_of(sequence));
}

SequenceIterator_Generic SequenceIterator_Generic::createInstance(Type const& element,
                                                                  I_Sequence_Generic const& sequence, int64_t count) {
    auto iterator = as_handle<Self>(object_value_instance::create(instantiate(definition, {element})));
    point_at(iterator, sequence, count);
    return iterator;
}

Type SequenceIterator_Generic::getTypeInstance(Type const& element, Class_Generic const& cls) {
    return make_collection_type(cls, holds_elements_of<Self>, {element});
}

}  // namespace quor
