#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "QMX/publ/Util_classes/Compression/Compressor.h"

struct z_stream_s;

namespace qmx {

/// A compressor for the zlib format. Its exceptions carry zlib's result code, in decimal, as their parameter.
/// Data that expand to more than the target holds are cut without an error, so damage in them may go unnoticed.
class ZipCompressor : public Compressor {
public:
    ZipCompressor(short level, uint32_t bufferSize);
    ~ZipCompressor() override;

    uint32_t EstimateMaxCompressedBytesFor(uint32_t bytes) const override;

    void PrepareCompress(void const* source, uint32_t bytes) override;
    uint32_t Compress() override;
    void FinalizeCompress() override;

    void PrepareUncompress(void const* target, uint32_t bytes) override;
    uint32_t Uncompress(uint32_t bytes) override;
    void FinalizeUncompress() override { EndJob(); }

    void ResetBuffer(bool forOutput) override;

private:
    enum class Job { kNone, kCompressing, kExpanding };

    static void* Allocate(void* opaque, unsigned items, unsigned size);
    static void Free(void* opaque, void* block);

    void RequireJob(Job job) const;
    int EndJob();
    std::span<unsigned char> UnusedBuffer() const;

    std::unique_ptr<z_stream_s> mStream;
    Job mJob = Job::kNone;

    /// How far the job has written or read the buffer. An offset, as the buffer may be replaced between two calls.
    uint32_t mBufferUsed = 0;
};

}  // namespace qmx
