#pragma once

// Printing through CUPS. Where CUPS is missing there are no printers, and nothing is printed. While CUPS works, the
// calling thread gives up every hold on the engine lock.

#include <map>

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// The values of CUPS options by their names.
using PrintOptions = std::map<String, String>;

/// Empty when there is none.
String GetDefaultSystemPrinter();

/// The default printer comes first. Never null.
smart_ptr<ArrayOfStrings> GetPrintersNames();

/// Returns the job's number, or 0 when nothing was printed. `printer` is a name, a description in any
/// letter case, or empty for the default printer; its own options fill in what `options` leaves open.
int SendPDFToPrinter(String const& title, PrintOptions const& options, String const& pdfPath, String const& printer);

}  // namespace qmx
