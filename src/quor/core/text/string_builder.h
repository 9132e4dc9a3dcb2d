#pragma once

#include <cstddef>
#include <string>
#include <utility>

#include "quor/core/text/String.h"
#include "quor/core/text/sequence_builder.h"

namespace quor {

/// Assembles a String from parts. A single part is handed back without a copy.
///
///     String const title = string_builder(name, u':', u" ready").build();
class string_builder : public internal::sequence_builder<String, char16_t> {
public:
    string_builder() noexcept = default;

    /// Appends each argument in order.
    template <class... Parts>
        requires(sizeof...(Parts) > 0 && (!std::is_same_v<std::remove_cvref_t<Parts>, string_builder> && ...))
    explicit string_builder(Parts&&... parts) {
        (append(std::forward<Parts>(parts)), ...);
    }

    string_builder& append(String text);
    string_builder& append(char16_t unit);

    // These copy the units at once.
    string_builder& append(char16_t const* text) { return append(String::fromUtf16(text)); }
    string_builder& append(char16_t const* text, size_t length);

    /// Copies nothing: the literal must outlive the builder and what it builds.
    template <size_t N>
    string_builder& append_literal(char16_t const (&literal)[N]) {
        append_borrowed({literal, N - 1});
        return *this;
    }

    string_builder&& operator+(String text) && { return std::move(append(std::move(text))); }

    /// A failure to build gives its Error.
    operator Any() && noexcept;
    operator Result<String>() && { return build(); }

    operator std::string() const { return build().toStdString(); }
    operator std::u16string() const { return build().operator std::u16string(); }
    operator std::wstring() const { return build().operator std::wstring(); }
};

}  // namespace quor
