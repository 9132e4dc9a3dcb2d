#pragma once

#include <variant>

#include "QMX/publ/Util_classes/Streams/I_IStream.h"
#include "QMX/publ/Util_classes/Streams/I_OStream.h"
#include "QMX/publ/Util_classes/Streams/Stream_Imp.h"

namespace qmx {

/// A stream for both directions whose typed `put` and `get` operations all lead to one function each.
class ScalarStream : public Stream_Imp, public I_IStream, public I_OStream {
public:
    using I_IStream::get;
    using I_OStream::put;

    I_OStream& put(bool value) override { return PutScalar(value); }
    I_OStream& put(unsigned char value) override { return PutScalar(value); }
    I_OStream& put(char value) override { return PutScalar(value); }
    I_OStream& put(short value) override { return PutScalar(value); }
    I_OStream& put(unsigned short value) override { return PutScalar(value); }
    I_OStream& put(int value) override { return PutScalar(value); }
    I_OStream& put(unsigned int value) override { return PutScalar(value); }
    I_OStream& put(unsigned long value) override { return put(static_cast<unsigned long long>(value)); }
    I_OStream& put(float value) override { return PutScalar(value); }
    I_OStream& put(double value) override { return PutScalar(value); }
    I_OStream& put(long long value) override { return PutScalar(value); }
    I_OStream& put(unsigned long long value) override { return PutScalar(value); }

    I_IStream& get(bool& value) override { return GetScalar(&value); }
    I_IStream& get(unsigned char& value) override { return GetScalar(&value); }
    I_IStream& get(char& value) override { return GetScalar(&value); }
    I_IStream& get(short& value) override { return GetScalar(&value); }
    I_IStream& get(unsigned short& value) override { return GetScalar(&value); }
    I_IStream& get(int& value) override { return GetScalar(&value); }
    I_IStream& get(unsigned int& value) override { return GetScalar(&value); }
    I_IStream& get(unsigned long& value) override {
        unsigned long long wide = value;
        get(wide);
        value = wide;
        return *this;
    }
    I_IStream& get(float& value) override { return GetScalar(&value); }
    I_IStream& get(double& value) override { return GetScalar(&value); }
    I_IStream& get(long long& value) override { return GetScalar(&value); }
    I_IStream& get(unsigned long long& value) override { return GetScalar(&value); }

protected:
    template <class... Types>
    struct ScalarTypes {
        using Value = std::variant<Types...>;
        using Pointer = std::variant<Types*...>;
    };
    using Scalar = ScalarTypes<bool, unsigned char, char, short, unsigned short, int, unsigned int, float, double,
                               long long, unsigned long long>;

    virtual I_OStream& PutScalar(Scalar::Value value) = 0;
    virtual I_IStream& GetScalar(Scalar::Pointer target) = 0;
};

}  // namespace qmx
