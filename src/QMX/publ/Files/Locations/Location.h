#pragma once

#include <optional>

#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Files/I_Disk_Location.h"

namespace qmx {

/// The location of a file or folder on disk.
class Location : public Implements<I_Disk_Location> {
public:
    /// A null path makes an undefined location.
    explicit Location(String const* path);
    explicit Location(UChar const* path);

    /// Both copy the path, but not what `put_IsDirectory` was told.
    Location(Location const& other);
    Location& operator=(Location const& other);

    smart_ptr<I_Location> Clone() const override;
    String const& get_Path() const override { return mPath ? *mPath : String::sEmpty(); }
    void put_Path(UChar const* path) override { put_Path(String(path)); }
    void put_Path(String const& path) override;
    bool get_IsUndefined() const override { return !mPath; }

    smart_ptr<I_Location> get_ChildLocation(char const* name) const override;
    smart_ptr<I_Location> get_ChildLocation(UChar const* name) const override;
    smart_ptr<I_Location> get_ChildLocation(String const& name) const override;
    smart_ptr<I_Location> get_ParentDirectory() const override;

    String const& get_FileName() const override { return mFileName; }
    bool get_IsDirectory() const override;
    void put_IsDirectory(bool isDirectory) override;
    bool get_Exists() const override;

private:
    void UpdateFileName();

    std::optional<String> mPath;
    String mFileName;
    std::optional<bool> mIsDirectory;  ///< Nothing: the file system is asked.
};

/// A new location without a reference: the caller's `smart_ptr` takes the first.
[[nodiscard]] I_Disk_Location* CreateDiskLocation(UChar const* path);
[[nodiscard]] I_Disk_Location* CreateDiskLocation(char const* path);
[[nodiscard]] I_Location* CreateRawLocation(UChar const* path);
[[nodiscard]] I_Location* CreateRawLocation(char const* path);

/// Returns true, or throws `xOSFileError` with the path.
bool CheckLocationExists(smart_ptr<I_Disk_Location> location);

}  // namespace qmx
