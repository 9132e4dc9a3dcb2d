#include "QMX/publ/Base/AspectHost.h"

#include "QMX/publ/Base/xException.h"

namespace qmx {

AspectHost_imp::~AspectHost_imp() {
    for (auto& slot : mSlots) slot.reset();
}

unsigned short AspectHost_imp::get_KnownAspectCount() const { return static_cast<unsigned short>(mSlots.size()); }

smart_ptr<I_Aspect> AspectHost_imp::get_Aspect(unsigned short id) const {
    if (id >= mSlots.size()) throw xAspectError(kErrAspectUnknownSlot);
    return mSlots[id];
}

unsigned short AspectHost_imp::AddAspect(smart_ptr<I_Aspect> aspect) {
    unsigned short const id = aspect->get_AspectID();
    if (id >= mSlots.size()) throw xAspectError(kErrAspectUnknownSlot);
    if (mSlots[id]) throw xAspectError(kErrAspectSlotOccupied);
    mSlots[id] = std::move(aspect);
    return id;
}

void AspectHost_imp::RemoveAspect(unsigned short id) {
    if (id < mSlots.size()) mSlots[id].reset();
}

unsigned short AspectHost_imp::SendMessageToAll(int message, void* data) {
    for (auto const& slot : mSlots) {
        // Held for the call: the handler may remove its own aspect.
        if (smart_ptr<I_Aspect> const aspect = slot) aspect->DispatchMessage(message, data);
    }
    return get_KnownAspectCount();
}

}  // namespace qmx
