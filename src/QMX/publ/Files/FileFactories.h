#pragma once

#include "QMX/publ/Files/I_File.h"
#include "QMX/publ/Util_classes/Streams/I_IStream.h"

// A raw pointer from these functions has no reference yet: the caller's `smart_ptr` takes the first.

namespace qmx {

/// A closed disk file object. Nothing is created on disk.
[[nodiscard]] I_File* CreateFile(char const* path);
[[nodiscard]] I_File* CreateFile(UChar const* path);
[[nodiscard]] I_File* CreateFile(smart_ptr<I_Location> location);

/// An open, empty file in the place of any that was there.
smart_ptr<I_File> CreateTextFile(smart_ptr<I_Location> location);

/// The open file, created if it does not exist.
smart_ptr<I_File> CreateOrOpenTextFile(smart_ptr<I_Location> location);

/// A `Text_Stream_OnFile` on a new file, or on the given open one, whose first two bytes become the signature. Its
/// `I_OStream` is a query away.
[[nodiscard]] I_IStream* CreateTextStream(smart_ptr<I_Location> location);
[[nodiscard]] I_IStream* CreateTextStreamOnFile(smart_ptr<I_File> file);

}  // namespace qmx
