#pragma once

#include "QMX/publ/Values/Binaries/Value_Raw.h"
#include "QMX/publ/Values/TypeFacts.h"

namespace qmx {

class I_Database;

/// What variants and arrays share: they are binary values whose bytes hold the flat forms of other values.
/// Such bytes mean nothing once cut, so the buffer always takes the size of what is stored.
class Value_Container : public Value_Raw_imp {
public:
    /// Flat forms do not tell 8-bit text from UTF-16, so a container keeps all its text of one kind: UTF-16, unless
    /// a client that gets 8-bit text from its server says otherwise before anything is stored. The server converts only
    /// the container's own text; that of containers inside it is always UTF-16.
    bool get_SingleByteStrings() const { return mSingleByteStrings; }
    void put_SingleByteStrings(bool singleByte) { mSingleByteStrings = singleByte; }

    void CopyFromIndex(void const* key, bool swapBytes) override;
    void put_Data(unsigned char const* data, unsigned int length) override;

protected:
    /// The order of whole keys, their length prefixes included. It is the index's own and means nothing else.
    int CompareBytes(std::string_view left, std::string_view right) const override;

    /// Takes the buffer as it is.
    void Adopt(ByteBuffer bytes) override;

    /// An empty value that can read the flat form of a type; none when the factory does not know the type.
    I_Value_Ptr MakeReader(unsigned int type, bool nullable, I_Database* database) const;
    /// Whether the bytes of another container of this type can be taken as they are.
    bool SharesTextKind(I_Value const& other) const;
    /// The value itself, or a copy when its text is not of the kind that this container holds.
    Const_I_Value_Ptr InOwnTextKind(Const_I_Value_Ptr value) const;

private:
    bool mSingleByteStrings = false;
};

/// Whether a container's UTF-16 text of that type is exchanged in the encoding of the packet's converter. JSON stays
/// as it is, unless the peer works with 8-bit text.
template <class Packet>
bool ConvertsText(unsigned int type, Packet const& packet) {
    return packet.get_Converter() && IsTextType(type) && (type != kTypeJSON || packet.get_IsSingleByte());
}

}  // namespace qmx
