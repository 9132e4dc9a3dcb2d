#include "QMX/publ/Threads/Notifications/Notification.h"

#include "QMX/publ/Base/I_Packet.h"

namespace qmx {

void Notification::From(I_PacketRcv* packet, bool) {
    Contents received{};
    for (long long& number : received.numbers) number = packet->GetLLong();
    for (String& text : received.texts) packet->GetString(text);
    received.flag = packet->GetBoolean();
    received.code = packet->GetUShort();
    mContents = std::move(received);
}

void Notification::To(I_PacketSnd* packet, bool) const {
    for (long long const number : mContents.numbers) packet->PutLLong(number);
    for (String const& text : mContents.texts) packet->PutString(text);
    packet->PutBoolean(mContents.flag);
    packet->PutUShort(mContents.code);
}

}  // namespace qmx
