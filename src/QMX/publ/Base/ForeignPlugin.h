#pragma once

#include "QMX/publ/Base/I_Unknown.h"

namespace qmx {

/// Lets a host hang its own data on a foundation object and learn when the object dies.
class I_ForeignPlugin : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_ForeignPlugin;
    using Finalizer = void (*)(I_ForeignPlugin*);

    /// The host's data; the object never looks into it.
    virtual void* get_Xtra() const = 0;
    virtual void put_Xtra(void* xtra) = 0;

    /// The place where the host keeps its pointer to this object; null is written there at its death.
    virtual void** get_BackRef() const = 0;
    virtual void put_BackRef(void** backRef) = 0;

    /// Called once at the object's death, after the back reference was cleared. It may read the
    /// extra data but must not take a reference. What it throws is dropped.
    virtual void put_Finalize(Finalizer finalizer) = 0;
};

/// The mix-in that implements `I_ForeignPlugin`; list it in `Implements`.
class ForeignPlugin_imp : public I_ForeignPlugin {
public:
    ForeignPlugin_imp() = default;
    /// The host's data belongs to one object: copying carries none of it over.
    ForeignPlugin_imp(ForeignPlugin_imp const&) noexcept : I_ForeignPlugin() {}
    ForeignPlugin_imp& operator=(ForeignPlugin_imp const&) noexcept { return *this; }
    ~ForeignPlugin_imp() override;

    void* get_Xtra() const override { return mXtra; }
    void put_Xtra(void* xtra) override { mXtra = xtra; }
    void** get_BackRef() const override { return mBackRef; }
    void put_BackRef(void** backRef) override { mBackRef = backRef; }
    void put_Finalize(Finalizer finalizer) override { mFinalizer = finalizer; }

private:
    void** mBackRef = nullptr;
    void* mXtra = nullptr;
    Finalizer mFinalizer = nullptr;
};

}  // namespace qmx
