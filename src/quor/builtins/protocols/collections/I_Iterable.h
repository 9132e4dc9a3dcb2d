#pragma once

#include <concepts>
#include <initializer_list>

#include "quor/builtins/iteration/iterator_iterable.h"
#include "quor/builtins/scalars/Boolean.h"
#include "quor/builtins/scalars/Integer.h"

namespace quor {

/// A value that can hand out an iterator over its elements.
///
/// Lists, tuples, maps and sets are walked on a snapshot; a map yields a tuple of key and value for each entry.
/// A range-for loop throws the Error of an iteration that fails.
class I_Iterable_Generic : public internal::generic_handle<I_Iterable_Generic, Any> {
public:
    using element_type = Any;
    using generic_handle::generic_handle;

    // These throw the Error they meet.
    I_Iterator_Generic iter() const;
    Type elementsType() const;
    internal::iterator_iterable begin() const;
    internal::iterator_iterable end() const noexcept { return {}; }
    /// Each item is coerced to `element`, if it does not match.
    internal::iterator_iterable beginImpl(Type const& element) const;
    /// The same as a cursor, which keeps a failure of the iteration as a value.
    internal::item_cursor cursor() const;
    internal::item_cursor cursor(Type const& element) const;

    Result<Boolean> contains(Any const& item) const;
    Result<Boolean> any(I_Callable<Boolean> const& predicate) const;
    /// Lexicographically, as `compare_objects_value`.
    Result<Integer> compareElements(I_Iterable_Generic const& other) const;

    // Each gives a new list, except that an instance may answer with a list that it keeps.
    Result<List_Generic> collect() const;
    /// A built-in collection leaves out the items that do not match; for an instance they are an Error.
    Result<List_Generic> collectOnly(Type const& element) const;
    /// Maps and sets keep their order.
    Result<List_Generic> collectReversed() const;
    /// In natural order; by a comparator, whose negative answer puts its first argument first; or by a property.
    /// A comparator may answer with any number, or for equal items with `undefined`. Any other answer ends the sort
    /// with an Error, and so do a comparator that fails and an item without the property.
    Result<List_Generic> collectSorted() const;
    Result<List_Generic> collectSorted(I_Callable<Integer> const& comparator) const;
    Result<List_Generic> collectSorted(meta_property_untyped property) const;

    // The same for a list of the given element type. The items of a built-in collection are not tested against it.
    Result<List_Generic> collectImpl(Type const& element) const;
    Result<List_Generic> collectReversedImpl(Type const& element) const;
    Result<List_Generic> collectSortedImpl(Type const& element) const;
    Result<List_Generic> collectSortedImpl(Type const& element, I_Callable<Integer> const& comparator) const;
    Result<List_Generic> collectSortedImpl(Type const& element, meta_property_untyped property) const;

    /// A new, empty list.
    static I_Iterable_Generic createInstance();
    static I_Iterable_Generic createInstance(Type const& element);
    // For filling a list that nobody else can see yet: no lock, no check, no notification.
    void appendUnsafe(Any value) const;
    void reserveUnsafe(size_t count) const;

    /// The class for that element type. Throws the Error of a failed instantiation.
    static Class_Generic genericInstance(Type const& element);
    /// A new Type, standing for `cls`, of the iterables whose element type conforms to `element`.
    static Type getTypeInstance(Type const& element, Class_Generic const& cls);

    static inline constinit meta_method<Boolean> const $any{"any"};
    static inline constinit meta_method<List_Generic> const $collect{"collect"};
    static inline constinit meta_method<List_Generic> const $collectReversed{"collectReversed"};
    static inline constinit meta_method<Integer> const $compareElements{"compareElements"};
    static inline constinit meta_method<Boolean> const $contains{"contains"};
    static inline constinit meta_method<I_Iterator_Generic> const $iter{"iter"};
    static inline constinit meta_property<Type> const $$elementsType{"elementsType"};
    // Shared by the iterables that know their size.
    static inline constinit meta_property<Boolean> const $$__isEmpty__{"__isEmpty__"};
    static inline constinit meta_property<Integer> const $$__len__{"__len__"};

    static bool is_iterable_box(Any const& value) noexcept;
    static constexpr internal::cast_rule kCast{
        .kinds = {internal::object_kind::byte_array, internal::object_kind::hash_map, internal::object_kind::hash_set,
                  internal::object_kind::list, internal::object_kind::string, internal::object_kind::tuple},
        .bit = internal::builtin_class::I_Iterable,
        .test = is_iterable_box};
    static internal::native_class definition;
};

namespace internal {

/// A handle that is an `Untyped` with `Element`s. Classes do not count as Types here, though they convert to them.
template <class From, class Untyped, class Element>
concept iterable_of = std::derived_from<From, Untyped> &&
                      (std::same_as<Element, Any> || std::same_as<typename From::element_type, Element> ||
                       (std::is_convertible_v<typename From::element_type, Element> && !std::same_as<Element, Type>));

/// The base of a typed collection handle, in place of `typed_handle`. A range-for loop over it yields `Element`s, and
/// it converts implicitly from any narrower handle: a `List<String>` is an `I_Sequence<String>` and an
/// `I_Iterable<Any>`. Sequences have `typed_sequence`, and tuples `typed_tuple`.
template <class Self, class Untyped, class Element, class... Arguments>
class typed_iterable : public typed_handle<Self, Untyped, Arguments...> {
public:
    using element_type = Element;

    typed_iterable(unchecked_t, Any value) noexcept : typed_iterable::typed_handle(unchecked, std::move(value)) {}
    template <class From>
        requires(!std::same_as<From, Self> && iterable_of<From, Untyped, Element>)
    typed_iterable(From const& value) noexcept : typed_iterable::typed_handle(unchecked, value) {}

    iterator_typed<Element> begin() const { return iterator_typed<Element>(this->beginImpl(Element::getType())); }
    iterator_typed<Element> end() const noexcept { return {}; }

    I_Iterator<Element> iter() const { return as_handle<I_Iterator<Element>>(Untyped::iter()); }

    using Untyped::collect;
    template <class U>
    Result<List<U>> collect() const {
        return as_handle<Result<List<U>>>(this->collectImpl(U::getType()));
    }
};

/// Adds the values to a list that nobody else can see yet, and returns it.
template <class T>
I_Iterable_Generic filled_with(I_Iterable_Generic list, std::initializer_list<T> values) {
    list.reserveUnsafe(values.size());
    for (T const& value : values) list.appendUnsafe(value);
    return list;
}

}  // namespace internal

/// An iterable of Ts. Its cast does not look at the element type; the items are tested as they are taken.
template <class T>
class I_Iterable : public internal::typed_iterable<I_Iterable<T>, I_Iterable_Generic, T, T> {
public:
    using I_Iterable::typed_iterable::typed_iterable;

    /// A new list of the values.
    I_Iterable(std::initializer_list<T> values)
        : I_Iterable(internal::unchecked,
                     internal::filled_with(I_Iterable_Generic::createInstance(T::getType()), values)) {}
};

}  // namespace quor
