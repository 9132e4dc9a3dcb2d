/*
 * Funnels the packet interface's number methods into two templates of the derived class, which are
 * bound at compile time through `Self`. The C++ type of the number travels along as the template
 * argument, so a derived class can tell a short from an unsigned short. A reader must therefore
 * use the getter that matches the writer's method.
 */
#pragma once

#include "QMX/publ/Base/I_Packet.h"

namespace qmx::test {

/// Both ends of a link, as far as numbers go: each is passed to `Self::Put`, and comes from `Self::Take<T>`.
template <class Self>
class NumberPacket : public I_PacketSnd, public I_PacketRcv {
public:
    // Put deduces its type from the parameter, so the declared parameter types decide what is
    // stored: PutLong passes an int, and GetLong asks for an int.
    void PutBoolean(bool value) override { self().Put(value); }
    void PutByte(unsigned char value) override { self().Put(value); }
    void PutShort(short value) override { self().Put(value); }
    void PutUShort(unsigned short value) override { self().Put(value); }
    void PutLong(int value) override { self().Put(value); }
    void PutULong(unsigned value) override { self().Put(value); }
    void PutFloat(float value) override { self().Put(value); }
    void PutDouble(double value) override { self().Put(value); }
    void PutLLong(long long value) override { self().Put(value); }
    void PutULLong(unsigned long long value) override { self().Put(value); }

    bool GetBoolean() override { return Next<bool>(); }
    unsigned char GetByte() override { return Next<unsigned char>(); }
    short GetShort() override { return Next<short>(); }
    unsigned short GetUShort() override { return Next<unsigned short>(); }
    int GetLong() override { return Next<int>(); }
    unsigned GetULong() override { return Next<unsigned>(); }
    float GetFloat() override { return Next<float>(); }
    double GetDouble() override { return Next<double>(); }
    long long GetLLong() override { return Next<long long>(); }
    unsigned long long GetULLong() override { return Next<unsigned long long>(); }

private:
    // The cast is valid only when `Self` itself derives from NumberPacket<Self>. A class with
    // private Put and Take, such as MemoryPacket, must also name this base a friend.
    Self& self() { return static_cast<Self&>(*this); }

    template <class T>
    T Next() {
        // The word `template` is needed because the type of self() depends on a parameter; without
        // it, `<` would be read as less-than.
        return self().template Take<T>();
    }
};

}  // namespace qmx::test
