#pragma once

#include <cstdint>

#include "QMX/publ/Base/I_Unknown.h"

namespace qmx {

/// What the offset given to `I_Stream::Seek` counts from.
enum ESeekMode : int {
    kFromStart = 0,
    kForward = 1,   ///< From the current position.
    kBackward = 2,  ///< From the current position, towards the start.
    kFromEnd = 3,   ///< Towards the start.
};

/// What input and output streams have in common.
class I_Stream : public I_Unknown {
public:
    /// The result of a `Seek` that has left the position as it was.
    static constexpr unsigned long long kSeekRefused = 0xFFFFFFFF;

    /// The code of the last failure, or 0. It stays until `Reset`.
    virtual uint32_t get_LastError() const = 0;

    /// How many bytes the last operation moved.
    virtual uint32_t get_LastCount() const = 0;

    virtual unsigned long long get_ByteSize() const = 0;
    virtual void* get_Handle() const = 0;

    /// Returns the new position.
    virtual unsigned long long Seek(unsigned long long offset, ESeekMode mode) = 0;
    virtual unsigned long long Tell() const = 0;

    virtual void Flush() = 0;
    virtual void Close() = 0;
    virtual void Reset() = 0;
};

}  // namespace qmx
