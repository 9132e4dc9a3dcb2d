#pragma once

#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/protocols/collections/I_Sequence.h"

namespace quor {

/// An iterator that walks a sequence by position. It takes the length once, and reads each item when it is reached.
class SequenceIterator_Generic : public internal::generic_handle<SequenceIterator_Generic, I_Iterator_Generic> {
public:
    using generic_handle::generic_handle;

    /// A new iterator with the sequence's element type. Throws the Error of a failed length.
    static SequenceIterator_Generic make(I_Sequence_Generic const& sequence);
    /// One over the first `count` positions, with the given element type.
    static SequenceIterator_Generic createInstance(Type const& element, I_Sequence_Generic const& sequence,
                                                   int64_t count);

    /// A new Type, standing for `cls`, of the sequence iterators whose element type conforms to `element`.
    static Type getTypeInstance(Type const& element, Class_Generic const& cls);

    static inline constinit meta_field_fixed<Integer, 0> const $_count{"_count"};
    static inline constinit meta_field_fixed<Integer, 1> const $_index{"_index"};
    static inline constinit meta_field_fixed<I_Sequence_Generic, 2> const $_source{"_source"};

    static internal::native_class definition;
};

template <class T>
class SequenceIterator : public internal::typed_iterator<SequenceIterator<T>, SequenceIterator_Generic, T> {
public:
    using SequenceIterator::typed_iterator::typed_iterator;

    explicit SequenceIterator(I_Sequence<T> const& sequence)
        : SequenceIterator(internal::unchecked, SequenceIterator_Generic::make(sequence)) {}
};

}  // namespace quor
