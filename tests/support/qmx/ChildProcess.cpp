/*
 * Starts a program with its standard output sent into a pipe and reads that pipe as a C stream.
 * mProcess holds the child's id until Wait collects it and is 0 afterwards, which Kill and the
 * destructor rely on. Read the output before calling Wait, because a child that has filled the
 * pipe blocks until someone reads.
 */
#include "tests/support/qmx/ChildProcess.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <system_error>
#include <utility>

namespace qmx::test {

ChildProcess::ChildProcess(std::vector<std::string> command) {
    std::vector<char*> words;
    for (std::string& word : command) words.push_back(word.data());
    words.push_back(nullptr);

    int ends[2];
    // O_CLOEXEC closes both ends at exec, but the copy that dup2 makes lacks the flag, so the
    // child keeps only its standard output.
    if (::pipe2(ends, O_CLOEXEC) != 0 || (mProcess = ::fork()) < 0) {
        throw std::system_error(errno, std::generic_category(), command.front());
    }
    // A failed exec does not throw in the test; it shows as exit status 127 from Wait.
    if (mProcess == 0) {
        ::prctl(PR_SET_PDEATHSIG, SIGKILL);
        ::dup2(ends[1], STDOUT_FILENO);
        ::setenv("LC_ALL", "C.UTF-8", 1);
        ::execvp(words.front(), words.data());
        ::_exit(127);
    }
    ::close(ends[1]);
    // The parent's write end had to be closed first, or reading would never meet the end of the
    // output.
    mOutput = ::fdopen(ends[0], "r");
}

ChildProcess::~ChildProcess() {
    Kill();
    std::fclose(mOutput);
}

std::string ChildProcess::ReadLine() { return ReadUntil('\n'); }

std::string ChildProcess::ReadToEnd() { return ReadUntil(EOF); }

int ChildProcess::Wait() {
    int status = 0;
    // The id is cleared before waiting, so a second Wait returns -1 and a later Kill cannot signal
    // a process that has reused the id.
    if (mProcess == 0 || ::waitpid(std::exchange(mProcess, 0), &status, 0) < 0) return -1;
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

void ChildProcess::Kill() {
    if (mProcess != 0) ::kill(mProcess, SIGKILL);
    Wait();
}

std::string ChildProcess::ReadUntil(int end) {
    std::string text;
    // `byte` is an int, so that EOF stays distinct from the byte 0xFF; ReadToEnd passes EOF and
    // thus stops at no byte.
    for (int byte; (byte = std::fgetc(mOutput)) != EOF && byte != end;) text += static_cast<char>(byte);
    return text;
}

std::vector<std::string> Python(std::string const& script, std::vector<std::string> arguments) {
    arguments.insert(arguments.begin(), {"/usr/bin/python3", "-u", "-c", script});
    return arguments;
}

std::string OutputOf(std::vector<std::string> const& command) {
    ChildProcess child(command);
    std::string output = child.ReadToEnd();
    EXPECT_EQ(child.Wait(), 0) << testing::PrintToString(command);
    return output;
}

}  // namespace qmx::test
