#pragma once

#include "QMX/publ/Base/MemPtr.h"
#include "QMX/publ/Util_classes/Strings/String.h"

// The pieces of file names, paths and addresses. Nothing here asks the file system.
// An `out` buffer has room for the whole input and its terminator.

namespace qmx {

// In the `String` forms, a name whose deciding dot is its first character has no extension.

bool HasExtension(String const& name);

/// The text after the last dot, or nothing.
String ExtractFileExt(String const& name);

/// The text after the first dot, or nothing.
String ExtractExtFromFileName(String const& name);

/// The text before the first dot, or the whole name.
String ExtractBaseFromFileName(String const& name);
String ExtractFileName(String const& name);

/// Points just after the last `delimiter` (0 is the system's), or at the whole path. Null for null.
UChar const* ExtractNameFromFullPath(UChar const* path, UChar delimiter = 0);
char const* ExtractNameFromFullPath(char const* path, char delimiter = 0);

/// Copies the path up to and including its last delimiter.
void ExtractDirectoryFromPath(char const* path, char* out);

/// Points just after the first dot, or at the whole name.
char const* ExtractExtFromFileName(char const* name);

/// Copies the text before the first dot and returns `out`. Without a dot, copies nothing and returns null.
char* ExtractBaseFromFileName(char const* name, char* out);

/// Copies the last component of the path, up to its first dot.
void ExtractBaseNameFromFullPath(char const* path, char* out);

/// Splits "host:port" at the last colon; without one, `port` stays. The host is cut to fit its buffer.
void SplitHostPort(char const* text, MemPtr<char>* host, int& port);

}  // namespace qmx
