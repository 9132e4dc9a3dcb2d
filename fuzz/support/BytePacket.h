#pragma once

#include <string>

#include "QMX/publ/Util_classes/Strings/String.h"
#include "tests/support/qmx/NumberPacket.h"

namespace fuzz {

/// Both ends of a link whose items are plain bytes in machine order, so that any bytes are a packet.
class BytePacket final : public qmx::test::NumberPacket<BytePacket> {
public:
    /// Thrown for an item that the bytes do not hold.
    struct Ended {};

    BytePacket(std::string_view bytes, qmx::I_Converter* converter, bool singleByte)
        : mBytes(bytes), mConverter(converter), mSingleByte(singleByte) {}

    /// What has not been taken yet.
    std::string_view rest() const { return std::string_view(mBytes).substr(mTaken); }

    qmx::I_Converter* get_Converter() const override { return mConverter; }
    bool get_IsSingleByte() const override { return mSingleByte; }
    void put_ValueCount(unsigned short) override {}
    unsigned get_ValueCount() const override { return 0; }

    void PutData(void const* data, unsigned size) override { mBytes.append(static_cast<char const*>(data), size); }

    void PutString(qmx::String const& value) override {
        PutULong(value.length());
        for (qmx::UChar const unit : value) Put(unit);
    }

    void GetData(void* data, unsigned size) override {
        if (size > rest().size()) throw Ended();
        mTaken += rest().copy(static_cast<char*>(data), size);
    }

    bool GetBoolean() override { return GetByte() != 0; }

    void GetString(qmx::String& value) override {
        value.clear();
        for (unsigned units = GetULong(); units > 0; --units) value += Take<qmx::UChar>();
    }

private:
    friend NumberPacket;

    void Put(auto value) { PutData(&value, sizeof value); }

    template <class T>
    T Take() {
        T value;
        GetData(&value, sizeof value);
        return value;
    }

    std::string mBytes;
    size_t mTaken = 0;
    qmx::I_Converter* mConverter;
    bool mSingleByte;
};

}  // namespace fuzz
