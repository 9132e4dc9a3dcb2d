#include "kestrimor_bindings/frame/diagnose.h"

#include "QMX/publ/Util_classes/Streams/String_Stream.h"

namespace quor::kestrimor {

Diagnosis collect_diagnosis(std::function<bool(qmx::smart_ptr<qmx::I_OStream> const&)> const& check) {
    qmx::String report;
    bool const verdict = check(qmx::make_smart<qmx::String_Stream>(&report));
    return {internal::unchecked, I_Tuple_Generic::createInstance({verdict, String(report)})};
}

}  // namespace quor::kestrimor
