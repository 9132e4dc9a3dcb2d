#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

#include "QMX/publ/Base/ErrorCodes.h"
#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Files/I_File.h"
#include "QMX/publ/Util_classes/Streams/CountedStream.h"

namespace qmx {

/// Binds a kind of stream to an open file, with a position of its own. The file's errors pass through; for a text
/// stream the end of the file is one. Destruction neither flushes nor closes the file.
///
/// It reads ahead, so it may miss what others write to the file until it seeks from the start or the end.
template <class Stream>
class File_Stream_T : public CountedStream<Stream> {
public:
    explicit File_Stream_T(smart_ptr<I_File> file) : mFile(std::move(file)) {}

    unsigned long long get_ByteSize() const override { return mFile->get_Length(); }

    /// Refuses to move before the start of the file.
    unsigned long long Seek(unsigned long long offset, ESeekMode mode) override {
        if (mode == kFromStart || mode == kFromEnd) mAhead.clear();
        switch (mode) {
            case kFromStart: return mPosition = offset;
            case kForward: return mPosition += offset;
            case kBackward: return SeekBack(mPosition, offset);
            case kFromEnd: return SeekBack(mFile->get_Length(), offset);
        }
        return I_Stream::kSeekRefused;
    }

    unsigned long long Tell() const override { return mPosition; }
    void Flush() override { mFile->Flush(); }
    void Close() override {
        mAhead.clear();
        mFile->Close();
    }

    bool get_Eof() const override { return this->get_LastError() == kErrStreamEnd; }
    bool CanRead() const override { return !get_Eof(); }
    void* PopZombiPacket() override { return nullptr; }
    void PushZombiPacket() override {}
    void Invalidate() override {}

protected:
    uint32_t DoPut(void const* data, uint32_t count) override {
        mAhead.clear();
        return Advance(mFile->Write(static_cast<char const*>(data), mPosition, count));
    }

    uint32_t DoGet(void* buffer, uint32_t count) override {
        if constexpr (!Stream::kEndIsAnError) {
            uint64_t const length = mFile->get_Length();
            count = std::min<uint64_t>(count, length - std::min(length, mPosition));
        }
        if (!HasAhead(count) && !ReadAhead(count))
            return Advance(mFile->Read(static_cast<char*>(buffer), mPosition, count));
        std::copy_n(mAhead.data() + (mPosition - mAheadPosition), count, static_cast<char*>(buffer));
        return Advance(count);
    }

private:
    static constexpr uint64_t kMostAhead = 4096;

    bool HasAhead(uint32_t count) const {
        uint64_t const taken = mPosition - mAheadPosition;
        return taken <= mAhead.size() && count <= mAhead.size() - taken;
    }

    /// False when the next `count` bytes are many, or not all there.
    bool ReadAhead(uint32_t count) {
        // `mAhead` stays empty when the reading fails.
        std::vector<char> ahead = std::exchange(mAhead, {});
        if (count >= kMostAhead) return false;
        try {
            uint64_t const length = mFile->get_Length();
            uint64_t const rest = length - std::min(length, mPosition);
            if (count > rest) return false;
            ahead.resize(std::min(rest, kMostAhead));
            mFile->Read(ahead.data(), mPosition, ahead.size());
        } catch (xOSFileError const&) {
            return false;  // The file may be shorter than it says.
        }
        mAhead = std::move(ahead);
        mAheadPosition = mPosition;
        return true;
    }

    uint32_t Advance(uint32_t bytes) {
        mPosition += bytes;
        return bytes;
    }

    unsigned long long SeekBack(uint64_t from, uint64_t offset) {
        if (offset > from) return I_Stream::kSeekRefused;
        return mPosition = from - offset;
    }

    smart_ptr<I_File> mFile;
    uint64_t mPosition = 0;

    std::vector<char> mAhead;  ///< The bytes of the file from `mAheadPosition` on.
    uint64_t mAheadPosition = 0;
};

}  // namespace qmx
