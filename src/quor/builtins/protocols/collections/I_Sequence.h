#pragma once

#include <cstdint>

#include "quor/builtins/protocols/collections/I_Iterable.h"

namespace quor {

/// An iterable whose elements have positions. A negative position counts from the end.
///
/// A byte array is a sequence of its bytes and a string one of its UTF-16 code units, both as Integers.
class I_Sequence_Generic : public internal::generic_handle<I_Sequence_Generic, I_Iterable_Generic> {
public:
    using generic_handle::generic_handle;

    /// Outside the elements, a list or a tuple gives an Error, and a byte array or a string gives 0.
    Result<Any> at(int64_t index) const;
    Result<Any> atOr(int64_t index, Any const& def) const;
    Result<Integer> count(Any const& item) const;
    // -1 when the item is not found.
    Result<Integer> indexOf(Any const& item, int64_t from = 0) const;
    Result<Integer> lastIndexOf(Any const& item, int64_t from = -1) const;
    Result<I_Sequence_Generic> sliced(int64_t start) const;
    Result<I_Sequence_Generic> sliced(int64_t start, int64_t stop) const;
    Result<Boolean> isEmpty() const;
    Result<Integer> length() const;

    /// "[Class:method] Index out of range: {}."
    static Error errorOutOfRange(I_Sequence_Generic const& sequence, String const& method, int64_t index);

    /// Whether the sequence's element type conforms to `element`.
    static bool castInstance(I_Sequence_Generic const& sequence, Type const& element) noexcept;
    /// The class for that element type. Throws the Error of a failed instantiation.
    static Class_Generic genericInstance(Type const& element);
    /// A new Type of the sequences whose element type conforms to `element`.
    static Type getTypeInstance(Type const& element);

    static inline constinit meta_method<Any> const $at{"at"};
    static inline constinit meta_method<Any> const $atOr{"atOr"};
    static inline constinit meta_method<Integer> const $count{"count"};
    static inline constinit meta_method<Integer> const $indexOf{"indexOf"};
    static inline constinit meta_method<Integer> const $lastIndexOf{"lastIndexOf"};
    static inline constinit meta_method<I_Sequence_Generic> const $sliced{"sliced"};

    static bool is_sequence_box(Any const& value) noexcept;
    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::byte_array, internal::object_kind::list,
                                                         internal::object_kind::string, internal::object_kind::tuple},
                                               .bit = internal::builtin_class::I_Sequence,
                                               .test = is_sequence_box};
    static internal::native_class definition;
};

namespace internal {

/// The base of a typed sequence handle. A range-for loop walks a copy of a list. Of any other sequence it takes the
/// length once, and reads each item when it is reached; it throws the Error of either.
template <class Self, class Untyped, class T>
class typed_sequence : public typed_iterable<Self, Untyped, T, T> {
public:
    using typed_sequence::typed_iterable::typed_iterable;

    Result<T> at(int64_t index) const { return Result<T>::from(I_Sequence_Generic::at(index)); }

    iterator_sequence_typed<T> begin() const { return {*this, I_Sequence_Generic::length().unwrap().value()}; }
    iterator_sequence_typed<T> end() const noexcept { return {}; }
};

}  // namespace internal

/// A sequence whose element type conforms to T.
template <class T>
class I_Sequence : public internal::typed_sequence<I_Sequence<T>, I_Sequence_Generic, T> {
public:
    using I_Sequence::typed_sequence::typed_sequence;

    /// A new list of the values.
    I_Sequence(std::initializer_list<T> values) : I_Sequence(internal::unchecked, I_Iterable<T>(values)) {}
};

}  // namespace quor
