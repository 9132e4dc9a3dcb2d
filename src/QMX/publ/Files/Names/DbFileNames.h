#pragma once

#include "QMX/publ/Util_classes/Strings/String.h"

// The names of a database's files, from the settings in `ResourceManager`.

namespace qmx {

/// Writes the four characters of the creator signature, without a terminator.
void GetCreator(char*& out);

/// Takes the first four characters of `code`; a shorter one is filled up with spaces.
void SetCreator(char const* code);

// A null or empty text gives an extension its default.
void SetExtensions(UChar const* description, UChar const* data, UChar const* blobs, UChar const* index);
void SetExtensions(char const* description, char const* data, char const* blobs, char const* index);
void SetVolumeDescriptionExt(char const* extension);
void SetVolumeDataExt(char const* extension);
void SetVolumeBlobsExt(char const* extension);
void SetVolumeIndexExt(char const* extension);

/// ".kmb", ".dat", ".blb", ".ind" and ".tmp".
void SetDefaultExtensions();

/// The names of the files of the database that the user calls `name`; any output may be null.
///
/// If `name` ends in the description's extension, in any letter case, each file's own extension takes its place.
/// Otherwise `name` is the description's name as it stands, and the other extensions are added to it.
/// A project (".kpf") has the default extensions for its data, BLOB and index files, whatever has been set.
void MakeDbFileNames(String const& name, String* description, String* data, String* blobs, String* index, String* temp);

}  // namespace qmx
