#pragma once

#include <cstdint>

#include "quor/builtins/enums/enumeration.h"
#include "quor/builtins/protocols/I_HasName.h"

namespace quor {
namespace internal {

inline constexpr enum_declaration kSymbolKind{
    .name = "Kind",
    .constants =
        "UNKNOWN, CLASS, CONSTANT, ENUM, FIELD, FUNCTION, KEYWORD, LABEL, METHOD, MODULE, NAMESPACE, PARAMETER, "
        "PROPERTY, TYPE, VALUE, VARIABLE",
    .doc = "Language symbol kind.",
    .capitalized_labels = true};

}  // namespace internal

/// A named entity of a programming language, such as a class, a variable or a keyword.
class I_Symbol : public internal::handle<I_Symbol, I_HasName> {
public:
    class Kind : public internal::enumeration<Kind, internal::kSymbolKind> {
    public:
        enum Value : int32_t {
            UNKNOWN,
            CLASS,
            CONSTANT,
            ENUM,
            FIELD,
            FUNCTION,
            KEYWORD,
            LABEL,
            METHOD,
            MODULE,
            NAMESPACE,
            PARAMETER,
            PROPERTY,
            TYPE,
            VALUE,
            VARIABLE,
        };

        using enumeration::enumeration;
    };

    using handle::handle;

    /// None when the property cannot be read.
    Option<I_Symbol> containingSymbol() const;
    /// `UNKNOWN` when the property cannot be read.
    Kind kind() const;

    static inline constinit meta_property<Option<I_Symbol>> const $$containingSymbol{"containingSymbol"};
    static inline constinit meta_property<Kind> const $$kind{"kind"};

    static internal::native_class definition;
};

}  // namespace quor
