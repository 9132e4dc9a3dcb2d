// Starting the runtime beside starting CPython, each in a fresh process.

#include <Python.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include "bench/comparison.h"
#include "quor/core/module/quor_init.h"

namespace {

/// Times `start` in a child process, from the word to go, which it is waiting for, until its answer.
template <bool (*Start)()>
void in_fresh_process(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        int channel[2];
        if (socketpair(AF_UNIX, SOCK_STREAM, 0, channel) != 0) return state.SkipWithError("socketpair failed");
        bool started = false;
        pid_t const child = fork();
        if (child == 0) {
            started = write(channel[1], &started, 1) == 1 && read(channel[1], &started, 1) == 1 && Start();
            _exit(write(channel[1], &started, 1) == 1 ? 0 : 1);
        }
        close(channel[1]);
        bool const ready = read(channel[0], &started, 1) == 1;

        state.ResumeTiming();
        bool const answered = ready && write(channel[0], &started, 1) == 1 && read(channel[0], &started, 1) == 1;
        state.PauseTiming();

        close(channel[0]);
        waitpid(child, nullptr, 0);
        if (!answered || !started) return state.SkipWithError("the start failed");
        state.ResumeTiming();
    }
}

bool start_python() {
    Py_Initialize();
    return Py_IsInitialized();
}

bench::Comparison const startup("quor_init", 0.5, in_fresh_process<quor_init>, in_fresh_process<start_python>);

}  // namespace
