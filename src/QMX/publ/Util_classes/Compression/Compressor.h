#pragma once

#include <cstdint>
#include <memory>

#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Util_classes/Compression/I_Compressor.h"

namespace qmx {

/// The level and the working buffer of a compressor.
class Compressor : public Implements<I_Compressor> {
public:
    Compressor(short level, uint32_t bufferSize) : mLevel(level) { MakeBuffer(bufferSize); }

    short get_Level() const override { return mLevel; }
    void put_Level(short level) override { mLevel = level; }

    unsigned char* get_Buffer() const override { return mBuffer.get(); }
    uint32_t get_BufferSize() const override { return mBufferSize; }

    void put_BufferSize(uint32_t size) override {
        if (size > mBufferSize) MakeBuffer(size);
    }

    /// Replaces the buffer with one of undefined content, and returns it.
    unsigned char* MakeBuffer(uint32_t size) {
        mBuffer = std::make_unique_for_overwrite<unsigned char[]>(size);
        mBufferSize = size;
        return mBuffer.get();
    }

    void DestroyBuffer() {
        mBuffer.reset();
        mBufferSize = 0;
    }

private:
    short mLevel;
    std::unique_ptr<unsigned char[]> mBuffer;
    uint32_t mBufferSize = 0;
};

}  // namespace qmx
