#pragma once

#include <string>
#include <string_view>

namespace kestrimor::engine {

/// Throws an `xKSQLException` whose text is `message`. Its code is `kErrSql` plus SQLite's primary result code, which
/// is 0 for what the engine itself finds wrong.
[[noreturn]] void Fail(std::string_view message, int status = 0);

/// The same for a failure of the system: the text ends in its reason.
[[noreturn]] void FailBySystem(std::string const& attempt, int error, int status = 0);

/// Throws an `xFeatureError` that names something this engine does not do.
[[noreturn]] void Refuse(std::string_view feature);

}  // namespace kestrimor::engine
