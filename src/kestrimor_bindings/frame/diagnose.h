#pragma once

#include <functional>

#include "QMX/publ/Util_classes/Streams/I_OStream.h"
#include "kestrimor_bindings/frame/String.h"
#include "qmx_engine_interfaces/engine_enumerations.h"
#include "qmx_engine_interfaces/forward.h"
#include "quor/builtins/collections/Tuple.h"

namespace quor::kestrimor {

/// The engine's verdict, as a Boolean, and its report.
using Diagnosis = Tuple<Integer, String>;

/// Gives `check` a stream for its report.
Diagnosis collect_diagnosis(std::function<bool(qmx::smart_ptr<qmx::I_OStream> const&)> const& check);

/// The member `diagnose` of a handle: `diagnose<Link, &qmx::I_Link::Diagnose>`.
template <class Handle, auto Member>
Diagnosis diagnose(Handle const& self, qmx::EVerboseLevel level) {
    return collect_diagnosis([&](auto const& report) { return (self.pointer().get()->*Member)(report, level); });
}

}  // namespace quor::kestrimor
