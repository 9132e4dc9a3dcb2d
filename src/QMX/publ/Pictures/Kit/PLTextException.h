#pragma once

#include <stdexcept>
#include <string>

namespace qmx {

/// A failure to decode or encode a picture.
class PLTextException : public std::runtime_error {
public:
    enum Code {
        kDamaged = 1,
        kBadSize = 2,
        kEncodingFailed = 3,
        kFormatUnknown = 8,
        kFormatNotSupported = 12,
    };

    PLTextException(Code code, std::string const& text) : std::runtime_error(text), mCode(code) {}

    Code code() const { return mCode; }

private:
    Code mCode;
};

}  // namespace qmx
