#pragma once

// Declares the names that the runtime's headers mention without needing their definitions.

namespace quor {

class Any;
class BadArgument;
class Boolean;
class Boxed_Generic;
class ByteArray;
class Class_Generic;
class Computed_Generic;
class Ellipsis_Generic;
class Error;
class Field;
class Float;
class Generic_Generic;
class HashMap_Generic;
class HashSet_Generic;
class I_Callable_Generic;
class I_Cloneable;
class I_HasAnnotations;
class I_HasDoc;
class I_HasName;
class I_Immutable;
class I_Iterable_Generic;
class I_Iterator_Generic;
class I_Language;
class I_Map_Generic;
class I_RuntimeOnly;
class I_Sequence_Generic;
class Importance;
class Integer;
class List_Generic;
class Module;
class None;
class Ordering;
class Parameter;
class Property;
class Signature;
class String;
class Tuple_Generic;
class Type;
class TypeValue;
class TypeVariable;
class Undefined;
class Untyped;

// clang-format off
template <class T> class Class;
template <class T> class Computed;
template <class T> class Ellipsis;
template <class T> class Generic;
template <class K, class V> class HashMap;
template <class T> class HashSet;
template <class R> class I_Callable;
template <class T> class I_Iterable;
template <class T> class I_Iterator;
template <class K, class V> class I_Map;
template <class T> class I_Sequence;
template <class T> class List;
template <class... Ts> class Tuple;
template <class... Ts> class Union;
// clang-format on

/// A T, a lazy value that will give one, or an Error.
template <class T>
using Result = Union<T, Computed<T>, Error>;

/// A T or None.
template <class T>
using Option = Union<T, None>;

namespace internal {

class class_builder;
class native_class;
class object_value;
class object_value_callable;
class object_value_class;
class object_value_instance;
class object_value_string;

template <class T, unsigned N>
class small_vector;

/// The item store of lists, snapshots and watcher lists.
using value_vector = small_vector<Any, 6>;

/// Stands for a Type that is not made until somebody needs it.
using type_getter = Type const& (*)();

enum class member_kind : unsigned char { method, property, field };

template <member_kind Kind>
class member_name;

template <class F>
struct object_closure;

}  // namespace internal

using meta_method_untyped = internal::member_name<internal::member_kind::method>;
using meta_property_untyped = internal::member_name<internal::member_kind::property>;
using meta_field_untyped = internal::member_name<internal::member_kind::field>;

}  // namespace quor
