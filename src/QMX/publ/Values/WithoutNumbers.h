#pragma once

#include "QMX/publ/Values/NativeAccessors.h"

namespace qmx {

/// The native accessors of a value that is no number: the setters do nothing and the getters give 0.
template <class Base>
class WithoutNumbers : public NativeAccessors<WithoutNumbers<Base>, Base> {
    friend NativeAccessors<WithoutNumbers, Base>;

    template <class T>
    void StoreNumber(T) {}

    template <class T>
    T LoadNumber() const {
        return {};
    }
};

}  // namespace qmx
