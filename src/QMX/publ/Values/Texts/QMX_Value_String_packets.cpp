#include "QMX/publ/Base/I_Packet.h"
#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Values/Buffers/ScratchBuffer.h"
#include "QMX/publ/Values/Texts/QMX_Value_String.h"
#include "QMX/publ/Values/Texts/TextViews.h"

// A text travels as its number of bytes and, unless that is 0, a single-byte flag and the bytes.

namespace qmx {
namespace {

/// No encoding that a localizable object may fall back on takes more for one UTF-16 unit.
constexpr unsigned int kWidestCharSize = 4;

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

/// The room that `inLength` units can need once converted.
int NarrowCapacity(std::size_t inLength, I_Converter const* inConverter) {
    return ClampedCount(inLength * (inConverter ? inConverter->get_MaxCharSize() : kWidestCharSize));
}

}  // namespace

void Value_string::To(I_PacketSnd* inPacket, bool) const {
    StCountedValue const counted(inPacket);
    if (get_IsRemote())
        To_OnClientSide(inPacket);
    else
        To_OnServerSide(inPacket);
}

void Value_string::To_OnClientSide(I_PacketSnd* inPacket) const { PutText(inPacket, Datum(), mIsSingleByte); }

void Value_string::To_OnServerSide(I_PacketSnd* inPacket) const {
    if (Datum().empty() || mIsSingleByte) return PutText(inPacket, Datum(), mIsSingleByte);
    if (!inPacket->get_IsSingleByte()) return To_OnServerSide_U(inPacket, get_ByteLength());

    I_Converter* converter = mLocalizable->get_IOConverter();
    if (!converter) converter = inPacket->get_Converter();
    int const capacity = NarrowCapacity(get_Length(), converter);
    ScratchBuffer narrow(static_cast<std::uint64_t>(capacity));
    char* const last =
        mLocalizable->ConvertFromUnicode(Units(), ClampedCount(get_Length()), narrow.data(), capacity, converter);
    PutText(inPacket, {narrow.data(), last}, true);
}

void Value_string::To_OnServerSide_U(I_PacketSnd* inPacket, unsigned int inBytes) const {
    I_Converter const* const converter = inPacket->get_Converter();
    if (!converter) return PutText(inPacket, {begin(), inBytes}, false);

    std::size_t const length = inBytes / sizeof(UChar);
    int const capacity = NarrowCapacity(length, converter);
    ScratchBuffer converted(static_cast<std::uint64_t>(capacity));
    int status = kConversionDone;
    int const written = converter->FromUnicode(converted.data(), capacity, Units(), ClampedCount(length), status);
    CheckConversion(status, kSending);
    PutText(inPacket, {converted.data(), static_cast<std::size_t>(std::clamp(written, 0, capacity))}, false);
}

void Value_string::From(I_PacketRcv* inPacket, bool) {
    if (get_IsRemote())
        From_OnClientSide(inPacket);
    else
        From_OnServerSide(inPacket);
}

void Value_string::From_OnClientSide(I_PacketRcv* inPacket) {
    unsigned int const bytes = inPacket->GetULong();
    if (bytes > 0) return ReceiveText(inPacket, bytes, inPacket->GetBoolean());
    StoreEmptyText();
    mIsSingleByte = inPacket->get_IsSingleByte();
}

void Value_string::From_OnServerSide(I_PacketRcv* inPacket) {
    unsigned int const bytes = inPacket->GetULong();
    if (bytes == 0) return StoreEmptyText();
    if (!inPacket->GetBoolean()) return From_OnServerSide_U(inPacket, bytes);

    Reserve(BufferSizeFor(bytes));
    ScratchBuffer narrow(bytes);
    inPacket->GetData(narrow.data(), bytes);
    I_Converter* const own = mLocalizable->get_IOConverter();
    DecodeText({narrow.data(), bytes}, own ? own : inPacket->get_Converter());
}

void Value_string::From_OnServerSide_U(I_PacketRcv* inPacket, unsigned int inBytes) {
    I_Converter const* const converter = inPacket->get_Converter();
    if (!converter) return ReceiveText(inPacket, inBytes, false);

    ScratchBuffer received(inBytes);
    inPacket->GetData(received.data(), inBytes);
    ByteBuffer text(BufferSizeFor(inBytes));
    int status = kConversionDone;
    int const length = converter->ToUnicode(reinterpret_cast<UChar*>(text.begin()), ClampedCount(inBytes),
                                            received.data(), ClampedCount(inBytes), status);
    CheckConversion(status, kReceiving);

    text.Resize(static_cast<std::size_t>(std::max(length, 0)) * sizeof(UChar));
    Reserve(text.size() + sizeof(UChar));
    CopyText(text.view(), false);
}

void Value_string::ReceiveText(I_PacketRcv* inPacket, unsigned int inBytes, bool inSingleByte) {
    Reserve(std::uint64_t{inBytes} + sizeof(UChar));
    mIsSingleByte = inSingleByte;
    EndTextAt(0);
    inPacket->GetData(begin(), inBytes);
    EndTextAt(inBytes - inBytes % CharSize());
}

}  // namespace qmx
