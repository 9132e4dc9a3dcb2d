#pragma once

#include <cstddef>

namespace qmx {

/// The bytes of a PICT picture. A handle is a pointer to a pointer to them.
struct Picture;

/// A handle to `size` bytes of zeros, which the caller frees with `DisposeHandle`.
[[nodiscard]] Picture** NewHandle(size_t size);

/// These two take a handle from `NewHandle`, or null.
size_t GetHandleSize(Picture** handle);
void DisposeHandle(Picture** handle);

}  // namespace qmx
