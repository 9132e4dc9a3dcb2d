#include "QMX/publ/Base/ForeignPlugin.h"

#include <utility>

namespace qmx {

ForeignPlugin_imp::~ForeignPlugin_imp() {
    if (mBackRef) *std::exchange(mBackRef, nullptr) = nullptr;
    try {
        if (mFinalizer) mFinalizer(this);
    } catch (...) {
        // A destructor has nobody to report to.
    }
}

}  // namespace qmx
