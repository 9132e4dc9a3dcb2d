#pragma once

#include <string>

#include "QMX/publ/Util_classes/Strings/String.h"
#include "quor/core/callable/native_traits.h"
#include "quor/core/text/String.h"

namespace quor::kestrimor {

/// A runtime string that converts to and from the foundation's, by a copy of the UTF-16 text.
class String : public internal::handle<String, quor::String> {
public:
    using handle::handle;

    String(quor::String const& text = {}) noexcept : handle(internal::unchecked, text) {}
    template <internal::native_text T>
    String(T const& text) : String(quor::String(text)) {}
    String(qmx::String const& text) : String(fromEngineText(text.view())) {}

    static String fromEngineText(qmx::UStringView text);

    /// The text, borrowed; it never starts at null. Throws an Error for invalid UTF-8 and for a
    /// text that is too long for the engine.
    qmx::UStringView engineText() const;
    /// A copy of that. Needs an installed engine.
    qmx::String toEngineString() const;

    static constexpr internal::cast_rule kCast = quor::String::kCast;
};

}  // namespace quor::kestrimor

template <>
struct quor::internal::native_traits<qmx::String> {
    using handle = kestrimor::String;
    static qmx::String from(handle const& text) { return text.toEngineString(); }
    static Any to(qmx::String const& text) { return handle(text); }
};

/// The name of a locale or an encoding, as UTF-8 that lasts as long as the call.
template <>
struct quor::internal::native_traits<char const*> {
    struct utf8_text {
        std::string const bytes;
        operator char const*() const { return bytes.c_str(); }
    };
    using handle = quor::String;
    static utf8_text from(handle const& text) { return {text.toStdString()}; }
};
