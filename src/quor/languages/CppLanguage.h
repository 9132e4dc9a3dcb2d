#pragma once

#include "quor/languages/bridge/native_language.h"

namespace quor {

/// C, C++ and Objective-C: the language of native callables. It spells values and types, and evaluates nothing.
class CppLanguage : public internal::native_language<CppLanguage> {
public:
    using native_language::native_language;

    /// Source text that would rebuild the value. What has none, such as a container inside itself, is a comment.
    static String toCode(Any const& value) noexcept;

    static String nativeTypeName(Type const& type) noexcept;

    /// The annotation "@cppNativeName" of the Type, else of its only class; else an empty handle.
    static String builtInTypeName(Type const& type);

    static std::string_view const kKeywords;
    static internal::native_class definition;
};

}  // namespace quor
