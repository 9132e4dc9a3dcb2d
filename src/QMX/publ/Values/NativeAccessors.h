/*
 * Routes each virtual native accessor into one of two private templates, `Put` and `Get`, which
 * cast the object to `Self` and call its `StoreNumber` or `LoadNumber`. Virtual functions cannot
 * be templates, so the overrides for the single types are spelled out here and the value classes
 * write the logic once. Only the C++ type of the argument or result reaches `Self`.
 */
#pragma once

namespace qmx {

/// Serves the eleven pairs of native accessors of `I_Value` from two member templates of `Self`,
/// which befriends this class:
///
///     template <class T> void StoreNumber(T value);
///     template <class T> T LoadNumber() const;
template <class Self, class Base>
class NativeAccessors : public Base {
public:
    using Base::Base;

    void put_Boolean(bool value) override { Put(value); }
    bool get_Boolean() const override { return Get<bool>(); }
    void put_Byte(unsigned char value) override { Put(value); }
    unsigned char get_Byte() const override { return Get<unsigned char>(); }
    void put_Short(short value) override { Put(value); }
    short get_Short() const override { return Get<short>(); }
    void put_UShort(unsigned short value) override { Put(value); }
    unsigned short get_UShort() const override { return Get<unsigned short>(); }
    // Medium and Long both travel as `int`, so `Self` cannot tell them apart.
    void put_Medium(int value) override { Put(value); }
    int get_Medium() const override { return Get<int>(); }
    void put_Long(int value) override { Put(value); }
    int get_Long() const override { return Get<int>(); }
    void put_ULong(unsigned int value) override { Put(value); }
    unsigned int get_ULong() const override { return Get<unsigned int>(); }
    void put_LLong(long long value) override { Put(value); }
    long long get_LLong() const override { return Get<long long>(); }
    void put_ULLong(unsigned long long value) override { Put(value); }
    unsigned long long get_ULLong() const override { return Get<unsigned long long>(); }
    void put_Float(float value) override { Put(value); }
    float get_Float() const override { return Get<float>(); }
    void put_Double(double value) override { Put(value); }
    double get_Double() const override { return Get<double>(); }

private:
    // The cast is valid only while `Self` is the class that derives from this instantiation.
    template <class T>
    void Put(T value) {
        static_cast<Self&>(*this).StoreNumber(value);
    }

    // `T` occurs only in the result and cannot be deduced, so it is passed explicitly; `template`
    // is required because `Self` is a dependent type.
    template <class T>
    T Get() const {
        return static_cast<Self const&>(*this).template LoadNumber<T>();
    }
};

}  // namespace qmx
