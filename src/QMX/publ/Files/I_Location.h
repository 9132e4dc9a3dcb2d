#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "QMX/publ/Base/smart_ptr.h"
#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// Names a file or folder by its path. Any number of threads may read a location that none is changing.
class I_Location : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_Location;

    virtual smart_ptr<I_Location> Clone() const = 0;

    /// Empty for an undefined location.
    virtual String const& get_Path() const = 0;

    /// The path of a folder gets a final delimiter.
    virtual void put_Path(UChar const* path) = 0;
    virtual void put_Path(String const& path) = 0;

    /// Whether the location has never been given a path.
    virtual bool get_IsUndefined() const = 0;

    /// The item `name` inside this folder; empty for an undefined location.
    virtual smart_ptr<I_Location> get_ChildLocation(char const* name) const = 0;
    virtual smart_ptr<I_Location> get_ChildLocation(UChar const* name) const = 0;
    virtual smart_ptr<I_Location> get_ChildLocation(String const& name) const = 0;

    /// The folder that this item lies in; its path is empty when this path names none.
    virtual smart_ptr<I_Location> get_ParentDirectory() const = 0;
};

}  // namespace qmx
