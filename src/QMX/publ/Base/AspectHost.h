#pragma once

#include <vector>

#include "QMX/publ/Base/I_Unknown.h"
#include "QMX/publ/Base/smart_ptr.h"

namespace qmx {

/// An engine object that sits in a numbered slot of a host and receives its messages.
class I_Aspect : public I_Unknown {
public:
    /// The slot that this aspect occupies.
    virtual unsigned short get_AspectID() const = 0;
    virtual void DispatchMessage(int message, void* data) = 0;
};

/// An object with a fixed number of slots for aspects, numbered from 0.
class I_AspectHost : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_AspectHost;

    /// The number of slots.
    virtual unsigned short get_KnownAspectCount() const = 0;
    /// The aspect in a slot, if any. Throws `xAspectError` when there is no such slot.
    virtual smart_ptr<I_Aspect> get_Aspect(unsigned short id) const = 0;
    /// Puts the aspect into the slot it names and returns that. Throws `xAspectError` when the
    /// slot does not exist or is occupied.
    virtual unsigned short AddAspect(smart_ptr<I_Aspect> aspect) = 0;
    /// Empties a slot; one that does not exist is ignored.
    virtual void RemoveAspect(unsigned short id) = 0;
    /// Hands the message to every aspect in slot order, until one throws. Returns the number of slots.
    virtual unsigned short SendMessageToAll(int message, void* data) = 0;
};

/// The mix-in that implements `I_AspectHost`; list it in `Implements`.
class AspectHost_imp : public I_AspectHost {
public:
    explicit AspectHost_imp(unsigned short count) : mSlots(count) {}
    ~AspectHost_imp() override;

    unsigned short get_KnownAspectCount() const override;
    smart_ptr<I_Aspect> get_Aspect(unsigned short id) const override;
    unsigned short AddAspect(smart_ptr<I_Aspect> aspect) override;
    void RemoveAspect(unsigned short id) override;
    unsigned short SendMessageToAll(int message, void* data) override;

private:
    std::vector<smart_ptr<I_Aspect>> mSlots;
};

}  // namespace qmx
