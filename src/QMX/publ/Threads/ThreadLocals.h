#pragma once

#include <memory>
#include <utility>

#include "QMX/publ/Threads/ObjectPool.h"

// The foundation's per-thread state. The variable classes get one value for each thread by being
// declared `thread_local`. They have no destructors, so they stay usable while a thread or the
// process is ending.

namespace qmx {

class I_Localizable;

/// A thread's plain value; zero until the thread sets it.
template <class T>
class TLS_Var {
public:
    T get_value() const { return mValue; }

protected:
    T mValue{};
};

template <class T>
class TLS_SimpleType_Var : public TLS_Var<T> {
public:
    void set_value(T value) { this->mValue = value; }
    /// Back to zero.
    void SafeRelease() { set_value(T{}); }
};

/// The object that a thread has taken from a pool, if any.
template <class T>
class TLS_Pooled_Var : public TLS_Var<PooledObjectHolder<T>*> {
public:
    using Holder = std::unique_ptr<PooledObjectHolder<T>>;

    /// Keeps the holder in place of the present one, whose object goes back to its pool.
    void set_value(Holder holder) { Holder const previous(std::exchange(this->mValue, holder.release())); }
    /// Checks the thread's object back in.
    void SafeRelease() { set_value(nullptr); }
};

using ThreadFlag = TLS_SimpleType_Var<bool>;

/// Set by the host on its kernel's threads.
extern thread_local constinit ThreadFlag gIsThisKKernelThread;
/// Set between `KestrimorThreadInitForServer` and `KestrimorThreadShutDownForServer`.
extern thread_local constinit ThreadFlag gIsThisKServerThread;
/// Set by the host on threads that run diagnostics, which never take the engine lock.
extern thread_local constinit ThreadFlag gIsThisDiagnoseMTThread;
/// Set while the thread holds the engine lock through a `StEngineLock`.
extern thread_local constinit ThreadFlag gIsGlobalLockTaken;

/// The thread's localizable object: set by the engine, released by the last `KestrimorThreadShutDown`.
extern thread_local constinit TLS_Pooled_Var<I_Localizable> tlsSysLocalizable;

}  // namespace qmx
