/*
 * Lists printers and sends PDF files to them through the CUPS function table. The public functions
 * first give up the engine lock, then ask for the table, and return an empty result or 0 without
 * it. Sending turns the printer text into a destination name, gathers the caller's options in a
 * job, completes them from the destination and submits the file.
 */
#include "QMX/publ/Printing/Printers.h"

#include "QMX/publ/Printing/CupsAPI.h"
#include "QMX/publ/Threads/GlobalLocks.h"
#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "QMX/publ/Util_classes/Conversions/StConverters.h"

namespace qmx {
namespace {

/// Lets others use the engine for as long as a print server takes to answer, which may be for ever.
class WithoutEngineLock : StConditionUnLockGuard<Thread_Mutex_Recursive_Posix> {
public:
    // The lock is recursive, so a single unlock would not free it for a thread that holds it
    // twice.
    WithoutEngineLock() : StConditionUnLockGuard(&GetGlobalEngineLock()) { ReleaseAll(); }
};

// CUPS gives null for an option or a default that does not exist; that becomes an empty text.
String FromUtf8(char const* text) { return String(text ? text : "", -1, GetConverter_UTF8()); }

StFromUTF16 Utf8(String const& text) { return StFromUTF16(text, GetConverter_UTF8()); }

String DestinationName(cups::API const& api, String const& printer) {
    if (printer.isEmpty()) return GetDefaultSystemPrinter();
    String wanted = printer;
    wanted.toLower();
    for (cups::Destination const& destination : cups::Destinations(api)) {
        char const* const description = api.GetOption("printer-info", destination.optionCount, destination.options);
        // Descriptions are tried before names. A printer without one never matches, as `wanted` is
        // not empty here.
        if (FromUtf8(description).toLower() == wanted) return FromUtf8(destination.name);
    }
    // No description fits, so the text is taken as a destination's name, in its original letter
    // case.
    return printer;
}

}  // namespace

String GetDefaultSystemPrinter() {
    WithoutEngineLock const othersMayWork;
    cups::API const* const api = cups::GetCupsAPI();
    if (!api) return {};
    if (String name = FromUtf8(api->GetDefault()); !name.isEmpty()) return name;
    for (cups::Destination const& destination : cups::Destinations(*api)) {
        if (destination.isDefault) return FromUtf8(destination.name);
    }
    return {};
}

smart_ptr<ArrayOfStrings> GetPrintersNames() {
    WithoutEngineLock const othersMayWork;
    auto names = make_smart<ArrayOfStrings>(10u);
    if (cups::API const* const api = cups::GetCupsAPI()) {
        // Printers a, b and c with b as the default come out as b, a, c.
        for (cups::Destination const& destination : cups::Destinations(*api))
            names->InsertAfterAt(FromUtf8(destination.name), destination.isDefault ? 0 : names->get_Count());
    }
    return names;
}

int SendPDFToPrinter(String const& title, PrintOptions const& options, String const& pdfPath, String const& printer) {
    WithoutEngineLock const othersMayWork;
    cups::API const* const api = cups::GetCupsAPI();
    if (!api) return 0;

    cups::Job job(*api);
    for (auto const& [name, value] : options) {
        if (!name.isEmpty()) job.Set(Utf8(name).c_str(), Utf8(value).c_str());
    }
    auto const destinationName = Utf8(DestinationName(*api, printer));
    // Runs at most once. It must follow the caller's options, because a default is added only
    // where the job has no such name yet.
    for (cups::Destination const& destination : cups::Destinations(*api, destinationName.c_str()))
        job.AddDefaultsOf(destination);
    return job.Print(destinationName.c_str(), Utf8(pdfPath).c_str(), Utf8(title).c_str());
}

}  // namespace qmx
