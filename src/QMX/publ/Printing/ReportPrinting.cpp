/*
 * Prints a report by exporting it to a temporary PDF and handing that file to `SendPDFToPrinter`.
 * The option text is laid over defaults taken from the report, the scaling is taken out to serve
 * as the export's zoom, and the rest is translated into CUPS options. Entries meant for this code
 * alone are removed on the way, so the order of these steps matters.
 */
#include "QMX/publ/Printing/ReportPrinting.h"

#include <ctime>
#include <optional>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Files/Disk/Descriptor.h"
#include "QMX/publ/Files/I_Disk_Location.h"
#include "QMX/publ/Threads/GlobalLocks.h"
#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "QMX/publ/Util_classes/Conversions/StConverters.h"

namespace qmx {
namespace {

constexpr unsigned kFullSize = 100;
constexpr int kLargestScaling = 9999;

bool Says(PrintOptions const& options, char const* name, char const* value) {
    auto const found = options.find(name);
    return found != options.end() && found->second == value;
}

// Removes the entry as well, so that an option used up here does not reach CUPS.
std::optional<String> Take(PrintOptions& options, char const* name) {
    auto entry = options.extract(name);
    return entry ? std::optional(std::move(entry.mapped())) : std::nullopt;
}

unsigned TakeZoom(PrintOptions& options) {
    long long const scaling = Take(options, "scaling").value_or("").parseLLong();
    // A scaling of 150 is kept, while 0 and 20000 both give 100.
    return scaling >= 1 && scaling <= kLargestScaling ? static_cast<unsigned>(scaling) : kFullSize;
}

/// Turns the options of a report into those that CUPS knows.
void Translate(PrintOptions& options) {
    // Must run before "landscape" is taken out below, as the edge depends on it: "duplex" and
    // "landscape" both "yes" give "two-sided-short-edge".
    if (Says(options, "duplex", "yes")) {
        bool const isWide = Says(options, "orientation-requested", "4") || Says(options, "landscape", "yes");
        options["sides"] = isWide ? "two-sided-short-edge" : "two-sided-long-edge";
    }
    // Keeps a "sides" that the caller gave or that duplex has just set.
    options.try_emplace("sides", "one-sided");

    // The argument is evaluated even if "pagesize" exists, so "paper" is removed in both cases,
    // but an explicit "pagesize" wins.
    options.try_emplace("pagesize", Take(options, "paper").value_or(""));
    if (Says(options, "pagesize", "Letter / ANSI A")) options["pagesize"] = "Letter";

    if (auto const landscape = Take(options, "landscape"))
        options["orientation-requested"] = *landscape == "yes" ? "4" : "3";
    if (Says(options, "reverse", "yes")) options.try_emplace("outputorder", "reverse");
}

/// A new, empty file that only this user can read, deleted at the end of the scope.
class PrivateFile {
public:
    PrivateFile() {
        // Tries another name when the file already exists or the call was interrupted; other
        // errors end the loop by throwing.
        while ((mLocation = I_Disk_Location::GetTempFile("kreport"))) {
            mSystemPath = StFromUTF16(mLocation->get_Path(), GetConverter_UTF8()).view();
            // `O_EXCL` makes the call fail for an existing path, even a symbolic link, so the file
            // is certain to be created here with these permissions.
            if (posix::Descriptor(
                    ::open(mSystemPath.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR)))
                return;
            if (errno != EEXIST && errno != EINTR) throw xOSFileError(static_cast<unsigned>(errno), mSystemPath);
        }
        // After a failed round the path may still name a file of someone else. Clearing it keeps
        // the destructor from deleting that one.
        mSystemPath.clear();
    }
    PrivateFile(PrivateFile const&) = delete;
    PrivateFile& operator=(PrivateFile const&) = delete;
    ~PrivateFile() { ::unlink(mSystemPath.c_str()); }

    /// Null, and the path empty, where there is no temporary folder.
    smart_ptr<I_Disk_Location> const& get_Location() const { return mLocation; }
    String get_Path() const { return mLocation ? mLocation->get_Path() : String(); }

private:
    smart_ptr<I_Disk_Location> mLocation;
    std::string mSystemPath;
};

// The zoom belongs to the caller's report, so it is put back after a success and after a failure
// alike.
void ExportAtZoom(ksql::I_KReport& report, unsigned zoom, PrivateFile const& file, unsigned first, unsigned second) {
    unsigned const ownZoom = report.get_Zoom();
    try {
        report.put_Zoom(zoom);
        report.Export(file.get_Location(), ksql::kReportFormat_PDF, first, second);
    } catch (...) {
        report.put_Zoom(ownZoom);
        throw;
    }
    report.put_Zoom(ownZoom);
}

}  // namespace

PrintOptions ParsePrintOptions(smart_ptr<ksql::I_KReport> report, String const& options) {
    if (!report) return {};
    PrintOptions parsed{{"fit-to-page", "no"},
                        {"landscape", report->get_IsLandscape() ? "yes" : "no"},
                        {"paper", report->get_PaperName()}};

    // For "a=1, B = 2" the first round ends at comma 3 and the second takes the rest from 4,
    // giving "a" as "1" and "b" as "2". A negative `comma` marks the last part.
    for (int start = 0, comma = 0; comma >= 0; start = comma + 1) {
        comma = options.find(',', start);
        String part = options.mid(start, comma < 0 ? -1 : comma - start);
        int const equals = part.trim().find('=');
        // Drops parts such as "fast" or "=5". Of two pairs with the same name the later one wins.
        if (equals > 0) parsed[part.left(equals).trim().toLower()] = part.mid(equals + 1).trim();
    }
    return parsed;
}

int SendReportToPrinter(smart_ptr<ksql::I_KReport> report, String const& printer, String const& options, unsigned first,
                        unsigned second) {
    if (!report) return 0;
    // Covers the parsing and the export; `SendPDFToPrinter` gives the lock up while CUPS works.
    StEngineLock const lock;
    PrintOptions parsed = ParsePrintOptions(report, options);
    unsigned const zoom = TakeZoom(parsed);
    Translate(parsed);

    // Lives until the printing call has returned, since CUPS reads the file during it.
    PrivateFile const file;
    ExportAtZoom(*report, zoom, file, first, second);
    return SendPDFToPrinter(String("kreport").addLLong(std::clock()), parsed, file.get_Path(), printer);
}

}  // namespace qmx
