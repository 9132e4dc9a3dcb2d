#pragma once

#include <algorithm>
#include <climits>
#include <cstddef>
#include <optional>
#include <string_view>

#include "QMX/publ/Values/I_Value.h"

namespace qmx {

/// A count for the engine's text routines, which take an `int`.
inline int ClampedCount(std::size_t count) { return static_cast<int>(std::min<std::size_t>(count, INT_MAX)); }

/// The text that a pair of `put_String` arguments stands for: up to the terminator without an end, empty when null.
std::string_view TextRange(char const* begin, char const* end);
UStringView TextRange(UChar const* begin, UChar const* end);

/// The first `limit` units, or one less where the cut would leave half of a surrogate pair; all when it is negative.
UStringView WholeCharacters(UStringView text, int limit);

/// Whether a value is text whose buffer holds 8-bit characters.
bool HoldsSingleByteText(I_Value const& value);

/// A value's storage as UTF-16. Borrowed from the value, unless that holds single-byte text.
class WideText {
public:
    explicit WideText(I_Value const& value);
    WideText(WideText const&) = delete;
    WideText& operator=(WideText const&) = delete;

    UStringView view() const { return mView; }
    /// The text before the first zero.
    UStringView terminated() const { return mView.substr(0, mView.find(UChar{0})); }

private:
    std::optional<String> mWidened;
    UStringView mView;
};

}  // namespace qmx
