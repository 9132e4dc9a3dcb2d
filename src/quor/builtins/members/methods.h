#pragma once

#include "quor/builtins/collections/HashMap.h"
#include "quor/core/callable/I_Callable.h"

// The methods of any value. The plain forms see through lazy values and weak references and let the class of an
// instance take over with a magic method; the raw forms work on the object as it is given.

namespace quor {

/// The method that a call of `name` on `object` uses: its own, its class's, or its prototype's, bound to that.
/// A class has the methods of `Class` or `Generic`, not those that it gives its instances.
Option<I_Callable_Generic> method_of(Any const& object, meta_method_untyped name);

/// The same, or null. The object keeps a method of its class alive, and `owner` any other.
I_Callable_Generic const* find_method(Any const& object, meta_method_untyped name, I_Callable_Generic& owner);

/// The method of the object's class, and no other.
Option<I_Callable_Generic> raw_method_of(Any const& object, meta_method_untyped name);

/// Calls the method bound to the object. A missing one gives the Error "{}: Method not found: {}".
Result<Any> call_method(Any const& object, meta_method_untyped name, internal::argument_span arguments);

/// A method that was inserted into this very object.
Option<I_Callable_Generic> own_method_of(Any const& object, meta_method_untyped name);
Option<I_Callable_Generic> raw_own_method_of(Any const& object, meta_method_untyped name);

/// A snapshot of them all.
HashMap<String, I_Callable_Generic> own_methods_of(Any const& object);
HashMap<String, I_Callable_Generic> raw_own_methods_of(Any const& object);

/// Adds or replaces an own method and tells the watchers. An empty name and one that begins with "__" are refused.
Result<None> insert_method(Any const& object, meta_method_untyped name, I_Callable_Generic method);
Result<None> raw_insert_method(Any const& object, meta_method_untyped name, I_Callable_Generic method);

/// Whether the object's table changed, as it also does on the first removal of a name that it never had.
Result<Boolean> remove_method(Any const& object, meta_method_untyped name);
bool raw_remove_method(Any const& object, meta_method_untyped name);

}  // namespace quor
