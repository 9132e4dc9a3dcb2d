#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "QMX/publ/Base/I_Serializable.h"
#include "QMX/publ/Values/Binaries/I_ValueBinary.h"
#include "QMX/publ/Values/Containers/Value_Array.h"
#include "QMX/publ/Values/Containers/Value_Variant.h"
#include "QMX/publ/Values/toValue.h"
#include "tests/support/qmx/MemoryPacket.h"
#include "tests/support/qmx/values.h"

// Values of variable size, and the forms that any value takes.

namespace qmx::test {

inline I_Value_Ptr Long(int number) { return toValue_long(number); }

inline I_Value_Ptr Text(String const& text) { return toValue_string(text); }

inline void PutBytes(I_Value_Ptr const& value, std::string_view bytes) {
    query<I_ValueBinary>(value)->put_Data(reinterpret_cast<unsigned char const*>(bytes.data()), bytes.size());
}

/// A nullable binary value that the bytes fill.
inline I_Value_Ptr Binary(std::string_view bytes, unsigned type = kTypeVarBinary) {
    I_Value_Ptr value = NullValue(type);
    value->put_Allocated(bytes.size());
    PutBytes(value, bytes);
    return value;
}

inline I_Value_Ptr VariantOf(I_Value_Ptr const& held) {
    auto variant = make_smart<Value_Variant_null>(nullptr);
    variant->put_VariantValue(held);
    return variant;
}

/// An empty holder stands for a NULL item.
inline smart_ptr<Value_Array> ArrayOf(unsigned itemsType, std::initializer_list<I_Value_Ptr> items) {
    auto array = make_smart<Value_Array_null>(itemsType, static_cast<unsigned>(items.size()), nullptr);
    array->put_IsNull(false);
    unsigned index = 0;
    for (I_Value_Ptr const& item : items) array->put_ValueAt(++index, item);
    return array;
}

inline std::string Stored(I_Value_Ptr const& value) { return {value->begin(), value->end()}; }

inline std::string KeyOf(I_Value_Ptr const& value, bool swapBytes = false) {
    std::string key(value->get_ByteLengthForIndex(), '?');
    value->CopyToIndex(key.data(), swapBytes);
    return key;
}

inline std::string FlatFormOf(I_Value_Ptr const& value) {
    std::string form(value->get_BinaryRepresentationByteLength(), '?');
    value->ToBinaryRepresentation(form.data());
    return form;
}

/// A number as the stored forms hold it.
inline std::string Word(unsigned number) { return {reinterpret_cast<char const*>(&number), sizeof number}; }

inline void Send(I_Value_Ptr const& value, MemoryPacket& packet) { query<I_Serializable>(value)->To(&packet, false); }

inline void Receive(I_Value_Ptr const& value, MemoryPacket& packet) {
    query<I_Serializable>(value)->From(&packet, false);
}

/// Sends `from` into `to`, which must take all that was sent.
inline void Transfer(I_Value_Ptr const& from, I_Value_Ptr const& to, MemoryPacket packet = {}) {
    Send(from, packet);
    Receive(to, packet);
    EXPECT_TRUE(packet.items.empty());
}

inline int Sign(int order) { return (order > 0) - (order < 0); }

}  // namespace qmx::test
