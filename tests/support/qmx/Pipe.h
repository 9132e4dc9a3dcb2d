/*
 * Holds written bytes in a string, appending at the back and removing from the front. DoPut and
 * DoGet may move fewer bytes than asked and return the number moved, which exercises callers with
 * partial transfers. Tests steer it through the public fields, while seeking, flushing and closing
 * have no effect on the bytes.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>

#include "QMX/publ/Util_classes/Streams/Binary_Stream.h"
#include "QMX/publ/Util_classes/Streams/CountedStream.h"

namespace qmx::test {

/// A queue of bytes that gives at most three at a time.
class Pipe : public CountedStream<Binary_Stream> {
public:
    std::string bytes;
    size_t capacity = 1'000'000;
    bool isReady = true;

    bool CanRead() const override { return isReady; }
    bool get_Eof() const override { return bytes.empty(); }
    void* PopZombiPacket() override { return nullptr; }
    void PushZombiPacket() override {}
    void Invalidate() override {}
    unsigned long long Seek(unsigned long long, ESeekMode) override { return kSeekRefused; }
    unsigned long long Tell() const override { return 0; }
    void Flush() override {}
    void Close() override {}

    std::string Take(uint32_t count) {
        std::string taken(count, '?');
        // Cuts off the filler beyond the count that the stream reports, so a short read gives a
        // short string.
        taken.resize(get(taken.data(), count).get_LastCount());
        return taken;
    }

private:
    uint32_t DoPut(void const* data, uint32_t count) override {
        // With a capacity of 10 and 8 bytes held, a put of 5 stores 2. The capacity must not be
        // set below the bytes held, because the subtraction is unsigned and would wrap.
        count = std::min<size_t>(count, capacity - bytes.size());
        bytes.append(static_cast<char const*>(data), count);
        return count;
    }

    uint32_t DoGet(void* buffer, uint32_t count) override {
        // A request for 5 bytes from "abcde" yields "abc", and the next one "de"; an empty pipe
        // yields 0.
        count = bytes.copy(static_cast<char*>(buffer), std::min(count, 3U));
        bytes.erase(0, count);
        return count;
    }
};

}  // namespace qmx::test
