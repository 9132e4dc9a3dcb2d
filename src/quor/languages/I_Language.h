#pragma once

#include <cstdint>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/enums/I_OpenStringEnum.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/builtins/protocols/collections/I_Set.h"
#include "quor/core/error/Error.h"
#include "quor/core/type/kinds/Untyped.h"

namespace quor {

class EvaluationScope;
class I_Symbol;

/// A programming language: it runs and checks code, and spells values and types. Each language is a class derived from
/// this one, natively or by a script, and has one shared object behind its property `instance`.
///
/// Every operation looks its member up on the object anew. A method that is missing, or whose declared result is not
/// the expected one, throws `bad_option_access`.
class I_Language : public internal::handle<I_Language, I_HasName, I_Immutable, I_RuntimeOnly> {
public:
    /// The name of a family of languages. Any text is one.
    class Family : public internal::handle<Family, I_OpenStringEnum> {
    public:
        using handle::handle;
        explicit Family(String const& text) : Family(fromString(text)) {}

        static Family fromString(String const& text);

        static constexpr internal::string_enum_item<Family> CXX{"C++"};
        static constexpr internal::string_enum_item<Family> JAVASCRIPT{"JavaScript"};
        static constexpr internal::string_enum_item<Family> PYTHON{"Python"};
        static constexpr internal::string_enum_item<Family> SQL{"SQL"};

        static internal::native_class definition;
    };

    using handle::handle;

    // These give what the method gave: a value, a lazy value or an Error.
    Result<Any> evaluate(String const& code, Option<EvaluationScope> const& scope = {}) const;
    Result<Any> evaluateExpression(String const& expr, Option<EvaluationScope> const& scope = {}) const;
    Result<String> toCode(Any const& value) const;

    /// The faults found in the code. When the check itself fails, its Error is the one item.
    List<Error> validate(String const& code, Option<EvaluationScope> const& scope = {}) const;

    // In place of a failure these give None, false, or an empty text or collection.
    String nativeTypeName(Type const& type) const;
    String nativeSignature(Signature const& signature) const;
    Option<String> builtInTypeName(Type const& type) const;
    I_Sequence<I_Symbol> completions(String const& text, EvaluationScope const& scope,
                                     Option<Integer> const& position = {}) const;
    Option<I_Symbol> symbolAt(String const& text, EvaluationScope const& scope, uint64_t position) const;
    Untyped resolve(String const& path) const;
    bool canEvaluate() const;
    bool canValidate() const;
    Family family() const;
    I_Set<String> keywords() const;

    /// What the class's property `instance` gives, or `Error::unknown()` when that is no language.
    static Result<I_Language> instance(Class<I_Language> const& languageClass);

    static inline constinit meta_method<Option<String>> const $builtInTypeName{"builtInTypeName"};
    static inline constinit meta_method<I_Sequence<I_Symbol>> const $completions{"completions"};
    static inline constinit meta_method<Untyped> const $evaluate{"evaluate"};
    static inline constinit meta_method<Untyped> const $evaluateExpression{"evaluateExpression"};
    static inline constinit meta_method<String> const $nativeSignature{"nativeSignature"};
    static inline constinit meta_method<String> const $nativeTypeName{"nativeTypeName"};
    static inline constinit meta_method<Untyped> const $resolve{"resolve"};
    static inline constinit meta_method<Option<I_Symbol>> const $symbolAt{"symbolAt"};
    static inline constinit meta_method<String> const $toCode{"toCode"};
    static inline constinit meta_method<List<Error>> const $validate{"validate"};
    static inline constinit meta_property<Boolean> const $$canEvaluate{"canEvaluate"};
    static inline constinit meta_property<Boolean> const $$canValidate{"canValidate"};
    static inline constinit meta_property<Family> const $$family{"family"};
    static inline constinit meta_property<I_Language> const $$instance{"instance"};
    static inline constinit meta_property<I_Set<String>> const $$keywords{"keywords"};

    static internal::native_class definition;
};

}  // namespace quor
