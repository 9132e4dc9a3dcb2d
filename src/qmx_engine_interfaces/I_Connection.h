#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// A client's link to a database server.
class I_Connection : public I_Unknown {
public:
    /// The server's text for the last error on this connection.
    virtual String get_LastErrorText() const = 0;
};

}  // namespace qmx
