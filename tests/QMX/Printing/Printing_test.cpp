/*
 * Checks the way from option text to submitted job, with FakeCups in place of the library and
 * FakeReport as the report. Print passes the range 2 to 5 and returns the last recorded job, whose
 * printer, title, options and content the tests compare. The fixture resets the first fake and
 * makes a new report for each test.
 */
#include "QMX/publ/Printing/ReportPrinting.h"
#include "QMX/publ/Threads/GlobalLocks.h"
#include "tests/QMX/Printing/FakeCups.h"
#include "tests/QMX/Printing/FakeReport.h"

namespace qmx::test {
namespace {

using testing::ElementsAre;
using testing::IsSupersetOf;
using Options = FakeCups::Options;

struct Printing : testing::Test {
    Printing() {
        // The fake outlives each test. Its onCall may refer to locals of a finished test, so it
        // has to go along with the old jobs.
        Cups() = {};
        Cups().printers = {{"hall", false, {{"printer-info", "Größerer Drucker"}, {"sides", "own"}, {"tray", "2"}}},
                           {"desk", true}};
    }

    FakeCups::Job Print(char const* options, char const* printer = "") {
        EXPECT_NE(SendReportToPrinter(report, printer, options, 2, 5), 0);
        return Cups().jobs.back();
    }

    smart_ptr<FakeReport> report = make_smart<FakeReport>();
};

TEST_F(Printing, ListsTheDefaultPrinterFirst) {
    auto const names = GetPrintersNames();
    EXPECT_THAT(std::vector(names->begin(), names->end()), ElementsAre("desk", "hall"));
    EXPECT_EQ(GetDefaultSystemPrinter(), "desk");
}

TEST_F(Printing, ParsesOptionsOverTheReportsOwn) {
    // Entries without a name or without an equals sign are dropped, names are trimmed and put in
    // lower case, and the first equals sign splits, so a=b=c gives b=c. The paper A5 replaces the
    // report's A4.
    EXPECT_EQ(ParsePrintOptions(report, ", PAPER = A5 ,,reverse, =x,a=b=c,"),
              (PrintOptions{{"a", "b=c"}, {"fit-to-page", "no"}, {"landscape", "no"}, {"paper", "A5"}}));
    EXPECT_TRUE(ParsePrintOptions(nullptr, "a=b").empty());
}

TEST_F(Printing, TranslatesOptionsForCups) {
    EXPECT_EQ(Print("duplex = yes, scaling=50").options, (Options{{"duplex", "yes"},
                                                                  {"fit-to-page", "no"},
                                                                  {"orientation-requested", "3"},
                                                                  {"pagesize", "A4"},
                                                                  {"sides", "two-sided-long-edge"}}));
    // The job may have more options than a row lists. duplex=yes overrules sides=x, which
    // otherwise stays; landscape=yes turns orientation 3 into 4 and the long edge into the short
    // one.
    for (auto const& [text, expected] : std::initializer_list<std::pair<char const*, Options>>{
             {"duplex=yes,landscape=yes,sides=x", {{"sides", "two-sided-short-edge"}, {"orientation-requested", "4"}}},
             {"paper=Letter / ANSI A", {{"pagesize", "Letter"}, {"sides", "one-sided"}}},
             {"pagesize=A3,sides=x", {{"pagesize", "A3"}, {"sides", "x"}}},
             {"reverse=yes", {{"outputorder", "reverse"}}},
             {"reverse=yes,outputorder=normal", {{"outputorder", "normal"}}},
         })
        EXPECT_THAT(Print(text).options, IsSupersetOf(expected)) << text;
}

TEST_F(Printing, ExportsAtTheScalingAndPutsTheZoomBack) {
    // 29 is used as it stands, while 0, 10000 and a missing scaling all give 100.
    for (auto [scaling, zoom] :
         {std::pair{"scaling=29", "29"}, {"scaling=0", "100"}, {"scaling=10000", "100"}, {"", "100"}}) {
        EXPECT_EQ(Print(scaling).content, std::string("%PDF format 3, 2 to 5 at ") + zoom) << scaling;
        EXPECT_EQ(report->zoom, 75u);
    }
}

TEST_F(Printing, FindsAPrinterByDescriptionAndAddsItsDefaults) {
    auto const job = Print("", "GRÖßERER drucker");
    EXPECT_EQ(job.printer, "hall");
    // The printer's tray is added to the job, but its sides=own yields to the value derived from
    // the options.
    EXPECT_THAT(job.options, IsSupersetOf(Options{{"sides", "one-sided"}, {"tray", "2"}}));
    EXPECT_THAT(job.title, testing::MatchesRegex("kreport[0-9]+"));
    EXPECT_EQ(Print("").printer, "desk");
    EXPECT_EQ(Print("", "unknown").printer, "unknown");
}

TEST_F(Printing, KeepsTheFilePrivateAndAlwaysDeletesIt) {
    using std::filesystem::perms;
    Print("");
    EXPECT_EQ(report->permissions, perms::owner_read | perms::owner_write);
    EXPECT_FALSE(std::filesystem::exists(report->path));

    report->fails = true;
    EXPECT_THAT([&] { Print("scaling=50"); }, ThrowsCode(kErrInternal));
    EXPECT_FALSE(std::filesystem::exists(report->path));
    EXPECT_EQ(report->zoom, 75u);
}

TEST_F(Printing, GivesUpTheEngineLockWhileCupsWorks) {
    auto& engineLock = GetGlobalEngineLock();
    std::lock_guard const callersOwn(engineLock);
    int calls = 0;
    Cups().onCall = [&] {
        ++calls;
        EXPECT_EQ(engineLock.get_LockCount(), 0u);
    };
    GetPrintersNames();
    // The counts prove that the check in onCall really ran: once for the names, three times more
    // for the print and twice more for the default printer.
    EXPECT_EQ(calls, 1);
    Print("", "hall");
    EXPECT_EQ(calls, 4);
    GetDefaultSystemPrinter();
    EXPECT_EQ(calls, 6);
    EXPECT_EQ(engineLock.get_LockCount(), 1u);
}

}  // namespace
}  // namespace qmx::test
