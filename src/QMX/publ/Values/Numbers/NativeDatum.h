#pragma once

#include <cstring>

#include "QMX/publ/Values/I_Value.h"

/// How converters reach the storage of a fixed-size value, whose native type `T` must be. The NULL flag is left alone.

namespace qmx {

template <class T>
T ReadDatum(I_Value const* inSource) {
    T datum;
    std::memcpy(&datum, inSource->begin(), sizeof datum);
    return datum;
}

template <class T>
void WriteDatum(T inDatum, I_Value* outTarget) {
    std::memcpy(outTarget->begin(), &inDatum, sizeof inDatum);
}

}  // namespace qmx
