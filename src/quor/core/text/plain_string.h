#pragma once

#include "quor/core/text/String.h"
#include "quor/core/text/object_value_string.h"

namespace quor::internal {

/// The string object that a handle stands for, for the length of one operation. An instance of a class derived from
/// String is asked for its text once, so that the text cannot change midway. The handle outlives this.
class plain_string {
public:
    explicit plain_string(String const& text) : object_(text.object_if<object_value_string>()) {
        if (!object_) [[unlikely]]
            translate(text);
    }
    plain_string(plain_string const&) = delete;

    object_value_string const& operator*() const noexcept { return *object_; }
    object_value_string const* operator->() const noexcept { return object_; }
    String handle() const noexcept { return as_handle<String>(Any::share(object_)); }

    /// False when the handle stands for no text, and the shared empty string stands in.
    bool is_genuine() const noexcept { return is_genuine_; }

private:
    void translate(String const& text);

    object_value_string const* object_;
    Any translation_;
    bool is_genuine_ = true;
};

inline String as_string(Any plain) noexcept { return as_handle<String>(std::move(plain)); }

/// A plain string with that text, which `owner` keeps. The same text twice in a row is kept once.
String kept_text(Any const& owner, String const& text);

}  // namespace quor::internal
