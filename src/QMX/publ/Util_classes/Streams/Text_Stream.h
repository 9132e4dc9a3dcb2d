#pragma once

#include <cstdint>
#include <optional>

#include "QMX/publ/Util_classes/Streams/Indentation.h"
#include "QMX/publ/Util_classes/Streams/ScalarStream.h"
#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// A stream of values as readable UTF-16 text. A subclass moves the bytes and keeps the position.
///
/// Numbers are written in decimal with nothing between them, and a `float` or `double` with six digits. Reading one
/// skips the white space before it and consumes the character after it; text that does not start like a number throws
/// `xExternalError`.
class Text_Stream : public ScalarStream {
public:
    using ScalarStream::get;
    using ScalarStream::put;

    /// For streams on files: whether reading past the end gives the file's error, and not a short count.
    static constexpr bool kEndIsAnError = true;

    /// Raw bytes and other streams are not text: these three do nothing.
    I_OStream& put(void const*, uint32_t) override { return *this; }
    I_OStream& put(I_IStream&) override { return *this; }
    I_IStream& get(I_OStream&) override { return *this; }

    /// Each line feed is stored as the end-of-line text, a carriage return. The text goes out in one write.
    I_OStream& put(UChar const* text, int count = -1) override;
    I_OStream& put(char const* text, int count = -1) override;

    I_IStream& get(void* buffer, uint32_t count) override;
    I_IStream& get(UChar* buffer, int count) override;

    void IndentRight() override { mIndentation.Increase(); }
    void IndentLeft() override { mIndentation.Decrease(); }
    void WriteIndent() override { PutIt(GetIdents(), mIndentation.get_TabCount()); }

    /// Writes `count` units as they are, or with -1 all up to the terminator.
    void PutIt(UChar const* text, int count);

    /// Reads one unit. A carriage return reads as a line feed, and a short read as 0.
    UChar GetChar();

    /// Moves on to the next unit that is not a space, a tab or a line end.
    void SkipSpaces();

    /// Steps back by one unit.
    void UnGet() { Seek(sizeof(UChar), kBackward); }

protected:
    /// Each returns the number of bytes that it moved.
    virtual uint32_t DoPut(void const* data, uint32_t count) = 0;
    virtual uint32_t DoGet(void* buffer, uint32_t count) = 0;

    /// Called when a write has stored fewer bytes than asked.
    virtual void Overflow() {}
    virtual void PutFailed() {}

    /// Called when a read has given fewer bytes than asked.
    virtual void Underflow() {}
    virtual void GetFailed() {}

private:
    I_OStream& PutScalar(Scalar::Value value) override;
    I_IStream& GetScalar(Scalar::Pointer target) override;

    template <class T>
    void PutValue(T value);
    void PutValue(char value);

    template <class T>
    void GetValue(T& value);
    void GetValue(char& value);

    template <class T, size_t kMostCharacters, class Parse>
    T StrToNum(Parse parse);

    std::optional<UChar> ReadUnit();
    std::optional<UChar> ReadChar();
    std::optional<UChar> ReadCharUnlessAtEnd();

    Indentation mIndentation;
    String mEndOfLine{u"\r"};
};

}  // namespace qmx
