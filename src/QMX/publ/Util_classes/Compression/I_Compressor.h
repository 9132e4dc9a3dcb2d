#pragma once

#include <cstdint>

#include "QMX/publ/Base/I_Unknown.h"

namespace qmx {

/// Compresses a block of memory into a working buffer, or expands that buffer into a block, a bufferful at a time.
/// It runs one job at a time. Failures throw `xCompressorError`.
///
/// To compress: `PrepareCompress`; `Compress` and take the bytes; while they fill the buffer, `ResetBuffer(true)` and
/// `Compress` again; `FinalizeCompress`.
///
/// To expand: `PrepareUncompress`; for each bufferful, fill the buffer, `ResetBuffer(false)` and `Uncompress`;
/// `FinalizeUncompress`.
class I_Compressor : public I_Unknown {
public:
    /// From 0 (none) to 9 (best); -1 is the default.
    virtual short get_Level() const = 0;
    virtual void put_Level(short level) = 0;

    /// A buffer size that holds the compressed form of any `bytes` bytes, as far as 32 bits can say.
    virtual uint32_t EstimateMaxCompressedBytesFor(uint32_t bytes) const = 0;

    /// The source must stay until the job is finalized.
    virtual void PrepareCompress(void const* source, uint32_t bytes) = 0;

    /// Returns the number of bytes now in the buffer.
    virtual uint32_t Compress() = 0;

    /// Throws if the source has not been worked through.
    virtual void FinalizeCompress() = 0;

    /// The target is written to, and must stay until the job is finalized.
    virtual void PrepareUncompress(void const* target, uint32_t bytes) = 0;

    /// Expands the next `bytes` bytes of the buffer and returns how many that has added to the target.
    virtual uint32_t Uncompress(uint32_t bytes) = 0;
    virtual void FinalizeUncompress() = 0;

    virtual unsigned char* get_Buffer() const = 0;
    virtual uint32_t get_BufferSize() const = 0;

    /// Only ever grows the buffer, and loses its content when it does.
    virtual void put_BufferSize(uint32_t size) = 0;

    /// Goes back to the start of the buffer: for the output of compressing, or for the input of expanding.
    virtual void ResetBuffer(bool forOutput) = 0;
};

}  // namespace qmx
