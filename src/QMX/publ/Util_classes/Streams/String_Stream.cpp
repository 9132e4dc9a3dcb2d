#include "QMX/publ/Util_classes/Streams/String_Stream.h"

#include <concepts>

#include "QMX/publ/Util_classes/Strings/TextHooks.h"

namespace qmx {
namespace {

void Append(String& text, char value) {
    UChar const unit = pFromDefaultCPToUnicode(value);
    text += unit == '\n' ? UChar{'\r'} : unit;
}

void Append(String& text, std::signed_integral auto value) { text.addLLong(value); }

void Append(String& text, std::unsigned_integral auto value) { text.addULLong(value); }

void Append(String& text, std::floating_point auto value) { text.addDouble(value); }

}  // namespace

I_OStream& String_Stream::put(UChar const* text, int count) {
    mTarget->append(text, count);
    return *this;
}

I_OStream& String_Stream::put(char const* text, int count) {
    mTarget->append(text, count);
    return *this;
}

I_OStream& String_Stream::PutScalar(Scalar::Value value) {
    std::visit([this](auto scalar) { Append(*mTarget, scalar); }, value);
    return *this;
}

}  // namespace qmx
