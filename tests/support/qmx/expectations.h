#pragma once

#include <gmock/gmock.h>

#include <ostream>
#include <string>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Util_classes/Strings/String.h"

// Lets GoogleTest print the foundation's strings and check its exceptions.

namespace qmx {

inline void PrintTo(String const& text, std::ostream* out) { *out << '"' << text.getBufferA() << '"'; }

inline void PrintTo(xException const& error, std::ostream* out) {
    *out << "error 0x" << std::hex << error.get_ErrorCode() << std::dec << ": " << error.get_ErrorString().getBufferA();
}

namespace test {

inline std::string Utf8(String const& text) { return text.getBufferA(); }

/// Matches a callable that throws an `Exception` with the code:
///
///     EXPECT_THAT([&] { file->Open(); }, ThrowsCode<xOSFileError>(kErrFileNotFound));
template <class Exception = xException>
auto ThrowsCode(unsigned code) {
    return testing::Throws<Exception>(testing::Property("code", &xException::get_ErrorCode, code));
}

/// As above, with the text of the first parameter.
template <class Exception = xException>
auto ThrowsCode(unsigned code, std::string const& parameter) {
    auto const firstParameter = [](xException const& error) { return Utf8(error.get_Param(1)); };
    return testing::Throws<Exception>(testing::AllOf(testing::Property("code", &xException::get_ErrorCode, code),
                                                     testing::ResultOf(firstParameter, parameter)));
}

}  // namespace test
}  // namespace qmx
