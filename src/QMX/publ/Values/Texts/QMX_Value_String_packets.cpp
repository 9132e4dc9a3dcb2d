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

void CheckConversion(int inStatus, ReportedPlace inPlace) {
    if (inStatus > kConversionDone)
        ThrowInternalError(kErrInternal, "QMX_Value_String", inPlace.function, inPlace.line);
}

void PutText(I_PacketSnd* inPacket, std::string_view inBytes, bool inSingleByte) {
    auto const size = static_cast<unsigned int>(inBytes.size());
    inPacket->PutULong(size);
    if (size == 0) return;
    inPacket->PutBoolean(inSingleByte);
    inPacket->PutData(inBytes.data(), size);
}

/// The converter for UTF-16 text. An 8-bit peer has one for its 8-bit text alone.
template <class Packet>
I_Converter const* WideTextConverter(Packet const& inPacket) {
    return inPacket.get_IsSingleByte() ? nullptr : inPacket.get_Converter();
}

}  // namespace

void Value_string::To(I_PacketSnd* inPacket, bool) const { Send(inPacket, mLocalizable->get_IOConverter()); }

void Value_string::Send(I_PacketSnd* inPacket, I_Converter* inConverter) const {
    StCountedValue const counted(inPacket);
    if (mBuffer.view().empty() || get_IsSingleByte()) return PutText(inPacket, mBuffer.view(), get_IsSingleByte());
    if (get_IsRemote() || !inPacket->get_IsSingleByte()) return SendWideText(inPacket);

    if (!inConverter) inConverter = inPacket->get_Converter();
    UStringView const text = mBuffer.units();
    int const capacity = ClampedCount(text.size() * (inConverter ? inConverter->get_MaxCharSize() : kWidestCharSize));
    ScratchBuffer narrow(static_cast<std::uint64_t>(capacity));
    char* const last =
        mLocalizable->ConvertFromUnicode(text.data(), ClampedCount(text.size()), narrow.data(), capacity, inConverter);
    PutText(inPacket, {narrow.data(), last}, true);
}

void Value_string::SendWideText(I_PacketSnd* inPacket) const {
    I_Converter const* const converter = WideTextConverter(*inPacket);
    if (!converter) return PutText(inPacket, mBuffer.view(), false);

    UStringView const text = mBuffer.units();
    int const capacity = ClampedCount(text.size() * converter->get_MaxCharSize());
    ScratchBuffer converted(static_cast<std::uint64_t>(capacity));
    int status = kConversionDone;
    int const written =
        converter->FromUnicode(converted.data(), capacity, text.data(), ClampedCount(text.size()), status);
    CheckConversion(status, kSending);
    PutText(inPacket, {converted.data(), static_cast<std::size_t>(std::clamp(written, 0, capacity))}, false);
}

void Value_string::From(I_PacketRcv* inPacket, bool) { Receive(inPacket, mLocalizable->get_IOConverter()); }

void Value_string::Receive(I_PacketRcv* inPacket, I_Converter* inConverter) {
    unsigned int const size = inPacket->GetULong();
    if (size == 0) {
        StoreEmptyText();
        if (get_IsRemote()) put_IsSingleByte(inPacket->get_IsSingleByte());
        return;
    }

    bool const isSingleByte = inPacket->GetBoolean();
    ScratchBuffer received(size);
    inPacket->GetData(received.data(), size);
    std::string_view const bytes(received.data(), size);

    if (!isSingleByte) {
        ReceiveWideText(bytes, WideTextConverter(*inPacket));
    } else if (get_IsRemote()) {
        mBuffer.Reserve(size);
        mBuffer.Store(bytes, true);
    } else {
        mBuffer.Reserve(std::uint64_t{size} * sizeof(UChar));
        DecodeText(bytes, inConverter ? inConverter : inPacket->get_Converter());
    }
}

void Value_string::ReceiveWideText(std::string_view inBytes, I_Converter const* inConverter) {
    if (!inConverter) {
        mBuffer.Reserve(inBytes.size());
        return mBuffer.Store(inBytes, false);
    }
    mBuffer.Reserve(std::uint64_t{inBytes.size()} * sizeof(UChar));
    mBuffer.EndAt(0);
    mBuffer.Write([&](UChar* outText, unsigned int inRoom) {
        int status = kConversionDone;
        int const length =
            inConverter->ToUnicode(outText, ClampedCount(inRoom), inBytes.data(), ClampedCount(inBytes.size()), status);
        CheckConversion(status, kReceiving);
        return outText + std::max(length, 0);
    });
}

}  // namespace qmx
