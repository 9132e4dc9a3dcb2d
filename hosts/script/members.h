#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "quor/core/text/String.h"

// The members of any value as a script names them. A class has its own members and also those that it gives its
// instances. A lazy value has its own and those of its result, for which it is evaluated.

namespace kestrimor::script {

using namespace quor;

/// Why what a database value holds cannot be changed in place.
inline constexpr char kChangeOfCopy[] =
    "What a database value holds is read as a copy: change the result of toScriptValue(), and store that.";

/// The value, which is thrown if it is an Error. A lazy one stays lazy.
Any checked(Any value);

/// The result of a lazy value, which is thrown if it is an Error. Any other value stays as it is.
Any evaluated(Any const& value);

/// The value of the property, or the method bound to the object; nothing when there is neither.
std::optional<Any> member(Any const& object, std::string_view name);

/// The magic member that scripts also reach by a plain name where nothing else has it: `__isEmpty__` by `isEmpty`, and
/// `__len__` by `length`. `member` looks for it in classes only.
std::string magic_name(std::string_view name);

/// Whether there is either, also when the property's getter fails.
bool has_member(Any const& object, std::string_view name);

/// As `member` for what a lazy value has itself, without evaluating it.
std::optional<Any> lazy_member(Any const& lazy, std::string_view name);

/// Whether the object has such a property that can be assigned. Its getter is not called.
bool has_setter(Any const& object, std::string_view name);

/// Assigns the property, or throws the Error.
void set_member(Any const& object, std::string_view name, Any const& value);

/// The public names that `member` knows. A lazy value is not evaluated for them.
std::set<std::string> member_names(Any const& object);

/// The text that the library has for the value, or else for its class. A getter has that of its property.
String documentation_of(Any const& object);

/// Freezes a copy of what a database value holds, with all that is in it, as a change of it would be lost.
Any frozen_copy(Any const& content);

/// The item under an index of a sequence, or under a key.
Any item_of(Any const& object, Any const& key);

}  // namespace kestrimor::script
