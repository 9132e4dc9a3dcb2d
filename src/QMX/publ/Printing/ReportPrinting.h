#pragma once

#include "QMX/publ/Printing/Printers.h"
#include "qmx_engine_interfaces/ksql/I_KReport.h"

namespace qmx {

/// The report's "landscape" and "paper" and a "fit-to-page" of "no", overridden by the text's pairs:
/// "name=value, name=value". Names are lowered and parts without a name are ignored. Empty without a report.
PrintOptions ParsePrintOptions(smart_ptr<ksql::I_KReport> report, String const& options);

/// Exports the report as a temporary PDF file and prints that; see `SendPDFToPrinter`. `first` and
/// `second` go to the export. Beside CUPS's own options, `options` may hold "scaling" (in percent), "paper",
/// and "duplex", "landscape" and "reverse" ("yes").
int SendReportToPrinter(smart_ptr<ksql::I_KReport> report, String const& printer, String const& options, unsigned first,
                        unsigned second);

}  // namespace qmx
