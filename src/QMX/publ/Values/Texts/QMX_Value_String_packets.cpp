/*
 * Moves a text value through a packet in both directions. Sending picks among the stored bytes as
 * they are, UTF-16 narrowed to 8-bit text, and wide text run through the packet's converter.
 * Receiving reads the count, the flag and the bytes in the order in which they were put, then
 * stores them by the flag and by whether the value is remote. Both directions choose the converter
 * for wide text through one helper, so a change to its rule affects both.
 */
#include "QMX/publ/Base/I_Packet.h"
#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Values/Buffers/ScratchBuffer.h"
#include "QMX/publ/Values/Texts/QMX_Value_String.h"
#include "QMX/publ/Values/Texts/TextViews.h"

// A text travels as its number of bytes and, unless that is 0, a single-byte flag and the bytes.

namespace qmx {
namespace {

/// The place that the error for a failed conversion names. It is part of the message and does not follow edits here.
struct ReportedPlace {
    char const* function;
    unsigned int line;
};

constexpr ReportedPlace kReceiving{"From_OnServerSide_U", 1666};
constexpr ReportedPlace kSending{"To_OnServerSide_U", 1806};

// A status above `kConversionDone` throws; that one and lower ones pass.
void CheckConversion(int status, ReportedPlace place) {
    if (status > kConversionDone) ThrowInternalError(kErrInternal, "QMX_Value_String", place.function, place.line);
}

void PutText(I_PacketSnd* packet, std::string_view bytes, bool singleByte) {
    auto const size = static_cast<unsigned int>(bytes.size());
    packet->PutULong(size);
    if (size == 0) return;
    packet->PutBoolean(singleByte);
    packet->PutData(bytes.data(), size);
}

/// The converter for UTF-16 text. An 8-bit peer has one for its 8-bit text alone.
template <class Packet>
I_Converter const* WideTextConverter(Packet const& packet) {
    return packet.get_IsSingleByte() ? nullptr : packet.get_Converter();
}

}  // namespace

void Value_string::To(I_PacketSnd* packet, bool) const { Send(packet, mLocalizable->get_IOConverter()); }

void Value_string::Send(I_PacketSnd* packet, I_Converter* converter) const {
    StCountedValue const counted(packet);
    if (mBuffer.view().empty() || get_IsSingleByte()) return PutText(packet, mBuffer.view(), get_IsSingleByte());
    // A remote value is not narrowed even for an 8-bit peer: its UTF-16 bytes then go out
    // unconverted, with the flag false.
    if (get_IsRemote() || !packet->get_IsSingleByte()) return SendWideText(packet);

    if (!converter) converter = packet->get_Converter();
    UStringView const text = mBuffer.units();
    // Room for the worst case: 10 units at 3 bytes each take 30. The product is clamped because
    // the conversion takes its capacity as an `int`.
    int const capacity = ClampedCount(text.size() * (converter ? converter->get_MaxCharSize() : kWidestCharSize));
    ScratchBuffer narrow(static_cast<std::uint64_t>(capacity));
    char* const last =
        mLocalizable->ConvertFromUnicode(text.data(), ClampedCount(text.size()), narrow.data(), capacity, converter);
    PutText(packet, {narrow.data(), last}, true);
}

void Value_string::SendWideText(I_PacketSnd* packet) const {
    I_Converter const* const converter = WideTextConverter(*packet);
    if (!converter) return PutText(packet, mBuffer.view(), false);

    UStringView const text = mBuffer.units();
    int const capacity = ClampedCount(text.size() * converter->get_MaxCharSize());
    ScratchBuffer converted(static_cast<std::uint64_t>(capacity));
    int status = kConversionDone;
    int const written =
        converter->FromUnicode(converted.data(), capacity, text.data(), ClampedCount(text.size()), status);
    CheckConversion(status, kSending);
    // The clamp keeps a negative count from becoming a huge size and the view from reaching past
    // the scratch buffer. The flag stays false although the bytes were converted: it means wide
    // text, not raw UTF-16.
    PutText(packet, {converted.data(), static_cast<std::size_t>(std::clamp(written, 0, capacity))}, false);
}

void Value_string::From(I_PacketRcv* packet, bool) { Receive(packet, mLocalizable->get_IOConverter()); }

void Value_string::Receive(I_PacketRcv* packet, I_Converter* converter) {
    unsigned int const size = packet->GetULong();
    if (size == 0) {
        StoreEmptyText();
        // No flag follows a count of 0, so a remote value takes its encoding from the packet.
        if (get_IsRemote()) put_IsSingleByte(packet->get_IsSingleByte());
        return;
    }

    bool const isSingleByte = packet->GetBoolean();
    ScratchBuffer received(size);
    packet->GetData(received.data(), size);
    std::string_view const bytes(received.data(), size);

    if (!isSingleByte) {
        ReceiveWideText(bytes, WideTextConverter(*packet));
    } else if (get_IsRemote()) {
        mBuffer.Reserve(size);
        mBuffer.Store(bytes, true);
    } else {
        // Allows one UTF-16 unit for each byte, so 10 received bytes reserve 20.
        mBuffer.Reserve(std::uint64_t{size} * sizeof(UChar));
        DecodeText(bytes, converter ? converter : packet->get_Converter());
    }
}

void Value_string::ReceiveWideText(std::string_view bytes, I_Converter const* converter) {
    if (!converter) {
        mBuffer.Reserve(bytes.size());
        return mBuffer.Store(bytes, false);
    }
    mBuffer.Reserve(std::uint64_t{bytes.size()} * sizeof(UChar));
    // `Write` sets the new end only after the lambda returns, and the check inside may throw.
    // Emptying the text first means that a failure leaves no old length over half-written units.
    mBuffer.EndAt(0);
    mBuffer.Write([&](UChar* buffer, unsigned int room) {
        int status = kConversionDone;
        int const length =
            converter->ToUnicode(buffer, ClampedCount(room), bytes.data(), TextLength(bytes.size()), status);
        CheckConversion(status, kReceiving);
        return buffer + std::max(length, 0);
    });
}

}  // namespace qmx
