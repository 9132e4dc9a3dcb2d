#pragma once

// The tables and columns that the engine keeps for itself, and shows through no interface.

#include <string_view>

#include "hosts/engine/sqlite/Cell.h"

namespace kestrimor::engine {

inline constexpr std::string_view kHiddenPrefix = "kestrimor$";

inline constexpr char kStoresTable[] = "kestrimor$stores";
/// Followed by the store's name.
inline constexpr char kPairsTablePrefix[] = "kestrimor$pairs$";
inline constexpr char kTypesTable[] = "kestrimor$types";
inline constexpr char kEnumeratorsTable[] = "kestrimor$enumerators";
/// The one column of a table without fields, which SQLite cannot have.
inline constexpr char kPlaceholderColumn[] = "kestrimor$placeholder";

inline bool IsHidden(std::string_view name) { return SameName(name.substr(0, kHiddenPrefix.size()), kHiddenPrefix); }

}  // namespace kestrimor::engine
