#pragma once

// Every thread that uses the engine brackets that use with a start and a stop call. Pairs may nest;
// only the outermost one reaches the engine.

namespace qmx {

/// The engine's own start and stop of a thread. Either may stay null; neither may throw.
extern void (*pKestrimorThreadInitEx)();
extern void (*pKestrimorThreadShutDownEx)();

/// Called by a worker of the pool before each task. It may stay null and must not throw.
extern void (*pKestrimorThread_Synch_GTLS_Vars)();

void KestrimorThreadInit();
/// Does nothing on a thread that was not started.
void KestrimorThreadShutDown();

/// The same for a server's threads, which are marked with `gIsThisKServerThread` in between.
void KestrimorThreadInitForServer();
void KestrimorThreadShutDownForServer();

/// Brackets a scope with `KestrimorThreadInit` and `KestrimorThreadShutDown`.
class StThreadInit {
public:
    StThreadInit() { KestrimorThreadInit(); }
    StThreadInit(StThreadInit const&) = delete;
    StThreadInit& operator=(StThreadInit const&) = delete;
    ~StThreadInit() { KestrimorThreadShutDown(); }
};

}  // namespace qmx
