#include "QMX/publ/Threads/ThreadInit.h"

#include "QMX/publ/Threads/ThreadLocals.h"
#include "QMX/publ/Util_classes/Conversions/I_Localizable.h"

namespace qmx {
namespace {

thread_local unsigned tlsInitCounter = 0;

}  // namespace

void (*pKestrimorThreadInitEx)() = nullptr;
void (*pKestrimorThreadShutDownEx)() = nullptr;
void (*pKestrimorThread_Synch_GTLS_Vars)() = nullptr;

void KestrimorThreadInit() {
    if (++tlsInitCounter == 1 && pKestrimorThreadInitEx) pKestrimorThreadInitEx();
}

void KestrimorThreadShutDown() {
    // Counted down last, so that a pair of calls inside the engine's hook is a nested one.
    if (tlsInitCounter == 1) {
        if (pKestrimorThreadShutDownEx) pKestrimorThreadShutDownEx();
        tlsSysLocalizable.SafeRelease();
    }
    if (tlsInitCounter > 0) --tlsInitCounter;
}

void KestrimorThreadInitForServer() {
    KestrimorThreadInit();
    gIsThisKServerThread.set_value(true);
}

void KestrimorThreadShutDownForServer() {
    gIsThisKServerThread.set_value(false);
    KestrimorThreadShutDown();
}

}  // namespace qmx
