#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <vector>

#include "quor/builtins/enums/enumeration.h"
#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/core/signature/Parameter.h"

namespace quor {
namespace internal {

inline constexpr enum_declaration kSignatureFormat{
    .name = "Format",
    .kind = enum_kind::flags,
    .constants =
        "NONE = 0, QUALNAMES = 1, REMOVE_BRACES = 2, REMOVE_RESULT_TYPE = 4, REMOVE_SELF_TYPE = 8, WITH_DEFAULTS = 16, "
        "WITH_NONE_RESULT_TYPE = 32",
    .doc = "Formatting options for `toString` method."};

}  // namespace internal

/// The parameters, the defaults of the last ones, and the result type of a callable. It never changes once made.
class Signature : public internal::handle<Signature, I_Immutable, I_Cloneable, I_RuntimeOnly> {
public:
    /// What `toString` leaves out or adds.
    class Format : public internal::enumeration<Format, internal::kSignatureFormat> {
    public:
        enum Value : uint32_t {
            NONE = 0,
            QUALNAMES = 1,
            REMOVE_BRACES = 2,
            REMOVE_RESULT_TYPE = 4,
            REMOVE_SELF_TYPE = 8,
            WITH_DEFAULTS = 16,
            WITH_NONE_RESULT_TYPE = 32,
        };

        using enumeration::enumeration;
    };

    using handle::handle;

    /// Neither the number of defaults nor the place of a variadic parameter is checked.
    Signature(Type const& result, std::span<Parameter const> parameters, std::span<Any const> defaults = {});

    Signature(Type const& result, std::initializer_list<Parameter> parameters)
        : Signature(result, std::span(parameters.begin(), parameters.size())) {}

    /// These two throw the Error of an iterable that cannot be collected.
    Signature(Type const& result, I_Iterable<Parameter> const& parameters);
    Signature(Type const& result, I_Iterable<Parameter> const& parameters, I_Iterable<Any> const& defaults);

    /// Reads a text such as "( self, index: Integer = -1, rest...: Any ) -> @T".
    static Result<Signature> fromString(String const& text) noexcept;

    /// A language spells the types and defaults in its own way.
    String toString(uint32_t format = Format::NONE, Option<I_Language> const& language = {}) const;

    /// The copy shares the parameters.
    Signature clone() const;
    Result<Signature> deepClone() const;

    /// A copy with other defaults.
    Signature withDefaults(std::span<Any const> defaults) const;

    // New lists.
    List<Parameter> parameters() const;
    List<Any> defaults() const;
    List<Type> parameterTypes() const;

    // The same for native callers.
    std::vector<Parameter> parameter_vector() const;
    std::vector<Any> default_vector() const;
    std::vector<Type> parameter_type_vector() const;

    Type resultType() const;
    int64_t parameterCount() const;

    /// Those without a default that are neither optional nor variadic.
    int64_t requiredParameterCount() const;
    bool hasVariadicParameters() const;

    /// Whether the callable can stand where this signature is expected.
    bool matches(I_Callable_Generic const& callable) const noexcept;

    /// Whether the result type and each parameter type conform to the other's.
    bool isSpecializes(Signature const& other) const;

    /// A copy whose type variables are replaced by the type arguments of `cls`, or of its ancestor that instantiates
    /// `defining_class`. `@Self` becomes `cls`, unless `with_self` keeps it.
    Signature bindInstance(Class_Generic const& cls, Option<Class_Generic> const& defining_class, bool with_self) const;

    static inline constinit meta_method<Signature> const $bindInstance{"bindInstance"};
    static inline constinit meta_method<Signature> const $fromFunction{"fromFunction"};
    static inline constinit meta_method<Signature> const $fromString{"fromString"};
    static inline constinit meta_method<Boolean> const $isSpecializes{"isSpecializes"};
    static inline constinit meta_method<Boolean> const $matches{"matches"};
    static inline constinit meta_method<String> const $toString{"toString"};
    static inline constinit meta_property<List<Any>> const $$defaults{"defaults"};
    static inline constinit meta_property<Boolean> const $$hasVariadicParameters{"hasVariadicParameters"};
    static inline constinit meta_property<Integer> const $$parameterCount{"parameterCount"};
    static inline constinit meta_property<Integer> const $$requiredParameterCount{"requiredParameterCount"};
    static inline constinit meta_property<List<Parameter>> const $$parameters{"parameters"};
    static inline constinit meta_property<List<Type>> const $$parameterTypes{"parameterTypes"};
    static inline constinit meta_property<Type> const $$resultType{"resultType"};
    static inline constinit meta_field_fixed<List<Parameter>, 0> const $_params{"_params"};
    static inline constinit meta_field_fixed<List<Any>, 1> const $_defs{"_defs"};
    static inline constinit meta_field_fixed<Type, 2> const $_ret{"_ret"};
    static inline constinit meta_field_fixed<List<Type>, 3> const $_param_types{"_param_types"};
    static inline constinit meta_field_fixed<Boolean, 4> const $_has_variadic_params{"_has_variadic_params"};

    static internal::native_class definition;
};

namespace internal {

/// `Signature::fromString` with types for what the text leaves untyped: the result's, then one for each parameter.
Result<Signature> parse_signature_with_types(String const& text, std::span<Type const> known_types) noexcept;

/// Defaults belong to the last of `count` parameters. Null when the one at `index` has none.
inline Any const* default_for(size_t index, size_t count, std::span<Any const> defaults) noexcept {
    return count - index <= defaults.size() ? &defaults[defaults.size() - (count - index)] : nullptr;
}

/// Sets all the fields of a Signature instance.
void fill_signature(Signature const& signature, Type const& result, std::span<Parameter const> parameters,
                    std::span<Any const> defaults);

}  // namespace internal
}  // namespace quor
