#pragma once

#include <cstring>

#include "QMX/publ/Values/I_Value.h"

/// How converters reach the storage of a fixed-size value, whose native type `T` must be. The NULL flag is left alone.

namespace qmx {

template <class T>
T ReadDatum(I_Value const* source) {
    T datum;
    std::memcpy(&datum, source->begin(), sizeof datum);
    return datum;
}

template <class T>
void WriteDatum(T datum, I_Value* target) {
    std::memcpy(target->begin(), &datum, sizeof datum);
}

}  // namespace qmx
