#pragma once

#include "QMX/publ/Base/I_Unknown.h"

namespace qmx {

/// The client's side of an object that lives on a server.
class I_RemoteProxy : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_RemoteProxy;

    /// The number by which packets name the object.
    virtual unsigned long long get_Handle() const = 0;
};

}  // namespace qmx
