#pragma once

#include "QMX/publ/Base/I_Unknown.h"

namespace qmx {

/// A piece of the engine's work that a thread performs.
class I_Task : public I_Unknown {
public:
    virtual void Run() = 0;
    /// The outcome of the last `Run`.
    virtual unsigned get_Result() const = 0;
};

}  // namespace qmx
