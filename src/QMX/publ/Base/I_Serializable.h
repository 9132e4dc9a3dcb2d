#pragma once

#include "QMX/publ/Base/I_Unknown.h"

namespace qmx {

class I_PacketRcv;
class I_PacketSnd;

/// An object that travels between client and server. `From` takes back exactly the items that `To`
/// put in, in the same order. `block` is the engine's flag, handed on unchanged to nested objects.
class I_Serializable : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_Serializable;

    virtual void From(I_PacketRcv* packet, bool block) = 0;
    virtual void To(I_PacketSnd* packet, bool block) const = 0;
};

}  // namespace qmx
