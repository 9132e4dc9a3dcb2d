#include "kestrimor_bindings/frame/String.h"

#include <limits>

#include "quor/core/error/Error.h"

namespace quor::kestrimor {

String String::fromEngineText(qmx::UStringView text) {
    return fromUtf16(reinterpret_cast<char16_t const*>(text.data()), std::ssize(text));
}

qmx::UStringView String::engineText() const {
    std::u16string_view const text = view();
    if (text.empty() && !viewUtf8().empty()) throw Error("Invalid UTF-8 data."_string);
    if (text.size() > std::numeric_limits<int>::max()) throw Error("The text is too long."_string);
    return {reinterpret_cast<qmx::UChar const*>(text.empty() ? u"" : text.data()), text.size()};
}

}  // namespace quor::kestrimor
