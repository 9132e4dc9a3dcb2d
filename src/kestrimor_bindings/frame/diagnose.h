#pragma once

#include <functional>

#include "QMX/publ/Util_classes/Streams/I_OStream.h"
#include "kestrimor_bindings/frame/String.h"
#include "kestrimor_bindings/frame/enumerations.h"
#include "qmx_engine_interfaces/forward.h"
#include "quor/builtins/collections/Tuple.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor::kestrimor {

/// The engine's verdict, as a Boolean, and its report.
using Diagnosis = Tuple<Integer, String>;

/// Gives `check` a stream for its report.
Diagnosis collect_diagnosis(std::function<bool(qmx::smart_ptr<qmx::I_OStream> const&)> const& check);

template <class Handle, auto Member>
Diagnosis diagnose(Handle const& self, qmx::EVerboseLevel level) {
    return collect_diagnosis([&](auto const& report) { return (self.pointer().get()->*Member)(report, level); });
}

/// Gives a class the method `diagnose`: `declare_diagnose<Link, &qmx::I_Link::Diagnose>(c)`.
template <class Handle, auto Member>
internal::method_builder& declare_diagnose(internal::class_builder& c) {
    return c.method<&diagnose<Handle, Member>>("diagnose", "self, level").defaults(VERBOSE_LEVEL(qmx::kVerbose_Normal));
}

}  // namespace quor::kestrimor
