#pragma once

#include <atomic>
#include <memory>
#include <mutex>

namespace qmx {

/// The base of a class `T` with one instance in the process, made on first use from any thread.
template <class T>
class Singleton {
public:
    Singleton(Singleton const&) = delete;
    Singleton& operator=(Singleton const&) = delete;

    static T& Instance() {
        return *GetSingletonPtrHelper([] { return new T; });
    }

    /// Destroys the instance, which nobody may be using. The next use makes a new one.
    static void CleanUp() {
        std::lock_guard const lock(sMutex);
        std::unique_ptr<T> const instance(sInstance.exchange(nullptr));
    }

protected:
    Singleton() = default;
    ~Singleton() { sInstance = nullptr; }

    /// The instance; when there is none, the new object that `create` returns.
    template <class Creator>
    static T* GetSingletonPtrHelper(Creator create) {
        if (T* instance = sInstance) return instance;
        std::lock_guard const lock(sMutex);
        if (!sInstance) sInstance = create();
        return sInstance;
    }

private:
    static inline std::atomic<T*> sInstance{nullptr};
    static inline std::mutex sMutex;
};

/// A singleton whose instance lives until the process ends.
template <class T>
class SingletonEternal : public Singleton<T> {
public:
    static void CleanUp() = delete;

protected:
    SingletonEternal() = default;
    ~SingletonEternal() = default;
};

}  // namespace qmx
