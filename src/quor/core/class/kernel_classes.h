#pragma once

namespace quor::internal {

/// Defines, in a fixed order, the classes whose instances a class definition makes, and the shared errors.
/// The first `definition_guard` of the process calls it.
void define_kernel_classes();

}  // namespace quor::internal
