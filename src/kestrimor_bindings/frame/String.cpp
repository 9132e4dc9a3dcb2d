#include "kestrimor_bindings/frame/String.h"

#include <limits>

#include "quor/core/error/Error.h"

namespace quor::kestrimor {

String::String(qmx::String const& text)
    : String(fromUtf16(reinterpret_cast<char16_t const*>(text.c_str()), text.length())) {}

qmx::String String::toEngineString() const {
    std::u16string_view const text = view();
    if (text.size() > std::numeric_limits<int>::max()) throw Error("The text is too long."_string);
    return {text.data(), static_cast<int>(text.size())};
}

}  // namespace quor::kestrimor
