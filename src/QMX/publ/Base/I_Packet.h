#pragma once

namespace qmx {

class I_Converter;
class String;

/// An outgoing packet of the client/server link. The engine implements and owns it.
class I_PacketSnd {
public:
    virtual ~I_PacketSnd() = default;

    /// The converter for text sent to the peer; null when text goes unconverted.
    virtual I_Converter* get_Converter() const = 0;
    /// Whether the peer takes 8-bit text.
    virtual bool get_IsSingleByte() const = 0;

    /// The number of values written so far; see `StCountedValue`.
    virtual void put_ValueCount(unsigned short count) = 0;
    virtual unsigned get_ValueCount() const = 0;

    virtual void PutData(void const* data, unsigned size) = 0;
    virtual void PutBoolean(bool value) = 0;
    virtual void PutByte(unsigned char value) = 0;
    virtual void PutShort(short value) = 0;
    virtual void PutUShort(unsigned short value) = 0;
    virtual void PutLong(int value) = 0;
    virtual void PutULong(unsigned value) = 0;
    virtual void PutFloat(float value) = 0;
    virtual void PutDouble(double value) = 0;
    virtual void PutLLong(long long value) = 0;
    virtual void PutULLong(unsigned long long value) = 0;
    virtual void PutString(String const& value) = 0;
};

/// An incoming packet: each `Get` takes the next item. The engine implements and owns it.
class I_PacketRcv {
public:
    virtual ~I_PacketRcv() = default;

    /// The converter for text from the peer; null when text comes unconverted.
    virtual I_Converter* get_Converter() const = 0;
    /// Whether the peer sends 8-bit text.
    virtual bool get_IsSingleByte() const = 0;

    virtual void GetData(void* data, unsigned size) = 0;
    virtual bool GetBoolean() = 0;
    virtual unsigned char GetByte() = 0;
    virtual short GetShort() = 0;
    virtual unsigned short GetUShort() = 0;
    virtual int GetLong() = 0;
    virtual unsigned GetULong() = 0;
    virtual float GetFloat() = 0;
    virtual double GetDouble() = 0;
    virtual long long GetLLong() = 0;
    virtual unsigned long long GetULLong() = 0;
    virtual void GetString(String& value) = 0;
};

/// Makes everything that is put into a packet during its life count as one value, also when the
/// writing throws. Every writer of a variable-length item holds one.
class StCountedValue {
public:
    explicit StCountedValue(I_PacketSnd* packet) : mPacket(packet), mCountBefore(packet->get_ValueCount()) {}
    StCountedValue(StCountedValue const&) = delete;
    StCountedValue& operator=(StCountedValue const&) = delete;
    ~StCountedValue() { mPacket->put_ValueCount(static_cast<unsigned short>(mCountBefore + 1)); }

private:
    I_PacketSnd* mPacket;
    unsigned mCountBefore;
};

}  // namespace qmx
