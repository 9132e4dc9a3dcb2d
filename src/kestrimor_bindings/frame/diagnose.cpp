#include "kestrimor_bindings/frame/diagnose.h"

#include "QMX/publ/Util_classes/Streams/String_Stream.h"

namespace quor::kestrimor {
namespace {

/// Owns its text, because an engine may keep the stream.
struct Report : qmx::String_Stream {
    Report() : String_Stream(&text) {}

    qmx::String text;
};

}  // namespace

Diagnosis collect_diagnosis(std::function<bool(qmx::smart_ptr<qmx::I_OStream> const&)> const& check) {
    auto const report = qmx::make_smart<Report>();
    bool const verdict = check(report);
    return {internal::unchecked, I_Tuple_Generic::createInstance({verdict, String(report->text)})};
}

}  // namespace quor::kestrimor
