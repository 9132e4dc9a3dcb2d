#pragma once

#include <initializer_list>
#include <vector>

#include "quor/builtins/collections/mutable/I_MutableSequence.h"
#include "quor/builtins/protocols/I_Cloneable.h"

namespace quor {
namespace internal {

/// A new, empty list. Its element type is not made until somebody asks for it.
List_Generic new_list(type_getter element);

}  // namespace internal

/// The built-in mutable sequence: a list object, or an instance of a class derived from `List<T>`.
///
/// An instance keeps its items in a list object, its raw list, and is reached through its methods. A query whose
/// method is missing or fails answers false, -1 or 0.
class List_Generic : public internal::generic_handle<List_Generic, I_MutableSequence_Generic, I_Cloneable> {
public:
    using generic_handle::generic_handle;

    /// A new list without an element type.
    List_Generic();
    explicit List_Generic(std::span<Any const> items);

    Result<List_Generic> clone() const;
    Result<List_Generic> deepClone() const;

    // An item's type is tested before the frozen flag. A frozen list lets an item be set to an equal one.
    Result<None> append(Any const& item) const;
    Result<None> appendAt(int64_t index, Any const& item) const;
    Result<None> set(int64_t index, Any const& item) const;
    Result<None> swapItemsAt(int64_t index1, int64_t index2) const;

    Result<Integer> removeAll(Any const& item) const;
    Result<Integer> removeIf(I_Callable<Boolean> const& predicate) const;
    Result<Boolean> removeOne(Any const& item) const;

    /// The caller vouches for the element type of `items`; only `Untyped` ones are tested.
    Result<None> extendChecked(I_Iterable_Generic const& items) const;
    /// Exchanges the items. The caller vouches for the element types, which stay with their lists.
    Result<None> swapChecked(Any const& other) const;

    bool contains(Any const& item) const;
    int64_t indexOf(Any const& item, int64_t start = 0) const;
    int64_t lastIndexOf(Any const& item, int64_t start = -1) const;
    bool isEmpty() const;
    int64_t length() const;

    // These throw `bad_option_access` when an instance answers with no list.
    List_Generic sliced(int64_t start) const;
    List_Generic sliced(int64_t start, int64_t stop) const;

    /// A negative count does nothing; one that cannot be had throws `std::bad_alloc`.
    void reserve(int64_t count) const;
    /// A snapshot of the raw list's items.
    std::vector<Any> copyItems() const;
    /// Throws `std::logic_error` for an instance that has none.
    List_Generic rawListUnsafe() const;

    /// Whether the list's element type is exactly `element`.
    static bool castInstance(List_Generic const& list, Type const& element) noexcept;

    static inline constinit meta_method<None> const $swap{"swap"};
    static inline constinit meta_field<Any> const $_items{"_items"};

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::list},
                                               .bit = internal::builtin_class::List};
    static internal::native_class definition;
};

template <class T>
class List : public internal::typed_mutable_sequence<List<T>, List_Generic, T> {
public:
    using List::typed_mutable_sequence::typed_mutable_sequence;

    List() : List(internal::unchecked, internal::new_list(&T::getType)) {}
    List(std::initializer_list<T> values)
        : List(internal::unchecked, internal::filled_with(internal::new_list(&T::getType), values)) {}
};

}  // namespace quor
