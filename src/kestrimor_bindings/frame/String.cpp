#include "kestrimor_bindings/frame/String.h"

#include <limits>

#include "quor/core/error/Error.h"
#include "quor/core/text/plain_string.h"

namespace quor::kestrimor {

namespace {

qmx::UStringView engine_view(internal::object_value_string const& string) {
    std::u16string_view const text = string.u16();
    if (text.empty() && !string.is_empty()) throw Error("Invalid UTF-8 data."_string);
    if (text.size() > std::numeric_limits<int>::max()) throw Error("The text is too long."_string);
    return {reinterpret_cast<qmx::UChar const*>(text.empty() ? u"" : text.data()), text.size()};
}

}  // namespace

String String::fromEngineText(qmx::UStringView text) {
    return fromUtf16(reinterpret_cast<char16_t const*>(text.data()), std::ssize(text));
}

qmx::UStringView String::engineText() const { return engine_view(internal::raw_string_value(*this)); }
qmx::String String::toEngineString() const { return qmx::String(engine_view(*internal::plain_string(*this))); }

}  // namespace quor::kestrimor
