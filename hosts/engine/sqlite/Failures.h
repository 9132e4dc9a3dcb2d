#pragma once

#include <string_view>

namespace kestrimor::engine {

/// Throws an `xKSQLException` whose text is `message`.
[[noreturn]] void Fail(std::string_view message);

/// Throws an `xFeatureError` that names something this engine does not do.
[[noreturn]] void Refuse(std::string_view feature);

}  // namespace kestrimor::engine
