#pragma once

#include "quor/core/text/String.h"

namespace quor {

/// An object that was made from source code. What cannot be read is given as empty.
class I_HasCode : public internal::handle<I_HasCode, Any> {
public:
    using handle::handle;

    String code() const;
    Option<I_Language> language() const;
    String languageName() const;

    static inline constinit meta_property<String> const $$code{"code"};
    static inline constinit meta_property<Option<I_Language>> const $$language{"language"};
    static inline constinit meta_property<String> const $$languageName{"languageName"};

    static bool has_code_property(Any const& value);
    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::callable},
                                               .bit = internal::builtin_class::I_HasCode,
                                               .test = has_code_property};
    static internal::native_class definition;
};

template <class Base>
class internal::protocol_operations<I_HasCode, Base> : public Base {
public:
    protocol_operations(unchecked_t, Any value) noexcept : Base(unchecked, std::move(value)) {}

    String code() const { return borrowed<I_HasCode>(this->get())->code(); }
    Option<I_Language> language() const { return borrowed<I_HasCode>(this->get())->language(); }
    String languageName() const { return borrowed<I_HasCode>(this->get())->languageName(); }
};

}  // namespace quor
