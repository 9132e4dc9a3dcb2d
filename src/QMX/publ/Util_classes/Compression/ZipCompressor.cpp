#include "QMX/publ/Util_classes/Compression/ZipCompressor.h"

#define ZLIB_CONST
#include <zlib.h>

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <utility>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Util_classes/Strings/NumberText.h"

namespace qmx {
namespace {

[[noreturn]] void ThrowZlibError(int result) { throw xCompressorError(kErrCompression, ToUCharPtr(result).c_str()); }

void Check(int result) {
    if (result != Z_OK) ThrowZlibError(result);
}

/// A step may also end the stream, or run out of input or of room.
void CheckStep(int result) {
    if (result != Z_STREAM_END && result != Z_BUF_ERROR) Check(result);
}

}  // namespace

ZipCompressor::ZipCompressor(short level, uint32_t bufferSize)
    : Compressor(level, bufferSize), mStream(std::make_unique<z_stream>()) {
    mStream->zalloc = Allocate;
    mStream->zfree = Free;
}

ZipCompressor::~ZipCompressor() { EndJob(); }

uint32_t ZipCompressor::EstimateMaxCompressedBytesFor(uint32_t bytes) const {
    constexpr double kMost = std::numeric_limits<uint32_t>::max();
    return static_cast<uint32_t>(std::min(bytes * 1.001 + bytes + 12, kMost));
}

void ZipCompressor::PrepareCompress(void const* source, uint32_t bytes) {
    EndJob();
    Check(deflateInit(mStream.get(), get_Level()));
    mJob = Job::kCompressing;
    mStream->next_in = static_cast<Bytef const*>(source);
    mStream->avail_in = bytes;
}

uint32_t ZipCompressor::Compress() {
    RequireJob(Job::kCompressing);
    std::span<unsigned char> const room = UnusedBuffer();
    mStream->next_out = room.data();
    mStream->avail_out = room.size();
    CheckStep(deflate(mStream.get(), Z_FINISH));
    mBufferUsed = get_BufferSize() - mStream->avail_out;
    return mBufferUsed;
}

void ZipCompressor::FinalizeCompress() {
    RequireJob(Job::kCompressing);
    Check(EndJob());
}

void ZipCompressor::PrepareUncompress(void const* target, uint32_t bytes) {
    EndJob();
    Check(inflateInit(mStream.get()));
    mJob = Job::kExpanding;
    mStream->next_out = static_cast<Bytef*>(const_cast<void*>(target));
    mStream->avail_out = bytes;
}

uint32_t ZipCompressor::Uncompress(uint32_t bytes) {
    RequireJob(Job::kExpanding);
    std::span<unsigned char> const unread = UnusedBuffer();
    if (bytes > unread.size()) ThrowZlibError(Z_STREAM_ERROR);
    mStream->next_in = unread.data();
    mStream->avail_in = bytes;

    uInt const roomBefore = mStream->avail_out;
    CheckStep(inflate(mStream.get(), Z_FINISH));
    mBufferUsed += bytes - mStream->avail_in;
    return roomBefore - mStream->avail_out;
}

void ZipCompressor::ResetBuffer(bool forOutput) {
    if (mJob == (forOutput ? Job::kCompressing : Job::kExpanding)) mBufferUsed = 0;
}

void* ZipCompressor::Allocate(void*, unsigned items, unsigned size) { return std::calloc(items, size); }

void ZipCompressor::Free(void*, void* block) { std::free(block); }

void ZipCompressor::RequireJob(Job job) const {
    if (mJob != job) ThrowZlibError(Z_STREAM_ERROR);
}

int ZipCompressor::EndJob() {
    mBufferUsed = 0;
    switch (std::exchange(mJob, Job::kNone)) {
        case Job::kCompressing: return deflateEnd(mStream.get());
        case Job::kExpanding: return inflateEnd(mStream.get());
        case Job::kNone: break;
    }
    return Z_OK;
}

std::span<unsigned char> ZipCompressor::UnusedBuffer() const {
    return std::span(get_Buffer(), get_BufferSize()).subspan(std::min(mBufferUsed, get_BufferSize()));
}

}  // namespace qmx
