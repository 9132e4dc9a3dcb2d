#pragma once

#include <functional>
#include <initializer_list>
#include <string>

#include "quor/core/class/Class.h"
#include "quor/core/text/plain_string.h"
#include "quor/core/type/Type.h"

namespace quor::internal {

/// The names that classes and Types have in one language. Each is an own property of the object that it names, and
/// so is not inherited.
class native_names {
public:
    struct entry {
        Any named;
        char const* name;
    };

    constexpr explicit native_names(char const* property) noexcept : property_(property) {}

    Option<String> of(Any const& named) const;

    /// The name of the Type itself, else that of its only class.
    Option<String> of_type(Type const& type) const;

    void assign(Any const& named, String const& name) const;
    void assign(std::initializer_list<entry> entries) const;

private:
    meta_property<String> const property_;
};

/// The names of the items, with the separator wherever some text precedes.
template <class Items, class Name>
String joined_names(Items const& items, char const* separator, Name const& name_of) {
    std::string text;
    for (auto const& item : items) {
        String const name = std::invoke(name_of, item);
        text.append(text.empty() ? "" : separator).append(plain_string(name)->u8());
    }
    return text;
}

/// Whether the class is that of the handle T or derives from it.
template <class T>
bool derives_from(Class_Generic const& cls) {
    return cls.isAncestor(T::getClass());
}

/// Whether the value, such as a part of a Type, is the class of the handle T.
template <class T>
bool is_class_of(Any const& value) {
    return value.get() == T::getClass().get();
}

}  // namespace quor::internal
