#pragma once

#include "QMX/publ/Files/I_Location.h"

namespace qmx {

/// A location in the file system.
class I_Disk_Location : public I_Location {
public:
    static constexpr InterfaceID kID = kIID_Disk_Location;
    using BaseInterface = I_Location;

    static constexpr UChar sPathDelimiterU = '/';
    static constexpr char const* sPathDelimiterA = "/";

    /// What follows the last delimiter; empty for a folder, whose path ends in one.
    virtual String const& get_FileName() const = 0;

    /// Asks the file system, unless `put_IsDirectory` has given the answer.
    virtual bool get_IsDirectory() const = 0;

    /// Also adds or removes the path's final delimiter.
    virtual void put_IsDirectory(bool isDirectory) = 0;

    virtual bool get_Exists() const = 0;

    /// The application's folder: the one that holds the executable, until the host sets another. Safe from any thread.
    static smart_ptr<I_Disk_Location> GetAppLocation();
    static void SetAppLocation(smart_ptr<I_Disk_Location> location);

    /// A folder for temporary files that only this user can enter; undefined when there is none.
    static smart_ptr<I_Disk_Location> GetTempDir();

    /// A name in that folder which nobody has been given before; empty when there is no such folder.
    /// Nothing is created, and the argument has no effect.
    static smart_ptr<I_Disk_Location> GetTempFile(char const* = nullptr);

private:
    static smart_ptr<I_Disk_Location>& spAppLocation;
};

}  // namespace qmx
