// Packets of values and sets. The first byte is the type of the value, or 0 for a row set, and the second holds the
// `Options`. What was received is sent as a packet that is taken whole and then sent the same.

#include <new>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Sets/RowSet.h"
#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/QMX_Value_Factory.h"
#include "fuzz/support/BytePacket.h"
#include "fuzz/support/target.h"
#include "fuzz/support/values.h"
#include "tests/support/qmx/FakeEnumType.h"

using namespace qmx;

namespace fuzz {
namespace {

enum Options : uint8_t { kNullable = 1, kRemote = 2, kWithConverter = 4, kSingleByte = 8 };

BytePacket packet_of(std::string_view bytes, uint8_t options) {
    return {bytes, options & kWithConverter ? GetConverter_UTF8() : nullptr, (options & kSingleByte) != 0};
}

/// Null for a type that has no values.
I_Value_Ptr new_value(unsigned type, uint8_t options) {
    unsigned short const flags = options & kNullable ? kNullableValueFlag : 0;
    if (type == kTypeEnum8 || type == kTypeEnum16) {
        std::vector<String> const names{"red", "green"};
        auto const colors = make_smart<test::FakeEnumType>(names, type == kTypeEnum8 ? UINT8_MAX : UINT16_MAX);
        return internal::CreateValue_Enum(colors, flags, options & kRemote);
    }
    if (type == kTypeCompound) {
        auto const members = make_smart<ArrayOfSmartPtrs<I_Value_Ptr>>();
        for (unsigned const member : {kTypeLong, kTypeString}) members->AddItem(new_value(member, options));
        return CreateValueCompound(members);
    }
    return internal::CreateValue(type, flags, nullptr, nullptr, options & kRemote);
}

/// False when the packet is refused. Room for a length that it announces is reserved, untouched, before the bytes
/// are asked for, so that may fail first.
bool receive(I_Serializable& object, BytePacket packet) {
    return succeeds<BytePacket::Ended, xException, std::bad_alloc>([&] { object.From(&packet, false); });
}

/// Sends the object and receives it again in its place. Returns the packet's bytes.
std::string pass_through(I_Serializable& object, uint8_t options) {
    BytePacket packet = packet_of({}, options);
    object.To(&packet, false);
    std::string const sent(packet.rest());
    object.From(&packet, false);
    require(packet.rest().empty());
    return sent;
}

void check_value(I_Value const& value, std::string_view bytes, uint8_t options) {
    I_Serializable& serializable = *query<I_Serializable>(&value);
    bool const received = receive(serializable, packet_of(bytes, options));
    // A refused packet leaves a value that is safe to use, too.
    bool const sound = succeeds<xException>([&] { examine(value); });
    if (!received || !sound) return;

    // The first passage may still change text, by the conversions of the link.
    pass_through(serializable, options);
    std::string const sent = pass_through(serializable, options);
    require(pass_through(serializable, options) == sent);
}

void check_set(std::string_view bytes) {
    // The size after the kind is reserved with `new`, whose failure a sanitizer does not let the program survive.
    constexpr unsigned kLargestSize = 1 << 20;
    if (bytes.size() >= 2 * sizeof(unsigned) && LoadULong(&bytes[sizeof(unsigned)]) > kLargestSize) return;

    auto const rows = make_smart<RowSet>();
    if (!receive(*rows, packet_of(bytes, 0)) || !rows->get_Set()) return require(rows->get_IsEmpty());

    unsigned count = 0;
    smart_ptr<I_SetIterator> const iterator = rows->MakeNewIterator();
    for (bool more = iterator->First(); more; more = iterator->Next(), ++count) require(rows->Include(**iterator));
    require(count == rows->get_Count());

    smart_ptr<I_Set> const first = rows->get_Set();
    pass_through(*rows, 0);
    require(rows->IsEqual(first));
    smart_ptr<I_Set> const common = first->Intersection(rows->get_Set());
    require((common ? common->get_Count() : 0) == count);
}

}  // namespace

void run(std::string_view input) {
    unsigned const type = take_byte(input);
    uint8_t const options = take_byte(input);
    if (type == kTypeEmpty) return check_set(input);
    if (I_Value_Ptr const value = new_value(type, options)) check_value(*value, input, options);
}

}  // namespace fuzz
