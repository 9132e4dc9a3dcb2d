#pragma once

// The tables and columns that the engine keeps for itself, and shows through no interface.

#include <string>
#include <string_view>

#include "hosts/engine/sqlite/Cell.h"

namespace kestrimor::engine {

inline constexpr std::string_view kHiddenPrefix = "kestrimor$";

inline std::string const kStoresTable = "kestrimor$stores";
/// Followed by the store's name.
inline std::string const kPairsTablePrefix = "kestrimor$pairs$";
inline std::string const kTypesTable = "kestrimor$types";
inline std::string const kEnumeratorsTable = "kestrimor$enumerators";
/// The one column of a table without fields, which SQLite cannot have.
inline std::string const kPlaceholderColumn = "kestrimor$placeholder";

inline bool IsHidden(std::string_view name) { return SameName(name.substr(0, kHiddenPrefix.size()), kHiddenPrefix); }

}  // namespace kestrimor::engine
