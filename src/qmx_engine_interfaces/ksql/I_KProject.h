#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx::ksql {

/// A project of the engine: a file of reports. Open ones are listed in `ProjectManager`.
class I_KProject : public I_Unknown {
public:
    virtual bool get_IsOpen() const = 0;
    virtual bool get_IsRemote() const = 0;
    virtual String get_Name() const = 0;
    virtual void Close() = 0;
};

}  // namespace qmx::ksql
