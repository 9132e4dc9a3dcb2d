#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx {
class I_Disk_Location;
}

namespace qmx::ksql {

/// The format number of `I_KReport::Export` for PDF; the others are the engine's own.
inline constexpr unsigned int kReportFormat_PDF = 3;

/// A report of a project.
class I_KReport : public I_Unknown {
public:
    virtual String get_PaperName() const = 0;
    /// In percent.
    virtual unsigned int get_Zoom() const = 0;
    virtual void put_Zoom(unsigned int percent) = 0;
    /// Writes the report into a file. The meaning of `first` and `second` is the engine's.
    virtual void Export(smart_ptr<I_Disk_Location> location, unsigned int format, unsigned int first,
                        unsigned int second) = 0;
    virtual bool get_IsLandscape() const = 0;
};

}  // namespace qmx::ksql
