#pragma once

#include <span>
#include <string>
#include <string_view>

#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/error/Error.h"
#include "quor/core/text/plain_string.h"

namespace quor::internal {

/// Writes one value as source text. It walks the containers, by snapshots; a language says how each kind is spelled.
class source_writer {
public:
    /// The text, or the first failure.
    Result<String> render(Any const& value) &&;

protected:
    /// What stands before the key of a map's entry, between the key and the value, and after the value.
    struct entry_form {
        std::string_view before, between, after;
    };

    /// The ASCII text that stands for a code unit in a string literal; empty when it stands for itself.
    using escape_rule = std::string (*)(char16_t unit);

    ~source_writer() = default;

    /// Spells a value by its kind, with `write` for the values inside it.
    virtual void spell(Any const& value) = 0;

    /// Takes the place of a value that is inside itself or too deep. By default that is a failure.
    virtual void spell_endless();

    void write(Any const& value);

    // These separate by ", ".
    void write_items(std::span<Any const> items);
    void write_entries(value_pairs const& entries, entry_form const& form);

    /// Between quotation marks.
    void write_literal(String const& text, escape_rule escape);

    /// Appends Strings and ASCII texts.
    template <class... Parts>
    void put(Parts const&... parts) {
        (append(parts), ...);
    }

    size_t length() const noexcept { return text_.size(); }

    /// Ends the walk.
    void fail(Error const& error) { failure_ = error; }

private:
    void append(String const& text) { text_.append(plain_string(text)->u16()); }
    void append(std::string_view ascii) { text_.append(ascii.begin(), ascii.end()); }
    void append(char const* ascii) { append(std::string_view(ascii)); }

    std::u16string text_;
    Any failure_;
};

/// The escape that JavaScript and Python have alike for the quotation mark, the backslash and five control characters.
std::string short_escape(char16_t unit);

constexpr bool is_ascii_control(char16_t unit) noexcept { return unit < 0x20 || unit == 0x7F; }

// Snapshots of a list or tuple, a set and a map, with what is external loaded.
value_vector items_of(Any const& sequence_or_set);
value_pairs entries_of(Any const& map);

/// What a weak reference leads to; empty when that is gone.
Any target_of(Any const& weak_reference) noexcept;

}  // namespace quor::internal
