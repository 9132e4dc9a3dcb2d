#pragma once

#include <cstdint>

#include "QMX/publ/Util_classes/Streams/CountedStream.h"
#include "QMX/publ/Util_classes/Streams/Indentation.h"
#include "QMX/publ/Util_classes/Streams/ScalarStream.h"
#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// A text stream that appends to a string. It has no position, and its input side reads nothing.
///
/// A line feed written as one `char` is stored as a carriage return; texts are appended as they are.
class String_Stream : public CountedStream<ScalarStream> {
public:
    /// `target` stays the caller's, and must outlive every write.
    explicit String_Stream(String* target) : mTarget(target) {}

    using ScalarStream::get;
    using ScalarStream::put;

    /// In UTF-16 units.
    unsigned long long get_ByteSize() const override { return mTarget->length(); }
    unsigned long long Seek(unsigned long long, ESeekMode) override { return 0; }
    unsigned long long Tell() const override { return 0; }
    void Flush() override {}
    void Close() override {}

    bool get_Eof() const override { return false; }
    bool CanRead() const override { return false; }
    void* PopZombiPacket() override { return nullptr; }
    void PushZombiPacket() override {}
    void Invalidate() override {}
    I_IStream& get(void*, uint32_t) override { return *this; }
    I_IStream& get(I_OStream&) override { return *this; }
    I_IStream& get(UChar*, int) override { return *this; }

    I_OStream& put(void const*, uint32_t) override { return *this; }
    I_OStream& put(I_IStream&) override { return *this; }
    I_OStream& put(UChar const* text, int count = -1) override;
    I_OStream& put(char const* text, int count = -1) override;

    void IndentRight() override { mIndentation.Increase(); }
    void IndentLeft() override { mIndentation.Decrease(); }
    void WriteIndent() override { put(GetIdents(), mIndentation.get_TabCount()); }

private:
    I_OStream& PutScalar(Scalar::Value value) override;
    I_IStream& GetScalar(Scalar::Pointer) override { return *this; }

    String* mTarget;
    Indentation mIndentation;
};

}  // namespace qmx
