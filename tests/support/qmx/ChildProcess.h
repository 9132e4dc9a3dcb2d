#pragma once

#include <sys/types.h>

#include <cstdio>
#include <string>
#include <vector>

namespace qmx::test {

/// Another program, whose standard output the test reads. It runs in the locale C.UTF-8, whatever the test's own, and
/// is killed at the end of the scope, or with the test.
class ChildProcess {
public:
    /// The first word is the program, searched for in PATH.
    explicit ChildProcess(std::vector<std::string> command);
    ChildProcess(ChildProcess const&) = delete;
    ChildProcess& operator=(ChildProcess const&) = delete;
    ~ChildProcess();

    /// Waits for the next line and returns it without its line feed; empty once the output has ended.
    std::string ReadLine();
    std::string ReadToEnd();

    /// Waits for the program to end and returns its exit status; -1 when a signal ended it.
    int Wait();
    void Kill();

private:
    std::string ReadUntil(int end);

    pid_t mProcess;
    std::FILE* mOutput;
};

/// The command that runs `script` in the system's Python, with `arguments` as `sys.argv[1:]`.
std::vector<std::string> Python(std::string const& script, std::vector<std::string> arguments = {});

/// Runs a command to its end and returns its output. The test fails unless the exit status is 0.
std::string OutputOf(std::vector<std::string> const& command);

}  // namespace qmx::test
