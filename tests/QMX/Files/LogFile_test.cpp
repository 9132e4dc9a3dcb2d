#include <chrono>
#include <set>
#include <sstream>
#include <thread>

#include "QMX/publ/Files/FileFactories.h"
#include "QMX/publ/Files/Locations/Location.h"
#include "QMX/publ/Files/Logs/LogFactories.h"
#include "QMX/publ/Threads/GlobalLocks.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/ScopedEnvironment.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

constexpr int kThreads = 8;

template <class Work>
void OnEveryThread(Work work) {
    std::vector<std::jthread> threads;
    for (int thread = 0; thread < kThreads; ++thread) threads.emplace_back(work, thread);
}

class LogFile : public testing::Test {
protected:
    LogFile() { I_Disk_Location::SetAppLocation(CreateDiskLocation(folder.path().c_str())); }
    ~LogFile() override { I_Disk_Location::SetAppLocation(nullptr); }

    /// The log as UTF-8, decoded by another program.
    std::string Decoded(std::string const& name) const {
        return OutputOf(Python(R"(
import sys
sys.stdout.buffer.write(open(sys.argv[1], 'rb').read().decode('utf-16').encode()))",
                               {folder / name}));
    }

    TempFolder const folder;
};

TEST_F(LogFile, ReplacesAnOldFileAndAddsNothingToWhatIsWritten) {
    folder.Write("x.log", "an older and longer log that must not show through, however little is written");
    smart_ptr<I_LogFile> const log = CreateLogFile((folder / "").c_str(), "x.log", 3, true);
    *log << 5 << 6U << ' ' << -7LL << ' ' << 1.5 << " größe\n" << "line\n"_u;
    EXPECT_EQ(Decoded("x.log"), "56 -7 1.5 größe\rline\r");
    EXPECT_EQ(log->get_VerboseLevel(), 3);
    log->Close();
    EXPECT_THROW(*log << "late", xOSFileError);
}

TEST_F(LogFile, IsSilentWhenItsFileIsHeldElsewhere) {
    smart_ptr<I_File> const holder = CreateTextFile(CreateDiskLocation((folder / "x.log").c_str()));
    holder->Write("kept", 0, 4);
    smart_ptr<I_LogFile> const log = CreateLogFileInAppFolder("x.log", 0, true);
    EXPECT_FALSE(log->get_FileStream());
    (*log << "lost").Close();
    holder->Close();
    EXPECT_EQ(folder.Read("x.log"), "kept");
}

TEST_F(LogFile, KeepsTheLinesOfEightThreadsWhole) {
    smart_ptr<I_LogFile> const log = CreateLogFileInAppFolder("x.log", 0, false);
    auto const lineOf = [](int thread, int line) { return std::to_string(thread) + " says " + std::to_string(line); };
    constexpr int kLines = 200;
    OnEveryThread([&](int thread) {
        for (int line = 0; line < kLines; ++line) *log << (lineOf(thread, line) + '\n').c_str();
    });
    log->Close();

    std::multiset<std::string> expected, found;
    for (int i = 0; i < kThreads * kLines; ++i) expected.insert(lineOf(i / kLines, i % kLines));
    std::istringstream text(Decoded("x.log"));
    for (std::string line; std::getline(text, line, '\r');) found.insert(line);
    EXPECT_EQ(found, expected);
}

TEST_F(LogFile, ClosingDoesNotBlockAThreadThatLogsUnderTheEngineLock) {
    smart_ptr<I_LogFile> const log = CreateLogFileInAppFolder("x.log", 0, false);
    std::jthread closer;
    {
        StEngineLock const engineLock;
        closer = std::jthread([&] { log->Close(); });
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        *log << "last";
    }
    closer.join();
    EXPECT_EQ(Decoded("x.log"), "last");
}

TEST_F(LogFile, GoesToTheUsersLogFolderFromAnyThread) {
    ScopedEnvironment const home("HOME", folder.path());
    OnEveryThread([](int thread) {
        smart_ptr<I_LogFile> const log = CreateZMTLogFile("App", String().addInt(thread), 0, false);
        (*log << thread).Close();
    });
    EXPECT_EQ(Decoded("Library/Logs/App/klogs/7"), "7");
    EXPECT_EQ(Utf8(pgZMTLogsFolderLocation->get_Path()), folder / "Library/Logs/App/klogs/");
}

TEST_F(LogFile, FallsBackToTheApplicationsFolderWithoutAUsableHome) {
    for (std::string const& path : {std::string(), folder / "missing"}) {
        ScopedEnvironment const home("HOME", path);
        smart_ptr<I_LogFile> const log = CreateZMTLogFile("App", "x.log", 0, false);
        (*log << path.c_str()).Close();
        EXPECT_EQ(Decoded("klogs/x.log"), path);
    }
}

}  // namespace
}  // namespace qmx::test
