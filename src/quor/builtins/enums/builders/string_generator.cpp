#include "quor/builtins/enums/builders/generation.h"
#include "quor/builtins/enums/builders/string_enum_builder.h"
#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/core/error/access_errors.h"

namespace quor::internal {
namespace {

/// The bodies of a generated class's members.
template <class Interface>
struct string_enum : generated_enum {
    static constexpr bool kIsOpen = std::is_same_v<Interface, I_OpenStringEnum>;

    Interface first() const { return as_handle<Interface>(table->constants().front().value); }
    Interface create(String const& text) const {
        return as_handle<Interface>(make_string_enum_instance(handle(), text));
    }
    Option<Interface> find(String const& text) const { return as_handle<Option<Interface>>(table->find(text)); }

    Interface find_or_create(String const& text) const {
        Option<Interface> const constant = find(text);
        return constant ? constant.unwrap() : create(text);
    }

    Option<Interface> try_from(Any const& value) const {
        String const text = String::cast(value);
        if (!text) return {};
        return kIsOpen ? Option<Interface>(find_or_create(text)) : find(text);
    }

    /// An open enumeration looks nothing up here, not even a declared text.
    Interface construct(String const& text) const {
        if (kIsOpen) return create(text);
        Option<I_StringEnum> const constant = I_StringEnum::tryFromString(text, handle());
        if (!constant) throw error_unusable_argument(I_StringEnum::getType(), cls->name(), text);
        return as_handle<Interface>(constant.unwrap());
    }

    I_Callable_Generic text_constructor() const {
        return closure([e = *this](String const& text) { return e.construct(text); });
    }
};

template <class Interface>
void declare_members(enum_generation& g, bool has_constants) {
    string_enum<Interface> const e{g.target()};

    if (has_constants) {
        auto const init = [e](Option<String> const& text) { return text ? e.construct(text.unwrap()) : e.first(); };
        g.replace(Any::$__init__, closure(init), "value").defaults(None());
    } else {
        g.replace(Any::$__init__, e.text_constructor(), "value");
    }
    declare_cloning<Interface, Interface>(g.members());
    g.replace_try_from(closure([e](Any const& value, Option<Class_Generic> const&) { return e.try_from(value); }));
    g.members().method(String::$toString).get(I_StringEnum::$_value).template overrides<Interface>();

    if constexpr (string_enum<Interface>::kIsOpen) {
        g.replace(I_OpenStringEnum::$fromString, closure([e](String const& text) { return e.find_or_create(text); }),
                  "value")
            .doc("Tries to find an enum constant by its value or creates new.");
    }
    g.replace(I_StringEnum::$tryFromString, closure([e](String const& text) { return e.find(text); }), "value")
        .doc("Try to find an enum constant by its value.");
}

/// Unlike `__init__` it takes no None, which would otherwise coerce to the first constant.
template <class Interface>
I_Callable_Generic implicit_constructor(string_enum<Interface> const& e) {
    if (e.table->constants().empty()) return e.text_constructor();
    return Multimethod<Interface>(Any::$__init__.name(), closure([e] { return e.first(); }), e.text_constructor());
}

template <class Interface>
Class_Generic generate(string_enum_builder_base const& builder) {
    for (String const& text : builder.values()) check_constant_name(text);

    enum_generation g(builder, Interface::getClass());
    declare_members<Interface>(g, !builder.values().empty());
    g.define(builder.values().size());

    string_enum<Interface> const e{g.target()};
    for (String const& text : builder.values()) g.add_constant(text, text, e.create(text));
    g.add_list<String>(I_StringEnum::$$labels, &enum_table::constant::label);
    g.add_list<Interface>(I_StringEnum::$$values, &enum_table::constant::value);

    auto const accepts = [e](Any const& value) {
        return unwrap(value).is(object_kind::string) || static_cast<bool>(cast_object(value, *e.cls));
    };
    return g.finish(implicit_constructor(e), closure(accepts), &String::getType);
}

}  // namespace

template <class Interface>
Result<Class<Interface>> create_string_enum(string_enum_builder_base const& builder) noexcept {
    return as_handle<Result<Class<Interface>>>(catching([&]() -> Any { return generate<Interface>(builder); }));
}

template Result<Class<I_StringEnum>> create_string_enum(string_enum_builder_base const&) noexcept;
template Result<Class<I_OpenStringEnum>> create_string_enum(string_enum_builder_base const&) noexcept;

}  // namespace quor::internal
