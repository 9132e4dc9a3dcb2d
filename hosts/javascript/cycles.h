#pragma once

namespace kestrimor::javascript {

/// Sees to it that the scopes of evaluations that nobody needs any more are collected in good time. The caller does not
/// use the interpreter.
void count_scope();

}  // namespace kestrimor::javascript
