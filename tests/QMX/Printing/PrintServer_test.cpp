/*
 * Prints a fake report through a print server run as a child process and checks what arrives
 * there. The server's first line of output is its address, which must be in CUPS_SERVER before
 * CUPS is first used. The checks then read the file of job 1 and ask ipptool for its attributes.
 */
#include <cstdlib>

#include "QMX/publ/Printing/ReportPrinting.h"
#include "tests/QMX/Printing/FakeReport.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/TempFolder.h"

namespace qmx::test {
namespace {

constexpr char kJobQuery[] = R"({
    OPERATION Get-Job-Attributes
    GROUP operation
    ATTR charset attributes-charset utf-8
    ATTR language attributes-natural-language en
    ATTR uri job-uri $uri
})";

TEST(PrintServer, ReceivesAReportWithItsOptions) {
    TempFolder const folder;
    ChildProcess server({"/usr/bin/python3", PRINT_SERVER, folder.path()});
    std::string const address = server.ReadLine();
    ASSERT_NE(address, "");
    setenv("CUPS_SERVER", address.c_str(), 1);

    ASSERT_EQ(SendReportToPrinter(make_smart<FakeReport>(true), "hall PRINTER", "duplex=yes,scaling=50", 1, 9), 1);
    EXPECT_EQ(folder.Read("RequestRoot/d00001-001"), "%PDF format 3, 1 to 9 at 50");
    std::string const job =
        OutputOf({"ipptool", "-tv", "ipp://" + address + "/jobs/1", folder.Write("query", kJobQuery)});
    // Duplex alone would give the long edge; the landscape report makes it the short one.
    EXPECT_THAT(job, testing::HasSubstr("sides (keyword) = two-sided-short-edge"));
    EXPECT_THAT(job, testing::HasSubstr("orientation-requested (enum) = landscape"));
}

}  // namespace
}  // namespace qmx::test
