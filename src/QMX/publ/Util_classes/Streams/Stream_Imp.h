#pragma once

#include <cstdint>

#include "QMX/publ/Util_classes/Streams/I_Stream.h"

namespace qmx {

/// The state that every stream has.
class Stream_Imp : public virtual I_Stream {
public:
    uint32_t get_LastError() const override { return mLastError; }
    uint32_t get_LastCount() const override { return mLastCount; }
    unsigned long long get_ByteSize() const override { return 0; }
    void* get_Handle() const override { return nullptr; }
    void Reset() override { mLastError = 0; }

protected:
    uint32_t mLastError = 0;
    uint32_t mLastCount = 0;
};

}  // namespace qmx
