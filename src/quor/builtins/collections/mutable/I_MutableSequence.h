#pragma once

#include "quor/builtins/protocols/collections/I_Sequence.h"
#include "quor/builtins/scalars/None.h"

namespace quor {

/// A sequence that can be changed. A frozen one answers with `Error::frozen()`.
///
/// A list tests each new item against its element type and coerces none.
class I_MutableSequence_Generic : public internal::generic_handle<I_MutableSequence_Generic, I_Sequence_Generic> {
public:
    using generic_handle::generic_handle;

    Result<None> append(Any const& item) const;
    /// Inserts before `index`, which a list clamps.
    Result<None> appendAt(int64_t index, Any const& item) const;
    Result<None> clear() const;
    /// A list takes all of the items or none.
    Result<None> extend(I_Iterable_Generic const& items) const;
    Result<None> set(int64_t index, Any const& item) const;
    Result<None> swapItemsAt(int64_t index1, int64_t index2) const;

    /// Removes the item and returns it.
    Result<Any> pop(int64_t index = -1) const;
    /// With a negative count, a list removes everything from `start` on.
    Result<None> removeAt(int64_t start, int64_t count = 1) const;
    /// Whether there was an equal item.
    Result<Boolean> removeOne(Any const& item) const;
    // These two count the items that they remove.
    Result<Integer> removeAll(Any const& item) const;
    Result<Integer> removeIf(I_Callable<Boolean> const& predicate) const;

    /// Whether the sequence's element type is `element`, or `Untyped`.
    static bool castInstance(I_MutableSequence_Generic const& sequence, Type const& element) noexcept;
    /// The class for that element type. Throws the Error of a failed instantiation.
    static Class_Generic genericInstance(Type const& element);
    /// A new Type of the sequences that `castInstance` accepts.
    static Type getTypeInstance(Type const& element);

    static inline constinit meta_method<None> const $append{"append"};
    static inline constinit meta_method<None> const $appendAt{"appendAt"};
    static inline constinit meta_method<None> const $clear{"clear"};
    static inline constinit meta_method<None> const $extend{"extend"};
    static inline constinit meta_method<Any> const $pop{"pop"};
    static inline constinit meta_method<Integer> const $removeAll{"removeAll"};
    static inline constinit meta_method<None> const $removeAt{"removeAt"};
    static inline constinit meta_method<Integer> const $removeIf{"removeIf"};
    static inline constinit meta_method<Boolean> const $removeOne{"removeOne"};
    static inline constinit meta_method<None> const $set{"set"};
    static inline constinit meta_method<None> const $swapItemsAt{"swapItemsAt"};

    static bool is_mutable_sequence_box(Any const& value) noexcept;
    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::list},
                                               .bit = internal::builtin_class::I_MutableSequence,
                                               .test = is_mutable_sequence_box};
    static internal::native_class definition;
};

namespace internal {

/// The base of a typed handle of a mutable sequence.
template <class Self, class Untyped, class T>
class typed_mutable_sequence : public typed_sequence<Self, Untyped, T> {
public:
    using typed_mutable_sequence::typed_sequence::typed_sequence;

    Result<T> pop(int64_t index = -1) const { return Result<T>::from(I_MutableSequence_Generic::pop(index)); }
};

}  // namespace internal

template <class T>
class I_MutableSequence : public internal::typed_mutable_sequence<I_MutableSequence<T>, I_MutableSequence_Generic, T> {
public:
    using I_MutableSequence::typed_mutable_sequence::typed_mutable_sequence;
};

}  // namespace quor
